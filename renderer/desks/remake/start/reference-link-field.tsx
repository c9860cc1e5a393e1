import type { ReactNode } from 'react'
import { TextField } from '../../../kit/fields/text-field.tsx'
import type { DeskViewModel } from '../../../office/desk/desk-view-model.ts'
import { useOfficeRoom } from '../../../office/shell/office-room.ts'
import styles from './reference-link-field.module.css'

/** Whether the text can be the address of a video. The runner says whether it is one. */
export function isReferenceLink(text: string): boolean {
  return /^https?:\/\/\S/i.test(text.trim())
}

interface ReferenceLinkFieldProps {
  readonly desk: DeskViewModel
  readonly placeholder: string
  /** Enter starts the work, unless something is missing. */
  readonly closed: boolean
  readonly onStart: () => void
  /** Inside the field, at its end. */
  readonly children?: ReactNode
}

/** Where the link of the short goes that is to be remade. */
export function ReferenceLinkField({ desk, placeholder, closed, onStart, children }: ReferenceLinkFieldProps) {
  const { actions } = useOfficeRoom()
  const { typed } = desk
  const isLink = isReferenceLink(typed)
  return (
    <div className={styles.field}>
      <TextField
        value={typed}
        onChange={actions.setTyped}
        onEnter={() => {
          if (!closed) onStart()
        }}
        label={placeholder}
        placeholder={placeholder}
        invalid={typed !== '' && !isLink}
        isLink
      />
      {children && <span className={styles.end}>{children}</span>}
    </div>
  )
}
