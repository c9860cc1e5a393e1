import type { AccountSession } from '../../common/account/account-session.ts'
import { brandMarkSvg, svgDataUrl } from '../../common/brand/brand-mark.ts'
import styles from './team-workspace.module.css'

export interface TeamWorkspaceProps {
  readonly session: AccountSession
  /** Hands in the record that a changed profile came back with. */
  readonly onSessionChange: (session: AccountSession) => void
}

export default function TeamWorkspace({ session }: TeamWorkspaceProps) {
  const { profile, email } = session
  return (
    <main className={styles.workspace}>
      <div className={styles.welcome}>
        <img className={styles.mark} src={svgDataUrl(brandMarkSvg)} alt="" />
        <h1 className={styles.name}>{profile.company_name?.trim() || 'Tallowin'}</h1>
        <p className={styles.text}>
          {email ? `${profile.nickname?.trim() || email} 대표님, 어서 오세요.` : '아직 아무도 로그인하지 않았어요.'}
        </p>
      </div>
    </main>
  )
}
