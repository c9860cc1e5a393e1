/*
 * Renders the finance desk: two fixed lists of what is free and what is paid by use, and a live
 * table of this month's outsourced work. The lists are constants in this module, while the month's
 * figures come from the ledger hook, read separately by each member's row. The screen is the
 * default export because the desk loads it through React's lazy, which expects one.
 */
import { krwText } from '../../../common/money.ts'
import { staffById } from '../../../common/staff/staff-roster.ts'
import { classNames } from '../../kit/class-names.ts'
import { DeskHeader } from '../../office/desk/desk-header.tsx'
import type { DeskViewModel } from '../../office/desk/desk-view-model.ts'
import { useOfficeRoom } from '../../office/shell/office-room.ts'
import { useMonthFigures } from '../../production/ledger/ledger-book.ts'
import { memberFace } from '../../staff-pictures/persona-images.ts'
import styles from './finance-desk.module.css'

/** The members whose work is paid for by the piece. */
const paidMembers = ['marlo', 'kembo', 'teodin'] as const

/**
 * The texts serve as React keys too, so two entries must not read the same; the same holds for the
 * first text of each paid pair.
 */
const free = ['무료 목소리로 하는 나레이션', '캡컷·프리미어 초안 만들기', '프로젝트 보관하고 넘겨주기', '강의 보기']
const paid = [
  ['유료 목소리', '그 회사에서 받은 내 키로, 읽은 글자만큼'],
  ['외주 PD의 대본', '내 Gemini·Claude 키로, 쓴 만큼'],
] as const

/** Where the company's money goes, and how much of it went there this month. */
export default function FinanceDesk({ desk }: { readonly desk: DeskViewModel }) {
  // The session comes from the surrounding office room and the persona from the desk prop; the
  // header needs both.
  const { session } = useOfficeRoom()
  return (
    <>
      <DeskHeader persona={desk.persona} session={session} />
      <div className={styles.cards}>
        <section className={styles.card}>
          <h2 className={styles.title}>🌱 돈이 안 들어요</h2>
          <ul className={styles.list}>
            {free.map((item) => (
              <li key={item}>{item}</li>
            ))}
          </ul>
        </section>
        <section className={styles.card}>
          <h2 className={styles.title}>💳 쓴 만큼 내요</h2>
          <dl className={styles.rows}>
            {paid.map(([item, price]) => (
              <div key={item}>
                <dt>{item}</dt>
                <dd>{price}</dd>
              </div>
            ))}
          </dl>
        </section>
        <section className={classNames(styles.card, styles.wide)}>
          <h2 className={styles.title}>🧾 이번 달 외주 제작비</h2>
          {paidMembers.map((member) => (
            <MonthRow key={member} member={member} />
          ))}
        </section>
      </div>
    </>
  )
}

/**
 * A component of its own, so that the ledger hook is called at the top level of a row and not
 * inside the map that draws the rows. The member type is taken from paidMembers, so adding a name
 * there widens it here.
 */
function MonthRow({ member }: { readonly member: (typeof paidMembers)[number] }) {
  // The amount is passed on in dollars as it came; this row does no conversion of its own.
  const { works, usd } = useMonthFigures(member)
  return (
    <p className={styles.member}>
      <img src={memberFace(member)} alt="" draggable={false} />
      <span className={styles.name}>{staffById(member).name}</span>
      <span>{`${works}편`}</span>
      <strong>{krwText(usd)}</strong>
    </p>
  )
}
