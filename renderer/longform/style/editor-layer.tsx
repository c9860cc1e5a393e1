import { toEditorText } from '../../../common/longform/longform-profile.ts'
import { classNames } from '../../kit/class-names.ts'
import { LedDot } from '../../kit/led-dot.tsx'
import { deliveryTargetCards } from '../../style-editor/delivery-target-cards.ts'
import styles from './longform-style-dialog.module.css'
import type { StyleDials } from './style-dials.ts'
import { toneOf } from './style-layers.ts'

const editorChoices = deliveryTargetCards({
  whole: false,
  subtitles: '자막은 하나씩 고칠 수 있는 텍스트 레이어로 들어가요',
})

export function EditorLayer({ dials: { profile, save } }: { readonly dials: StyleDials }) {
  const current = profile.editor === 'premiere' ? 'premiere' : 'capcut'
  return (
    <>
      <fieldset className={styles.editors} aria-label="편집 모드">
        {editorChoices.map(({ id, label, lead, points }) => {
          const isCurrent = id === current
          return (
            <button
              key={id}
              type="button"
              aria-pressed={isCurrent}
              className={classNames(styles.editor, isCurrent && styles.chosenEditor)}
              onClick={() => {
                if (!isCurrent) save({ editor: id }, `이제 완성본을 ${toEditorText(id)} 받아요 — 다음 제작부터요`)
              }}
            >
              <span className={styles.editorName}>
                <LedDot on={isCurrent} color={toneOf('edit')} />
                <b>{label}</b>
                {isCurrent && <small>SELECTED</small>}
              </span>
              <span>{lead}</span>
              {points.map((point) => (
                <small key={point}>{`· ${point}`}</small>
              ))}
            </button>
          )
        })}
      </fieldset>
      <p className={styles.hint}>
        대본·목소리·장면 고르기는 두 쪽이 똑같아요 — 마지막에 어느 편집기 파일로 드릴지만 달라요 · 프리미어 파일은
        Tallowin 폴더에 편마다 새로 쌓여요
      </p>
    </>
  )
}
