import { useState } from 'react'
import { ApiKeyInput } from '../../../api-keys/api-key-input.tsx'
import { keySaveProblem, type SpeechKeyId, saveApiKey } from '../../../api-keys/key-access.ts'
import { Button } from '../../../kit/button.tsx'
import { useDesktop } from '../../../kit/service/desktop-context.ts'
import { openLink } from '../../../kit/service/open-link.ts'
import { useLoaded } from '../../../kit/service/use-loaded.ts'
import { refusalText } from '../../../voice/speech-refusal.ts'
import { type AccountAnswer, checkAccount } from '../check-account.ts'
import { FeeBadge } from '../fee-badge.tsx'
import { HelpButton } from '../help-button.tsx'
import { accountEnginesLine, accountSummaryLine } from '../speech-texts.ts'
import type { StudioTab } from '../studio-tabs.ts'
import styles from './key-panel.module.css'

interface KeyPanelProps {
  readonly tab: StudioTab
  readonly provider: SpeechKeyId
  /** A key is stored, whether it works or not. */
  readonly connected: boolean
  readonly onChanged: (saved: boolean) => void
  readonly onGoClass: () => void
  /** Absent where there is no workshop to go back to. */
  readonly onBack: (() => void) | null
}

/** Connects the user's account at a speech service, or changes the key of one that is connected. */
export function KeyPanel({ tab, provider, connected, onChanged, onGoClass, onBack }: KeyPanelProps) {
  const desktop = useDesktop()
  const [draft, setDraft] = useState('')
  const [busy, setBusy] = useState(false)
  const [failure, setFailure] = useState<string | null>(null)
  const { label, issueUrl } = tab
  const name = `${label} API 키`

  const store = async (key: string | null) => {
    if (busy) return
    setBusy(true)
    setFailure(null)
    try {
      await saveApiKey(desktop, provider, key)
      onChanged(key !== null)
    } catch (error) {
      setFailure(keySaveProblem(error))
    }
    setBusy(false)
  }
  const typed = draft.trim()
  const save = () => {
    if (typed) void store(typed)
  }
  const field = (placeholder: string) => (
    <ApiKeyInput value={draft} onChange={setDraft} onEnter={save} placeholder={placeholder} label={name} height={40} />
  )
  const failureLine = failure !== null && (
    <p className={styles.failure} role="alert">
      {failure}
    </p>
  )
  return (
    <section className={styles.panel}>
      <span className={styles.picture} aria-hidden="true">
        🎧
      </span>
      <h2 className={styles.title}>
        {connected ? `${label} 계정이 연결돼 있어요` : `대표님, ${label} 성우들을 부르려면 계정 연결이 필요해요`}{' '}
        <FeeBadge tab={tab} />
      </h2>
      {connected ? (
        <>
          <AccountStatus provider={provider} />
          <div className={styles.row}>
            {field(`새 ${name}`)}
            <Button look="banner" disabled={busy || !typed} onClick={save}>
              {busy ? '저장 중…' : '키 바꾸기'}
            </Button>
            <Button
              look="bannerQuiet"
              disabled={busy}
              title="저장된 키를 지워요 — 연결 안 됨으로 돌아가요"
              onClick={() => void store(null)}
            >
              키 지우기
            </Button>
          </div>
          {failureLine}
          {onBack && (
            <button type="button" className={styles.link} onClick={onBack}>
              ← 작업실로 돌아가기
            </button>
          )}
        </>
      ) : (
        <>
          <div className={styles.words}>
            <p>{`${label}에서 직접 만들고 튜닝한 목소리를 그대로 불러와요.`}</p>
            <p>
              <b>API 키 하나</b>
              {`만 넣어 주시면 나머지는 제가 할게요 — 키는 ${label} 홈페이지의 내 계정에서 받아요.`}
            </p>
            <p>
              내 키로 등록하면 <b>롱폼이든 쇼츠든</b> 어디서나 쓸 수 있어요.
            </p>
          </div>
          <div className={styles.row}>
            {field(name)}
            <Button look="banner" disabled={busy || !typed} onClick={save}>
              {busy ? '연결 중…' : `${label} 연결하기`}
            </Button>
          </div>
          {failureLine}
          {issueUrl && (
            <button type="button" className={styles.link} onClick={() => openLink(desktop, issueUrl)}>
              {`🔗 ${label} 키 발급 페이지 열기`}
            </button>
          )}
          <button type="button" className={styles.link} onClick={onGoClass}>
            🎓 API 키가 처음이시면 — Hadric 개발자에게 배우러 가기
          </button>
        </>
      )}
    </section>
  )
}

function AccountStatus({ provider }: { readonly provider: SpeechKeyId }) {
  const desktop = useDesktop()
  const answer = useLoaded<AccountAnswer>(() => checkAccount(desktop, provider), provider)
  if (!answer) return <p className={styles.words}>계정을 확인하는 중이에요…</p>
  if (!answer.ok) {
    return (
      <div className={styles.words}>
        <p className={styles.warning}>{`⚠ ${refusalText(answer.error)}`}</p>
        <HelpButton error={answer.error} />
      </div>
    )
  }
  const details = [accountEnginesLine(answer), ...answer.notes]
  return (
    <div className={styles.words}>
      <p className={styles.good}>{`✓ ${accountSummaryLine(answer) || '키가 확인됐어요'}`}</p>
      {details.map((line) => line && <p key={line}>{line}</p>)}
    </div>
  )
}
