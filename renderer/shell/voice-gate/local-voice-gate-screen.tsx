import { type ReactNode, useEffect, useRef, useState } from 'react'
import { brandMarkSvg, svgDataUrl } from '../../../common/brand/brand-mark.ts'
import { Button } from '../../kit/button.tsx'
import { classNames } from '../../kit/class-names.ts'
import { useConfirm } from '../../kit/dialogs/confirm.tsx'
import { Spinner } from '../../kit/progress.tsx'
import { wholePercent } from '../../kit/texts/whole-percent.ts'
import { useStore } from '../../kit/use-store.ts'
import { approxModelSize } from '../../voice/local-model/local-model-texts.ts'
import { TeamGateBackdrop } from '../team-gate.tsx'
import { type GateError, type GateProgress, localVoiceGateCopy, localVoiceGateView } from './gate-view.ts'
import type { LocalVoiceGate } from './local-voice-gate.ts'
import styles from './local-voice-gate-screen.module.css'

const brandMark = svgDataUrl(brandMarkSvg)

/** Fills the window as long as the free voice is on its way. */
export function LocalVoiceGateScreen({ gate }: { readonly gate: LocalVoiceGate }) {
  const state = useStore(gate.state)
  const view = localVoiceGateView(state)
  const copy = localVoiceGateCopy(view.kind)
  return (
    <TeamGateBackdrop>
      <div className={styles.ground}>
        <img className={styles.wheel} src={brandMark} alt="" draggable={false} />
      </div>
      <div className={styles.top}>
        <span className={styles.brand}>
          <img src={brandMark} width={26} height={26} alt="" draggable={false} />
          Tallowin(TLW)
        </span>
        <GateQuitControl note={copy.quitNote} downloading={state.status?.state === 'downloading'} onQuit={gate.quit} />
      </div>
      <div className={styles.words}>
        <p className={styles.eyebrow}>{copy.eyebrow}</p>
        <h1 className={styles.title}>
          {copy.title[0]}
          <br />
          {copy.title[1]}
        </h1>
        <p className={styles.body}>{copy.body}</p>
      </div>
      <section className={styles.panel} aria-label={copy.eyebrow}>
        {view.kind === 'checking' && (
          <>
            <p className={styles.checking} role="status">
              <Spinner small /> 앱을 준비하는 중…
            </p>
            <GateProgressBar percent={null} tone="stopped" />
          </>
        )}
        {view.kind === 'progress' && <ProgressPanel view={view} />}
        {view.kind === 'error' && <ErrorPanel view={view} gate={gate} />}
      </section>
    </TeamGateBackdrop>
  )
}

interface GateQuitControlProps {
  readonly note: string | null
  readonly downloading: boolean
  readonly onQuit: () => void
}

/** Asks only while something would be interrupted. */
function GateQuitControl({ note, downloading, onQuit }: GateQuitControlProps) {
  const [asked, setAsked] = useState(false)
  const stayButton = useRef<HTMLButtonElement>(null)
  if (asked && !downloading) setAsked(false)
  useEffect(() => {
    if (asked) stayButton.current?.focus()
  }, [asked])
  if (asked) {
    return (
      <div className={styles.quit}>
        <span>지금 종료할까요? 받은 만큼은 저장돼서 다음에 켜면 이어서 받아요.</span>
        <Button ref={stayButton} look="panel" onClick={() => setAsked(false)}>
          계속 받기
        </Button>
        <Button look="quiet" onClick={onQuit}>
          종료
        </Button>
      </div>
    )
  }
  return (
    <div className={styles.quit}>
      <span>{note}</span>
      <Button look="quiet" onClick={() => (downloading ? setAsked(true) : onQuit())}>
        앱 종료
      </Button>
    </div>
  )
}

function ProgressPanel({ view }: { readonly view: GateProgress }) {
  const { verifying, stalled, percent, speed, eta, note } = view
  const tone = stalled ? styles.slow : undefined
  return (
    <>
      <div className={styles.heading}>
        <div className={styles.what}>
          <h2>{verifying ? '받은 파일 확인 중' : '목소리 모델 받는 중'}</h2>
          {note && <p className={tone}>{note}</p>}
        </div>
        <strong className={styles.percent}>{`${wholePercent(percent)}%`}</strong>
      </div>
      <GateProgressBar percent={percent} tone={stalled ? 'stalled' : verifying ? 'still' : 'live'} />
      <p className={styles.facts}>
        <span>{view.amount}</span>
        <span className={tone}>{eta ? `${speed} · ${eta}` : speed}</span>
      </p>
    </>
  )
}

function ErrorPanel({ view, gate }: { readonly view: GateError; readonly gate: LocalVoiceGate }) {
  const confirm = useConfirm()
  const { status } = useStore(gate.state)
  const retryButton = useRef<HTMLButtonElement>(null)
  useEffect(() => retryButton.current?.focus(), [])
  const reset = async () => {
    const agreed = await confirm({
      title: '처음부터 다시 받을까요?',
      description: `받아 둔 파일을 모두 지우고 ${approxModelSize(status?.total_bytes ?? 0)}를 처음부터 받아요.\n보통은 「다시 시도」로 충분해요.`,
      confirmLabel: '처음부터 받기',
    })
    if (agreed) gate.reset()
  }
  return (
    <>
      <div role="alert">
        <h2 className={styles.problem}>{view.title}</h2>
        <p className={styles.message}>{view.message}</p>
      </div>
      {view.kept && <p className={styles.kept}>{view.kept}</p>}
      {view.detail && (
        <details className={styles.detail}>
          <summary>오류 내용</summary>
          <pre>{view.detail}</pre>
        </details>
      )}
      <div className={styles.actions}>
        <Button ref={retryButton} look="gate" onClick={gate.retry}>
          다시 시도
        </Button>
        {view.secondary === 'reset' && <Secondary onClick={() => void reset()}>처음부터 다시 받기</Secondary>}
        {view.secondary === 'enter' && <Secondary onClick={gate.enter}>무료 목소리 없이 들어가기</Secondary>}
      </div>
      <GateProgressBar percent={status && status.state !== 'ready' ? status.percent : null} tone="stopped" />
    </>
  )
}

function Secondary({ onClick, children }: { readonly onClick: () => void; readonly children: ReactNode }) {
  return (
    <Button look="gateQuiet" onClick={onClick}>
      {children}
    </Button>
  )
}

interface GateProgressBarProps {
  readonly percent: number | null
  /** Only a download that moves shimmers. */
  readonly tone: 'live' | 'still' | 'stalled' | 'stopped'
}

function GateProgressBar({ percent, tone }: GateProgressBarProps) {
  const whole = wholePercent(percent ?? 0)
  return (
    <div
      className={styles.bar}
      role="progressbar"
      aria-label="무료 목소리 모델 받기"
      aria-valuemin={0}
      aria-valuemax={100}
      {...(percent !== null && { 'aria-valuenow': whole })}
    >
      <div
        className={classNames(styles.filled, styles[tone])}
        style={{ width: `${percent ? Math.max(1, whole) : 0}%` }}
      />
    </div>
  )
}
