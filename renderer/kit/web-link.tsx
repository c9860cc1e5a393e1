import type { ReactNode } from 'react'
import { useDesktop } from './service/desktop-context.ts'
import { openLink } from './service/open-link.ts'
import styles from './web-link.module.css'

interface WebLinkProps {
  readonly address: string
  readonly children: ReactNode
}

/** Opens a page in the user's own browser. Addresses come from outside, so only those of the web can be pressed. */
export function WebLink({ address, children }: WebLinkProps) {
  const desktop = useDesktop()
  if (!/^https?:\/\//i.test(address)) return <span className={styles.link}>{children}</span>
  return (
    <a
      className={styles.link}
      href={address}
      title={address}
      draggable={false}
      onClick={(event) => {
        event.preventDefault()
        openLink(desktop, address)
      }}
    >
      {children}
    </a>
  )
}
