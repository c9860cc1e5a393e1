/*
 * Shows what a preset has learned and what becomes of the guideline through it. The preset's edits
 * are sent with the edition to checkGuideline, and the answer serves two places: each edit finds
 * its own result by id, and the section at the bottom shows the whole text with the changed
 * passages marked. Reverting an edit removes it from the stored preset; when the preset arrives
 * with its new list of edits, the check runs again. Until that answer is here, the former one
 * stays on screen.
 */
import { useEffect, useMemo, useState } from 'react'
import type { AssistantEdition } from '../../../../common/assistant/editions.ts'
import type { EditResult, GuidelineCheck, PresetEdit } from '../../../../common/assistant/guideline-edits.ts'
import { Button } from '../../../kit/button.tsx'
import { DialogHead } from '../../../kit/dialogs/dialog-head.tsx'
import { ModalLayer } from '../../../kit/dialogs/modal-layer.tsx'
import { editionCatalog } from '../edition-catalogue.ts'
import { highlightPassages } from './highlight-passages.ts'
import { checkGuideline, deletePresetEdit } from './preset-actions.ts'
import styles from './preset-guideline-dialog.module.css'
import type { PresetsContext } from './preset-sync.ts'
import { formatPresetTime, presetSummary } from './preset-texts.ts'
import type { ProductionPreset } from './production-preset.ts'

/**
 * Being a record over the status, it needs a label for each one that is added. An applied edit has
 * an empty label, as there is nothing to report.
 */
const presetEditStatusLabels: Readonly<Record<EditResult['status'], string>> = {
  applied: '',
  partial: '일부만 얹힘',
  stale: '지침서가 바뀌어 못 얹힘',
  other: '다른 버전 메모라 이 버전엔 해당 없음',
}

interface PresetGuidelineDialogProps {
  readonly context: PresetsContext
  readonly preset: ProductionPreset
  readonly edition: AssistantEdition
  readonly onClose: () => void
}

/** What a preset remembers, and the guideline as its conversations get it. */
export function PresetGuidelineDialog({ context, preset, edition, onClose }: PresetGuidelineDialogProps) {
  const { edits } = preset
  const { check, hasFailed } = useGuidelineCheck(context, edition, edits)
  // The id of the edit whose revert waits for a yes. There is room for one, so asking about
  // another edit withdraws the first question.
  const [asked, setAsked] = useState<string | null>(null)
  const title = `「${preset.name}」 프리셋`
  return (
    <ModalLayer className={styles.dialog} label={title} onClose={onClose}>
      <DialogHead
        title={
          <>
            {title}
            <span className={styles.edition}>{`${editionCatalog[edition].name} 기준`}</span>
          </>
        }
        onClose={onClose}
      />
      <p className={styles.summary}>{presetSummary(preset)}</p>
      <p className={styles.explanation}>
        작업 순서와 엔진은 우리 지침서 그대로이고, 대본의 디테일은 이 프리셋을 따라요. 대화창에서 고쳐 달라고 하시면
        Pobbin가 고친 대본을 보여 드린 뒤 「이 프리셋에 저장할까요, 다른 이름으로 저장할까요?」라고 여쭤봐요. 저장하면
        지침서의 그 대목이 바뀐 채로 남고, 여기에 기억으로 쌓여요.
      </p>
      {hasFailed && (
        <p className={styles.failure} role="alert">
          지침서를 불러오지 못했어요 — 창을 닫았다 다시 열어 주세요.
        </p>
      )}
      {edits.length === 0 && (
        <p className={styles.nothing}>
          아직 고친 디테일이 없어요 — 우리가 드린 기본 그대로예요.
          <br />
          예) 대화창에서 「앞으로 맨 앞은 좀 더 놀라운 장면으로 열어 줘」 → Pobbin가 대본을 고쳐 보여 주고 어디에
          저장할지 물어봐요.
        </p>
      )}
      <ol className={styles.edits}>
        {edits.toReversed().map((edit) => (
          <EditBox
            key={edit.id}
            edit={edit}
            result={check?.results.find(({ id }) => id === edit.id)}
            isAsked={asked === edit.id}
            onAsk={(isAsked) => setAsked(isAsked ? edit.id : null)}
            onRevert={() => deletePresetEdit(context, preset.id, edit.id)}
          />
        ))}
      </ol>
      <WholeGuideline check={check} edits={edits} />
    </ModalLayer>
  )
}

/**
 * The effect compares edits by identity, so the caller has to pass the same array as long as
 * nothing has changed; a new array at each render would send a new request each time.
 */
