/*
 * Shows how the connection to Claude stands and offers the buttons that lead on from there. The
 * bar reads the connection from the assistant store and hands it down, and its phase decides which
 * text and buttons appear. The buttons start store actions with the room's context and drop the
 * promise, so what comes of them shows here only through the store. Once connected, the account,
 * the model picker and the usage take the place of the steps.
 */
import type { ReactNode } from 'react'
import { Button } from '../../../kit/button.tsx'
import { classNames } from '../../../kit/class-names.ts'
import { useOfficeRoom } from '../../../office/shell/office-room.ts'
import { installAgentCli, refreshConnection, signInAgent, signOutAgent } from '../store/agent-connection.ts'
import type { UsageWindows } from '../store/assistant-records.ts'
import { type ConnectionState, useAssistantStore } from '../store/assistant-state.ts'
import { agentAccountWarning, agentPlanLabel, downloadPercent, downloadText, usageWindowLabel } from './agent-texts.ts'
import styles from './connection-bar.module.css'
import { ModelEffortPicker } from './model-effort-picker.tsx'

/** Whether the agent can work, and what the user has to do until it can. */
export function AssistantConnectionBar() {
  const conn = useAssistantStore((state) => state.conn)
  // Stays falsy in the other phases and without an account, which leaves the paragraph out.
  const warning = conn.phase === 'connected' && conn.account && agentAccountWarning(conn.account)
  return (
    <section className={styles.bar} aria-label="Claude 연결">
      <div className={styles.row}>
        <Phase conn={conn} />
      </div>
      {conn.phase === 'installing' && (
        <progress
          className={styles.download}
          aria-label="Claude Code 받는 중"
          max={100}
          value={downloadPercent(conn.install)}
        />
      )}
      {warning && <p className={styles.warning}>{warning}</p>}
      {conn.note && (
        <p className={styles.warning} role="status">
          {conn.note}
        </p>
      )}
    </section>
  )
}

function Phase({ conn }: { readonly conn: ConnectionState }) {
  const { context } = useOfficeRoom()
  // While a check runs, this button appears only together with a note, so a check without one
  // offers nothing to press.
  const checkAgain = (label: string) => (
    <Button look="bannerQuiet" onClick={() => void refreshConnection(context, true)}>
      {label}
    </Button>
  )
  switch (conn.phase) {
    case 'checking':
      return <Step text="Claude 연결을 확인하고 있어요…">{conn.note && checkAgain('다시 확인')}</Step>
    case 'needs_install':
    // Shares the step with needs_install, so the explanation stays in place while the button gives
    // way to the progress text.
    case 'installing':
      return (
        <Step
          text={
            <>
              Pobbin는 <b>Claude Code</b>(Anthropic 공식 프로그램)로 일해요. 처음 한 번만 받으면 돼요 — 약 230MB.
            </>
          }
        >
          {conn.phase === 'installing' ? (
            <span className={styles.progress}>{downloadText(conn.install)}</span>
          ) : (
            <Button look="banner" onClick={() => void installAgentCli(context)}>
              Claude Code 받기
            </Button>
          )}
        </Step>
      )
    case 'needs_login':
      return (
        <Step text="내 Claude 구독(Pro·Max)으로 로그인해 주세요. 로그인은 Anthropic 화면에서 하고, 앱은 로그인 정보를 보거나 저장하지 않아요.">
          <Button look="banner" onClick={() => void signInAgent(context)}>
            Claude 로그인
          </Button>
          {checkAgain('로그인 다시 확인')}
        </Step>
      )
    case 'awaiting_login':
      return (
        <Step text="로그인 창이 열렸어요. 브라우저에서 Anthropic 로그인을 마치면 여기서 알아서 이어져요.">
          <Button look="bannerQuiet" onClick={() => void signInAgent(context)}>
            로그인 창 다시 열기
          </Button>
          {checkAgain('로그인 다시 확인')}
        </Step>
      )
    // Takes connected and whatever phase has no case above, so a new phase would show as connected
    // until it gets a case of its own.
    default:
      return <Connected account={conn.account} />
  }
}

function Step({ text, children }: { readonly text: ReactNode; readonly children: ReactNode }) {
  return (
    <>
      <p className={styles.text}>{text}</p>
      {children}
    </>
  )
}

function Connected({ account }: Pick<ConnectionState, 'account'>) {
  const { context } = useOfficeRoom()
  const usage = useAssistantStore((state) => state.usage)
  // A null email or plan label drops out before the join: with no email and the label Max, the
  // line reads "Claude 연결됨 · Max".
  const details = account ? [account.email, agentPlanLabel(account)].filter((detail) => detail !== null) : []
  return (
    <>
      <p className={styles.connected}>{['Claude 연결됨', ...details].join(' · ')}</p>
      <ModelEffortPicker />
      {usage?.available && <UsageList windows={usage.windows} />}
      <Button look="quiet" onClick={() => void signOutAgent(context)}>
        로그아웃
      </Button>
    </>
  )
}

/**
 * In percent, compared before rounding: 89.6 is shown as 90% but not highlighted.
 */
const almostUsedUp = 90

/**
 * The utilization goes straight into the width of the gauge, so it has to be a percentage from 0
 * to 100, not a fraction. A window without a reset time gets no title.
 */
function UsageList({ windows }: Pick<UsageWindows, 'windows'>) {
  return (
    <ul className={styles.usage} aria-label="Claude 사용량">
      {windows.map(({ id, utilization, resetsAt }) => (
        <li
          key={id}
          {...(resetsAt && { title: `다시 채워지는 때: ${new Date(resetsAt).toLocaleString()}` })}
          className={classNames(utilization >= almostUsedUp && styles.high)}
        >
          <span>{usageWindowLabel(id)}</span>
          <span className={styles.gauge}>
            <span style={{ width: `${utilization}%` }} />
          </span>
          <span>{Math.round(utilization)}%</span>
        </li>
      ))}
    </ul>
  )
}
