/*
 * Draws the owner's own page inside the desk layout. Name and title arrive ready-made in `owner`,
 * while the company's name and logo and the e-mail are read from the session in the shared office
 * room. Signing out hands that room's `context` to `signOut`. The title card below takes no props:
 * it reads and changes the title through the same room.
 */
import { Button } from '../../kit/button.tsx'
import { CompanyBadge } from '../../kit/company-badge.tsx'
import { signOut } from '../actions/sign-out.ts'
import type { OwnerLabel } from '../sidebar/owner-label.ts'
import { DeskLayout } from '../workspace-layout.tsx'
import { useOfficeRoom } from './office-room.ts'
import styles from './owner-room.module.css'
import { OwnerTitleCard } from './owner-title-card.tsx'

/** Who owns the company. */
export default function OwnerRoom({ owner }: { readonly owner: OwnerLabel }) {
  const { session, context } = useOfficeRoom()
  const { company_name, logo_url } = session.profile
  return (
    <DeskLayout>
      <div className={styles.page}>
        <article className={styles.card}>
          <CompanyBadge companyName={company_name} logoUrl={logo_url} size={72} />
          <div className={styles.words}>
            <h1 className={styles.name}>{owner.name}</h1>
            <p className={styles.title}>{owner.sub}</p>
            <p className={styles.email}>{session.email}</p>
          </div>
          <Button look="quiet" onClick={() => signOut(context)}>
            로그아웃
          </Button>
        </article>
        <OwnerTitleCard />
        <p className={styles.notice}>이름과 회사 정보를 고치는 화면은 준비 중이에요.</p>
      </div>
    </DeskLayout>
  )
}