function useGuidelineCheck({ bridge }: PresetsContext, edition: AssistantEdition, edits: readonly PresetEdit[]) {
  const [shown, setShown] = useState<{ readonly check: GuidelineCheck | null; readonly hasFailed: boolean }>({
    check: null,
    hasFailed: false,
  })
  useEffect(() => {
    // Belongs to one run of the effect. The cleanup clears it when the inputs change or the dialog
    // closes, so a slow answer to older edits can't replace a newer one.
    let isWanted = true
    void checkGuideline(bridge, edition, edits).then((check) => {
      // A failure keeps the last good check and only raises the flag, so the text remains readable
      // under the alert. The next success lowers it again.
      if (isWanted) setShown((before) => ({ check: check ?? before.check, hasFailed: check === null }))
    })
    return () => {
      isWanted = false
    }
  }, [bridge, edition, edits])
  return shown
}

interface EditBoxProps {
  readonly edit: PresetEdit
  readonly result: EditResult | undefined
  readonly isAsked: boolean
  readonly onAsk: (isAsked: boolean) => void
  readonly onRevert: () => void
}

function EditBox({ edit, result, isAsked, onAsk, onRevert }: EditBoxProps) {
  const { at, why, changes } = edit
  // There is no result before the first answer, or when the answer doesn't list this edit. It then
  // counts as applied and shows no label.
  const status = result?.status ?? 'applied'
  // Shown whatever the status is.
  const problems = result?.problems ?? []
  return (
    <li className={styles.edit}>
      <div className={styles.editHead}>
        <time>{formatPresetTime(at)}</time>
        <span className={styles.status} data-status={status}>
          {presetEditStatusLabels[status]}
        </span>
        {!isAsked && (
          <Button look="tiny" onClick={() => onAsk(true)}>
            되돌리기
          </Button>
        )}
      </div>
      {isAsked && (
        <div className={styles.question}>
          <span>그 대목을 고치기 전으로 되돌릴까요?</span>
          <Button look="tiny" onClick={onRevert}>
            되돌리기
          </Button>
          <Button look="quiet" onClick={() => onAsk(false)}>
            그대로
          </Button>
        </div>
      )}
      {why && <p className={styles.why}>{`「${why}」`}</p>}
      {changes.map((change, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the changes of an edit stay as they are
        <div key={index} className={styles.change}>
          <del>{change.old.trim()}</del>
          <ins>{change.new.trim() || '(지움)'}</ins>
        </div>
      ))}
      {problems.length > 0 && <p className={styles.problems}>{problems.join(' · ')}</p>}
    </li>
  )
}

interface WholeGuidelineProps {
  readonly check: GuidelineCheck | null
  readonly edits: readonly PresetEdit[]
}

function WholeGuideline({ check, edits }: WholeGuidelineProps) {
  const [isOpen, setOpen] = useState(false)
  // The new wording of each change is what can be found in the guideline. Stale edits are left
  // out, because a chance match of their text would be marked as if it came from them.
  const passages = useMemo(() => {
    // Without a check the whole chain is undefined and the set empty, so no edit is taken for
    // stale yet.
    const stale = new Set(check?.results.filter(({ status }) => status === 'stale').map(({ id }) => id))
    return edits.filter(({ id }) => !stale.has(id)).flatMap(({ changes }) => changes.map((change) => change.new))
  }, [check, edits])
  // Searches the text only while the section is open. In "하나 둘 셋 끝" the passage "둘 셋" gives three
  // parts, beginning at 0, 3 and 6, with the middle one marked. No two parts begin at the same
  // place, which makes that a fit key.
  const parts = useMemo(
    () => (isOpen && check ? highlightPassages(check.text, passages) : []),
    [isOpen, check, passages],
  )
  return (
    <section className={styles.whole}>
      <div className={styles.wholeHead}>
        <Button look="quiet" onClick={() => setOpen(!isOpen)}>
          {isOpen ? '지침서 접기 ▲' : '지침서 전체 보기 ▼'}
        </Button>
        {isOpen && passages.length > 0 && <span>칠한 곳 = 기억으로 바뀐 대목</span>}
      </div>
      {isOpen && (
        // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard scrolls it
        <pre className={styles.text} tabIndex={0}>
          {check
            ? parts.map(({ at, text, marked }) => (marked ? <mark key={at}>{text}</mark> : text))
            : '지침서를 불러오는 중…'}
        </pre>
      )}
    </section>
  )
}
