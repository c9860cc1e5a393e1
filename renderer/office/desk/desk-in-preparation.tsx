import { renderBoldMarkup } from '../../kit/texts/bold-markup.tsx'
import { memberImages } from '../../staff-pictures/persona-images.ts'
import { useOfficeRoom } from '../shell/office-room.ts'
import { DeskHeader } from './desk-header.tsx'
import styles from './desk-in-preparation.module.css'
import type { DeskViewModel } from './desk-view-model.ts'

/** The member is here and says what they will do; the work itself has to wait. */
export default function DeskInPreparation({ desk }: { readonly desk: DeskViewModel }) {
  const { session } = useOfficeRoom()
  const { persona, stepper } = desk
  return (
    <div className={styles.room}>
      <DeskHeader persona={persona} session={session} />
      <article className={styles.card}>
        <img
          className={styles.portrait}
          src={memberImages(desk.member).portrait}
          alt={persona.name}
          draggable={false}
        />
        <div className={styles.words}>
          {persona.heroLine && <p className={styles.hero}>{persona.heroLine.replace(/^"|"$/g, '')}</p>}
          {persona.sub && <p className={styles.introduction}>{renderBoldMarkup(persona.sub)}</p>}
          {stepper.length > 1 && (
            <ol className={styles.steps} aria-label="일하는 순서">
              {stepper.map((step) => (
                <li key={step.label}>{step.label}</li>
              ))}
            </ol>
          )}
          <p className={styles.notice}>
            <span aria-hidden="true">🛠</span>
            자리를 꾸미는 중이에요. 다 되면 여기서 바로 일을 맡기실 수 있어요.
          </p>
        </div>
      </article>
    </div>
  )
}
