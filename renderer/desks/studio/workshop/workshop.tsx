/*
 * Lays out the workshop of a tab: warnings first, then tuning, the question about a changed star,
 * the script and the downloads. One call to useWorkshop supplies the state, and the same object
 * goes to the tuning, script and download racks, so a dial moved in one is seen by the others. The
 * star desk gets the speed from it and is shared between the question line and the script rack.
 */
import { Button } from '../../../kit/button.tsx'
import { useRecorderOnScreen } from '../../../voice/recorder/recorders-on-screen.ts'
import { refusalText } from '../../../voice/speech-refusal.ts'
import { HelpButton } from '../help-button.tsx'
import type { LocalEngineState, StudioTab } from '../studio-tabs.ts'
import lines from './lines.module.css'
import { DownloadRack } from './recording/download-rack.tsx'
import { placeOfTab } from './recording/recordings.ts'
import { ScriptRack } from './script/script-rack.tsx'
import { type StarDesk, useStarDesk } from './script/use-star-desk.ts'
import { TuningRack } from './tuning/tuning-rack.tsx'
import { UsageBox } from './usage-box.tsx'
import { useWorkshop } from './use-workshop.ts'
import styles from './workshop.module.css'

interface StudioWorkshopProps {
  readonly tab: StudioTab
  /** The speed of the star with which the tab was opened. */
  readonly focusSpeed: number | null
  readonly localEngine: LocalEngineState
  readonly onManageKey: (() => void) | null
}

/** Where a script is written, given voices, tuned, heard and recorded with one speech engine. */
export function StudioWorkshop({ tab, focusSpeed, localEngine, onManageKey }: StudioWorkshopProps) {
  // Call this once and pass the result down: a second call would hold its own wanted speed, and
  // the racks could disagree.
  const workshop = useWorkshop(tab, focusSpeed, localEngine)
  const { account, own, catalogFailure, speed } = workshop
  const stars = useStarDesk(speed)
  useRecorderOnScreen(placeOfTab(tab))
  // The usage box gets null while the account is still loading or was refused. The alert below it
  // tests for ok === false, so it appears only after a refusal and not during loading.
  return (
    <div className={styles.workshop}>
      {workshop.isEngineMissing && (
        <p className={lines.warning}>
          {`⚠ ${workshop.isPlatformUnsupported ? unsupportedEngineText : missingEngineText}`}
        </p>
      )}
      {workshop.isOwnKey && <UsageBox account={account?.ok ? account : null} />}
      {account?.ok === false && (
        <div className={lines.warning} role="alert">
          {`⚠ ${refusalText(account.error)}`}
          <HelpButton error={account.error} />
        </div>
      )}
      {catalogFailure !== null && (
        <p className={lines.warning} role="alert">
          {`목소리 목록을 못 불러왔어요 — ${catalogFailure}`}
        </p>
      )}
      {own.error && (
        <p className={lines.warning} role="alert">
          {`내 계정 목소리를 못 불러왔어요 — ${refusalText(own.error)}`}
        </p>
      )}
      <TuningRack workshop={workshop} />
      <SpeedQuestionLine stars={stars} speed={speed} />
      {stars.note && (
        <p className={lines.note} role="status">
          {stars.note}
        </p>
      )}
      <ScriptRack workshop={workshop} stars={stars} onManageKey={onManageKey} />
      <DownloadRack workshop={workshop} onManageKey={onManageKey} />
    </div>
  )
}

/**
 * Chosen over the text below when the platform has no engine, because the advice to reinstall is
 * meant for an installation that merely lacks it.
 */
const unsupportedEngineText =
  '이 앱의 맥 버전은 아직 TLW 보이스(내 컴퓨터에서 합성하는 무료 성우)를 지원하지 않아요. 준비되는 대로 업데이트로 열립니다 — 지금은 피시오디오·일레븐랩스 등 다른 목소리 서비스를 이용해 주세요.'
const missingEngineText = 'TLW 보이스 엔진이 이 설치본에 없어요 — 앱을 다시 설치하면 들어옵니다.'

/**
 * Asks what to do when the speed no longer matches the one saved with a star: change the star, add
 * another, or cancel. The second number is the current speed, so it follows the dial for as long
 * as the question stands, while the first stays at what the star holds.
 */
function SpeedQuestionLine({ stars, speed }: { readonly stars: StarDesk; readonly speed: number }) {
  if (!stars.question) return null
  const { nick, tune } = stars.question.star
  return (
    <div className={styles.question} role="alert">
      <p>
        {`기존 저장되었던 값이 바뀌었습니다 — 「${nick}」 ${tune.speed}배 → ${speed}배. 수정해서 저장하시겠습니까?`}
      </p>
      <Button look="tiny" onClick={() => stars.answer('change')}>
        수정해서 저장
      </Button>
      <Button
        look="tiny"
        title="앞서 담은 별은 그대로 두고, 이 빠르기로 별을 하나 더 만듭니다"
        onClick={() => stars.answer('add')}
      >
        새 별로 담기
      </Button>
      <Button look="tiny" onClick={() => stars.answer('cancel')}>
        취소
      </Button>
    </div>
  )
}
