import { lazy, Suspense, useState } from 'react'
import { staffResumes } from '../../../common/staff/staff-resumes.ts'
import styles from './resume-button.module.css'

const MemberResumeDialog = lazy(() => import('./resume-dialog.tsx'))
const names: ReadonlyMap<string, string> = new Map(Object.entries(staffResumes).map(([id, { name }]) => [id, name]))

/** Opens a member's résumé; nothing shows for those who never handed one in. */
export function ResumeButton({ member }: { readonly member: string }) {
  const [open, setOpen] = useState(false)
  const name = names.get(member)
  if (!name) return null
  return (
    <>
      <button type="button" className={styles.open} onClick={() => setOpen(true)}>
        {`📇 ${name} 이력서 보기`}
      </button>
      {open && (
        <Suspense>
          <MemberResumeDialog member={member} onClose={() => setOpen(false)} />
        </Suspense>
      )}
    </>
  )
}
