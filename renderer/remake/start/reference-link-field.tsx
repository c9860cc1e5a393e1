import type { ReactNode } from 'react'
import { TeamInput } from '../../kit/team-input.tsx'
import styles from './reference-link-field.module.css'

/** Whether the text can be the address of a video. The runner says whether it is one. */
export function isReferenceLink(text: string): boolean {
  return /^https?:\/\/\S/i.test(text.trim())
}

interface ReferenceLinkFieldProps {
  readonly link: string
  readonly onChange: (link: string) => void
  readonly onEnter: () => void
  readonly placeholder: string
  /** Inside the field, at its end. */
  readonly children?: ReactNode
}

/** Where the link of the short goes that is to be remade. */
export function ReferenceLinkField({ link, onChange, onEnter, placeholder, children }: ReferenceLinkFieldProps) {
  return (
    <div className={styles.field}>
      <TeamInput
        value={link}
        onChange={onChange}
        onEnter={onEnter}
        label={placeholder}
        placeholder={placeholder}
        invalid={link !== '' && !isReferenceLink(link)}
      />
      {children && <span className={styles.end}>{children}</span>}
    </div>
  )
}
