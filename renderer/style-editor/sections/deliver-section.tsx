import { useId } from 'react'
import { LedDot } from '../../kit/led-dot.tsx'
import { deliveryTargetCards } from '../delivery-target-cards.ts'
import { partTones } from '../layers.ts'
import type { StyleDesk } from '../style-desk.ts'
import styles from './deliver-section.module.css'
import { PartNote } from './panel-part.tsx'

export function DeliverSection({ desk: { dressesCut, style, change } }: { readonly desk: StyleDesk }) {
  const name = useId()
  return (
    <>
      <div className={styles.cards} role="radiogroup" aria-label="완성본 받는 곳">
        {deliveryTargetCards({ whole: dressesCut }).map(({ id, label, lead, points }) => {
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
