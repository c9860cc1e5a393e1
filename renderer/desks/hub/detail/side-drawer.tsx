import { type ReactNode, useId } from 'react'
import { DialogHead } from '../../../kit/dialogs/dialog-head.tsx'
import { ModalLayer } from '../../../kit/dialogs/modal-layer.tsx'
import { leaveField } from '../state/last-moment.ts'
import styles from './side-drawer.module.css'

interface SideDrawerProps {
  readonly title: ReactNode
  readonly onClose: () => void
  readonly children: ReactNode
  /** Always in sight, below what scrolls. */
  readonly foot?: ReactNode
  readonly isWide?: boolean
}

/** A panel at the window's right edge, over the dimmed hub. */
export function SideDrawer({ title, onClose, children, foot, isWide = false }: SideDrawerProps) {
  const id = useId()
  const close = () => {
    leaveField()
    onClose()
  }
  return (
    <ModalLayer
      labelledBy={id}
      backdropClassName={styles.backdrop}
      className={isWide ? styles.wide : styles.drawer}
      onClose={close}
    >
      <div className={styles.head}>
        <DialogHead id={id} title={title} onClose={close} />
      </div>
      <div className={styles.scroll}>{children}</div>
      {foot && <footer className={styles.foot}>{foot}</footer>}
    </ModalLayer>
  )
}
