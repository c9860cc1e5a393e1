import { Button } from '../../../kit/button.tsx'
import { classNames } from '../../../kit/class-names.ts'
import { TextField } from '../../../kit/fields/text-field.tsx'
import { clearDesk } from '../../../office/actions/clear-desk.ts'
import { handOff } from '../../../office/actions/hand-off.ts'
import type { DeskViewModel } from '../../../office/desk/desk-view-model.ts'
import { useOfficeRoom } from '../../../office/shell/office-room.ts'
import styles from './dormant-desk.module.css'
import { DormantDesk } from './dormant-desk.tsx'
import { RefCardDetailDrawer } from './reference-drawer.tsx'
import { referenceFields } from './reference-fields.ts'

/** Collects videos worth copying from links. */
export default function ReferenceDeskPage({ desk }: { readonly desk: DeskViewModel }) {
  const { context, actions } = useOfficeRoom()
  const { member, persona } = desk
  const start = () => context.simulated.start(member)
  const fields = referenceFields({
    entry: persona,
    openRef: desk.work.openRef,
    onOpen: (openRef) => context.patch(member, { openRef }),
    onHandOff: (member, note) => handOff(context, member, note),
  })
  const { refPeek = [], refCards = [], refSorts = [], refHot = 0 } = fields
  return (
    <>
      <DormantDesk
        desk={desk}
        entry={
          <>
            <section className={styles.card}>
              <h2 className={styles.caption}>딱 한 가지만 — 참고할 링크를 넣어주세요</h2>
              <div className={styles.line}>
                <TextField
                  label="참고할 링크"
                  value={desk.typed}
                  onChange={actions.setTyped}
                  onEnter={start}
                  placeholder={persona.inputPh}
                />
                <Button look="main" onClick={start}>
                  {`${persona.cta} →`}
                </Button>
              </div>
              <p className={styles.quiet}>{persona.reassure}</p>
            </section>
            <h2 className={styles.caption}>최근 담아둔 레퍼런스</h2>
            <ul className={styles.grid}>
              {refPeek.map(({ title, tag }) => (
                <li key={title} className={styles.peek}>
                  <span className={styles.picture} />
                  <span className={styles.title}>{title}</span>
                  <span className={styles.chip}>{tag}</span>
                </li>
              ))}
            </ul>
          </>
        }
        result={
          <>
            <div className={styles.line}>
              <h2 className={styles.heading}>{`긁어온 레퍼런스 ${refCards.length}건`}</h2>
              <span className={styles.chip}>{`떡상 후보 ${refHot}건`}</span>
              {refSorts.map(({ label, selected }) => (
                <span key={label} className={selected ? styles.chip : styles.plainChip}>
                  {label}
                </span>
              ))}
              <Button look="panel" onClick={() => clearDesk(context, member)}>
                ＋ 새 레퍼런스
              </Button>
            </div>
            <p className={styles.tip}>
              <b>TIP</b> 마음에 드는 레퍼런스를 <em>누르면</em> 상세 분석을 보고 Merrit PD·Zorrow PD에게 바로 제작을
              맡길 수 있어요.
            </p>
            <div className={styles.grid}>
              {refCards.map((card) => (
                <button key={card.title} type="button" className={styles.reference} onClick={card.onOpen}>
                  <span className={styles.picture}>
                    ▶<span className={styles.tag}>{card.tag}</span>
                    <span className={classNames(styles.star, card.fav && styles.favourite)}>★</span>
                  </span>
                  <span className={styles.title}>{card.title}</span>
                  <span className={styles.quiet}>{`▶ ${card.views} ♥ ${card.likes} 떡상 ${card.hot}`}</span>
                  <span className={styles.line}>
                    {card.chips.map((chip) => (
                      <span key={chip} className={styles.plainChip}>
                        {chip}
                      </span>
                    ))}
                  </span>
                </button>
              ))}
            </div>
          </>
        }
      />
      <RefCardDetailDrawer fields={fields} />
    </>
  )
}
