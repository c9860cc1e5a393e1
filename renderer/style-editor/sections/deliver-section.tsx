import { useId } from 'react'
import { LedDot } from '../../kit/led-dot.tsx'
import { partTones } from '../layers.ts'
import type { StyleDesk } from '../style-desk.ts'
import styles from './deliver-section.module.css'
import { PartNote } from './panel-part.tsx'

interface TargetCard {
  readonly id: StyleDesk['style']['deliverTo']
  readonly label: string
  readonly lead: string
  readonly points: readonly string[]
}

function deliveryTargetCards(whole: boolean): readonly TargetCard[] {
  return [
    {
      id: 'capcut',
      label: '캡컷',
      lead: '캡컷은 초안 폴더로 만들어 드려요 — 캡컷에서 열어 이어서 편집하시면 돼요.',
      points: [
        '캡컷(PC 판)이 이 PC에 미리 설치돼 있어야 해요',
        '끝나면 캡컷 프로젝트 목록 맨 위에 올라와요',
        whole ? '탭 4개 — 편집본 · 템플릿 · 레퍼런스 · 원본 팔레트' : '탭 3개 — 시안 · 템플릿 · 원본 팔레트',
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
        whole ? '시퀀스 4개 — 편집본 · 템플릿 · 레퍼런스 · 원본 팔레트' : '시퀀스 3개 — 시안 · 템플릿 · 원본 팔레트',
        '자막은 하나씩 고칠 수 있게 들어가요',
      ],
    },
  ]
}

export function DeliverSection({ desk: { dressesCut, style, change } }: { readonly desk: StyleDesk }) {
  const name = useId()
  return (
    <>
      <div className={styles.cards} role="radiogroup" aria-label="완성본 받는 곳">
        {deliveryTargetCards(dressesCut).map(({ id, label, lead, points }) => {
          const current = style.deliverTo === id
          return (
            <label key={id} className={styles.card}>
              <input type="radio" name={name} checked={current} onChange={() => change({ deliverTo: id })} />
              <span className={styles.head}>
                <LedDot on={current} color={partTones.deliver} />
                <b>{label}</b>
                {current && <span className={styles.selected}>SELECTED</span>}
              </span>
              <span className={styles.lead}>{lead}</span>
              <ul className={styles.points}>
                {points.map((point) => (
                  <li key={point}>{point}</li>
                ))}
              </ul>
            </label>
          )
        })}
      </div>
      <PartNote>
        대본·목소리·장면 고르기는 두 쪽이 똑같아요 — 마지막에 어느 편집기 파일로 드릴지만 달라요 · 프리미어 파일은
        Tallowin 폴더에 편마다 새로 쌓여요
      </PartNote>
    </>
  )
}
