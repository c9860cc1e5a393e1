/*
 * Lays out the stage on which the final script is put together and hands the result on. The
 * session's rules and isHeld decide which parts appear: while isHeld is true, both the composer
 * and the confirm button are left out. Header and footer each work out the final lines from the
 * draft through useFinalLines, so edits made inside the Composer reach them by way of the shared
 * draft, not through props. Confirming gives the host the current lines and then moves on to the
 * export stage.
 */
import { Button } from '../../kit/button.tsx'
import { FoldBox } from '../../kit/fold-summary.tsx'
import { useStore } from '../../kit/use-store.ts'
import { finalLines, lengthLabel } from '../final-script.ts'
import { foundOriginal } from '../original/found-original.ts'
import { useMissingOriginal } from '../original/proceed-without-original.ts'
import { OriginalPanels } from '../original-panels/original-panels.tsx'
import { boardTitle, deskName } from '../script-rules.ts'
import { useScriptSession } from '../script-session.ts'
import { useWorkspaceHost } from '../workspace-host.ts'
import styles from './compose-stage.module.css'
import { Composer } from './composer.tsx'
import { LastResultBar } from './last-result-bar.tsx'
import { NarrationQuestion } from './narration-question.tsx'

/** The user puts the final script together, line by line. */
export function ComposeStage() {
  const { member, extract, rules } = useScriptSession()
  const { isHeld } = useMissingOriginal()
  return (
    <div className={styles.stage}>
      <LastResultBar />
      <section className={styles.board}>
        <header className={styles.head}>
          <h2 className={styles.title}>{boardTitle(member, rules)}</h2>
          <BoardMeta />
        </header>
        {rules.explainsBoard && <Guide />}
        {rules.usesAnalysis && extract.analysis.trim() && (
          <FoldBox icon="🔎" title="참고 쇼츠 분석" meta="원작 · 컷 구조 · 감정 흐름 · 제작 주의">
            <p className={styles.analysis}>{extract.analysis.trim()}</p>
          </FoldBox>
        )}
        <OriginalPanels />
        {!isHeld && <Composer />}
      </section>
      <ComposeActions canConfirm={!isHeld} />
      <NarrationQuestion />
    </div>
  )
}

function useFinalLines() {
  // The selector returns the slots as stored, and finalLines works on them afterwards, during the
  // render. Called inside the selector, it could hand the store hook a new array at each reading.
  return finalLines(useStore(useScriptSession().draft, ({ slots }) => slots))
}

function BoardMeta() {
  const { rules } = useScriptSession()
  const lines = useFinalLines()
  const layout = foundOriginal(rules, useWorkspaceHost()) ? ' · Layout A' : ''
  return (
    <span className={styles.meta}>{`${lines.length > 0 ? `최종 ${lengthLabel(lines)}` : '조합 전'}${layout}`}</span>
  )
}

function Guide() {
  const { member, draft } = useScriptSession()
  // Null alone means that nothing has been generated; an empty set of scripts would already bring
  // up the advice to pick lines.
  const hasScripts = useStore(draft, ({ scripts }) => scripts !== null)
  return (
    <div className={styles.guide}>
      <span aria-hidden="true">✓</span>
      {hasScripts ? (
        <p>
          <b>마음에 드는 줄을 눌러 담으세요.</b>
          레퍼런스·추천 대본에서 고른 줄이 <em>최종 대본</em>이 돼요. 다 담으면 아래 <em>「대본 확정」</em>.
        </p>
      ) : (
        <p>
          <b>먼저 「대본 생성」을 눌러 주세요.</b>
          {`${deskName(member)}가 대본을 여러 안으로 뽑아 드려요. 그다음 마음에 드는 줄을 눌러 담으면 됩니다.`}
        </p>
      )}
    </div>
  )
}

function ComposeActions({ canConfirm }: { readonly canConfirm: boolean }) {
  const { rules, draft } = useScriptSession()
  const { onReset, onConfirmDraft, onTo } = useWorkspaceHost()
  const lines = useFinalLines()
  const confirm = () => {
    // Each line is reduced to its text and its time, with refSec handed over as sec: a line with
    // refSec 12 leaves with sec 12.
    const script = lines.map(({ text, refSec }) => ({ text, sec: refSec }))
    // topText is read at the click, so the footer needs no subscription to it. A host without
    // onConfirmDraft still gets the change of stage.
    onConfirmDraft?.({ topText: draft.get().topText, lines: script })
    onTo('export')
  }
  return (
    <footer className={styles.actions}>
      <Button look="quiet" onClick={onReset}>
        {rules.backLabel}
      </Button>
      {canConfirm && (
        <>
          <span className={styles.length}>
            {rules.waitNote?.()}
            {lengthLabel(lines)}
          </span>
          <Button look="main" disabled={lines.length === 0} onClick={confirm}>
            대본 확정 →
          </Button>
        </>
      )}
    </footer>
  )
}
