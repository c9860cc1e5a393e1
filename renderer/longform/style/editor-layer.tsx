import { toEditorText } from '../../../common/longform/longform-profile.ts'
import { classNames } from '../../kit/class-names.ts'
import { LedDot } from '../../kit/led-dot.tsx'
import styles from './longform-style-dialog.module.css'
import type { StyleDials } from './longform-style-dialog.tsx'
import { toneOf } from './style-layers.ts'

const editorChoices = [
  {
    id: 'capcut',
    label: '캡컷',
    lead: '캡컷은 초안 폴더로 만들어 드려요 — 캡컷에서 열어 이어서 편집하시면 돼요.',
    points: [
      '캡컷(PC 판)이 이 PC에 미리 설치돼 있어야 해요',
      '끝나면 캡컷 프로젝트 목록 맨 위에 올라와요',
      '탭 3개 — 시안 · 템플릿 · 원본 팔레트',
      '제작 중엔 캡컷을 꺼 두면 목록에 바로 보여요',
    ],
  },
  {
    id: 'premiere',
    label: '프리미어',
    lead: '프리미어는 프로젝트 파일(.prproj)로 바로 만들어 드려요 — 플러그인은 필요 없어요.',
    points: [
      '프리미어 프로가 이 PC에 미리 설치돼 있어야 해요',
      '끝나면 프리미어 프로에서 바로 열려요',
      '시퀀스 3개 — 시안 · 템플릿 · 원본 팔레트',
      '자막은 하나씩 고칠 수 있는 텍스트 레이어로 들어가요',
    ],
  },
] as const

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
