import { useCallback } from 'react'
import { useDesktop } from '../../kit/service/desktop-context.ts'
import { useAnswer } from '../../kit/service/use-answer.ts'
import { useCapcutRunning } from '../../production/export/capcut-running.ts'
import styles from './editor-warnings.module.css'

interface EditorsRunning {
  readonly capcut: boolean
  readonly premiere: boolean
}

const premierePollMs = 4_000
const capcutLocatePollMs = 60_000

const waits =
  '완성본을 캡컷에 넣기 전에 30초쯤 기다려요 — 그 안에 닫으면 목록에 바로 보이고, 켜 둔 채 넣으면 캡컷을 껐다 켜야 보여요.'
const premiereRuns = '프리미어 프로가 켜져 있어요 — 제작 중엔 꺼 주세요.'
const capcutMissingText =
  '캡컷을 찾지 못했어요 — 이대로면 다 만든 뒤 캡컷에 넣지 못해요. 지금 CapCut 을 설치하고 한 번 켰다가 꺼 두면 다 만들 때 바로 넣어요. 나중에 깔아도 완성 화면의 「캡컷에 넣고 열기」로 넣을 수 있어요.'

function editorRunningText({ capcut, premiere }: EditorsRunning, editor: string): string | null {
  if (editor === 'premiere') return premiere ? premiereRuns : null
  if (capcut && premiere) return `캡컷과 프리미어 프로가 켜져 있어요 — 제작 중엔 꺼 주세요. 캡컷을 ${waits}`
  if (capcut) return `캡컷이 켜져 있어요 — 제작 중엔 꺼 주세요. ${waits}`
  return premiere ? premiereRuns : null
}

/** What would keep the finished draft out of its editor, while a video is being made. */
export function EditorRunningWarning({ active, editor }: { readonly active: boolean; readonly editor: string }) {
  const desktop = useDesktop()
  const isCapcut = editor !== 'premiere'
  const capcut = useCapcutRunning(desktop, active)
  const premiere = useAnswer(desktop.premiereIsRunning, premierePollMs, active)
  const isCapcutMissing = useCallback(async () => {
    const place = await desktop.capcutLocate()
    // The last answer stands while nobody can say.
    if (!place) throw new Error('no answer')
    return !place.draftsDir
  }, [desktop])
  const isMissing = useAnswer(isCapcutMissing, capcutLocatePollMs, active && isCapcut)
  const texts = [isMissing ? capcutMissingText : null, editorRunningText({ capcut, premiere }, editor)]
  return texts.map((text) => text && <WarningBox key={text} text={text} />)
}

function WarningBox({ text }: { readonly text: string }) {
  return (
    <p className={styles.box} role="alert">
      <span aria-hidden="true">⚠</span>
      <span>{text}</span>
    </p>
  )
}
