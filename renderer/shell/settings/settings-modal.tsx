import { lazy, Suspense } from 'react'
import type { AccountSession } from '../../../common/account/account-session.ts'
import { DialogHead } from '../../kit/dialogs/dialog-head.tsx'
import { ModalLayer } from '../../kit/dialogs/modal-layer.tsx'
import styles from './settings-modal.module.css'

export interface SettingsModalProps {
  readonly open: boolean
  readonly onClose: () => void
  readonly session: AccountSession
  readonly onSessionChange: (session: AccountSession) => void
  /** The section that the user was sent to. */
  readonly highlightKey?: string
}

const SettingsSections = lazy(() => import('./settings-sections.tsx'))

/** The settings of the classic screens. The office has a desk for each of them. */
export function SettingsModal({ open, onClose, ...sections }: SettingsModalProps) {
  if (!open) return null
  return (
    <ModalLayer label="설정" className={styles.panel} onClose={onClose}>
      <div className={styles.head}>
        <DialogHead title="설정" onClose={onClose} />
      </div>
      <div className={styles.body}>
        <Suspense>
          <SettingsSections {...sections} />
        </Suspense>
      </div>
    </ModalLayer>
  )
}
