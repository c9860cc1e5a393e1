import { Fragment, type ReactNode } from 'react'
import { Button } from '../../kit/button.tsx'
import { classNames } from '../../kit/class-names.ts'
import { StartCard, StepHead } from '../../production/start/start-cards.tsx'
import type { LaneId } from '../short-board.ts'
import type { ShortKind, StyleLane } from '../short-kind.ts'
import styles from './lane-choice.module.css'

interface LaneChoiceProps {
  readonly kind: ShortKind
  readonly chosen: LaneId
  /** There is no link yet. */
  readonly closed: boolean
  readonly onStart: (lane: LaneId) => void
}

/** In which manner the short is retold. Choosing one starts the work. */
export function LaneChoice({ kind, chosen, closed, onStart }: LaneChoiceProps) {
  const { methodHead, linkMissing } = kind.texts
  const tip = closed ? linkMissing : '대본을 여러 안으로 뽑아 눈으로 고르고, 그림을 찾아 조립해요'
  return (
    <StartCard>
      <StepHead number={2}>{methodHead}</StepHead>
      <div className={styles.lanes}>
        {kind.lanes.map((lane, index) => (
          <Fragment key={lane.id}>
            {index > 0 && <span className={styles.versus}>VS</span>}
            <LaneCard lane={lane} chosen={lane.id === chosen}>
              <Button look="banner" disabled={closed} title={tip} onClick={() => onStart(lane.id)}>
                제작 시작 →
              </Button>
            </LaneCard>
          </Fragment>
        ))}
      </div>
    </StartCard>
  )
}

interface LaneCardProps {
  readonly lane: StyleLane
  readonly chosen: boolean
  readonly children: ReactNode
}

function LaneCard({ lane, chosen, children }: LaneCardProps) {
  return (
    <section className={classNames(styles.lane, chosen && styles.chosen)} style={{ '--acc': lane.color }}>
      <h3 className={styles.name}>{`${lane.icon} ${lane.name}`}</h3>
      <p className={styles.desc}>{lane.desc}</p>
      {children}
    </section>
  )
}
