/*
 * Shows how a running job is getting on, and the ways out once it has failed. Both progress
 * screens read the same progress from the record and put a floor under it, 0 for the analysis and
 * 95 for the CapCut files, which also serves until the first report arrives. Stopping is a request
 * to the engine, and the record's cancelling flag shows that it is pending. The failure panel
 * keeps no state and leaves both ways out to its owner.
 */
import { classNames } from '../../../kit/class-names.ts'
import { Button } from '../../../kit/classic/button.tsx'
import { Card, PageTitle, Paragraph } from '../../../kit/classic/surface.tsx'
import { Icon, iconPaths } from '../../../kit/icon.tsx'
import { Spinner } from '../../../kit/progress.tsx'
import { stopCurrentJob } from '../engine/wizard.ts'
import type { WizardMode } from '../engine/wizard-record.ts'
import { useWizardRecord, useWizardRoom } from '../wizard-room.ts'
import styles from './wizard-steps.module.css'

/**
 * Keyed by the stage names in the progress reports. A stage without an entry is shown under its
 * raw name, so a new one works before it is added here.
 */
const analysisStageLabels: ReadonlyMap<string, string> = new Map([
  ['starting', '시작 중'],
  ['subtitle', '자막 가져오기'],
  ['extract', '화면 자막 추출'],
  ['script', '대본 생성'],
  ['source_download', '원본 영상 다운로드'],
  ['match', '레퍼런스와 매칭하기'],
  ['fill', 'AI 보충'],
  ['curate', 'AI가 후킹 구간 고르기'],
  ['download', '필요한 부분만 다운로드'],
  ['proxy', '720p 프록시 만들기'],
  ['analyze', '자막 미리보기 준비'],
  ['export', 'CapCut 파일 만들기'],
  ['tts', '음성 만들기'],
])

/**
 * A Record over WizardMode makes the type checker demand a line for each mode, also for 'A', which
 * has no card in the mode picker.
 */
const waitLines: Readonly<Record<WizardMode, string>> = {
  A: '레퍼런스와 원본을 매칭하고 있어요. 1시간짜리 영상은 약 10분 정도 걸려요.',
  B: 'AI가 원본 영상에서 후킹 구간을 고르고 있어요. 영상 길이에 따라 5~15분 걸려요.',
  C: '영상에 박힌 화면 자막을 읽고 있어요. 영상 길이에 따라 1~3분 정도 걸려요.',
}

/**
 * Holds a value between least and 100. With a least of 95, 40 becomes 95, 97 stays and 120 becomes
 * 100.
 */
const clamp = (value: number, least: number) => Math.min(100, Math.max(least, value))

export function AnalysisProgressScreen() {
  const mode = useWizardRecord((record) => record.mode)
  const progress = useWizardRecord((record) => record.progress)
  // Kept unrounded, so the bar can move by fractions while the label shows whole numbers: 41.6 is
  // drawn 41.6% wide and reads 42%.
  const percent = clamp(progress?.percent ?? 0, 0)
  // Falls back twice: without progress or with an empty stage to the preparing text, and for an
  // unknown stage to its own name.
  const stage = progress?.stage ? (analysisStageLabels.get(progress.stage) ?? progress.stage) : '준비 중'
  return (
    <section className={classNames(styles.page, styles.centred)}>
      <span className={styles.badge}>
        <Spinner />
      </span>
      <PageTitle>분석하고 있어요</PageTitle>
      <Paragraph>{waitLines[mode]}</Paragraph>
      <Card style={{ display: 'grid', gap: 12, width: '100%' }}>
        <p className={styles.share}>
          <span>전체 진행</span>
          <b>{`${Math.round(percent)}%`}</b>
        </p>
        <Bar percent={percent} />
        <p className={styles.stage}>
          <Spinner small />
          <span>
            <b>{stage}</b>
            {typeof progress?.detail === 'string' && progress.detail && <span>{progress.detail}</span>}
          </span>
        </p>
      </Card>
      <p className={styles.quietNote}>
        <Icon path={iconPaths.bell} size={16} />
        끝나면 자막 편집 화면으로 자동으로 넘어가요. 잠시만 기다려주세요.
      </p>
      <StopButton />
    </section>
  )
}

/**
 * The floor of 95 means that a report of 10 is drawn like one of 95, so the bar moves only within
 * its last twentieth.
 */
export function CapcutProgressScreen() {
  const progress = useWizardRecord((record) => record.progress)
  return (
    <section className={classNames(styles.page, styles.centred)}>
      <span className={styles.badge}>
        <Spinner />
      </span>
      <PageTitle>CapCut 파일 만드는 중…</PageTitle>
      <Paragraph>음성 생성과 트랙 정리 후 곧 끝나요.</Paragraph>
      <Card style={{ display: 'grid', gap: 12, width: '100%' }}>
        <Bar percent={clamp(progress?.percent ?? 95, 95)} />
        {typeof progress?.detail === 'string' && progress.detail && <code>{progress.detail}</code>}
      </Card>
      <StopButton />
    </section>
  )
}

/**
 * Expects a percent already held within 0 to 100, since it becomes the width as it stands. Only
 * the value for assistive technology is rounded.
 */
function Bar({ percent }: { readonly percent: number }) {
  return (
    <div className={styles.bar} role="progressbar" aria-valuenow={Math.round(percent)} aria-label="진행률">
      <span style={{ width: `${percent}%` }} />
    </div>
  )
}

/**
 * The flag comes from the record and not from local state, so the button stays disabled when one
 * progress screen gives way to the other, and a second request cannot be clicked meanwhile.
 */
function StopButton() {
  const { wizard } = useWizardRoom()
  const cancelling = useWizardRecord((record) => record.cancelling)
  return (
    <Button kind="secondary" disabled={cancelling} onClick={() => stopCurrentJob(wizard)}>
      {cancelling ? '중단 요청 중… 진행 중인 작업 정리 후 종료' : '중단'}
    </Button>
  )
}

interface FailurePanelProps {
  readonly message: string
  readonly onRetry: () => void
  readonly onBackToInput: () => void
}

export function FailurePanel({ message, onRetry, onBackToInput }: FailurePanelProps) {
  return (
    <Card style={{ display: 'grid', justifyItems: 'center', gap: 16 }}>
      <span className={classNames(styles.badge, styles.failed)}>
        <Icon path={iconPaths.bell} />
      </span>
      <b>작업에 실패했어요</b>
      <p className={styles.failure}>{message}</p>
      <div className={styles.buttons}>
        <Button onClick={onRetry}>다시 시도</Button>
        <Button kind="secondary" onClick={onBackToInput}>
          입력 다시 확인
        </Button>
      </div>
    </Card>
  )
}
