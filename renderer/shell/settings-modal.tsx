import type { AccountSession } from '../../common/account/account-session.ts'
import { Button } from '../kit/classic/button.tsx'
import { PageTitle, Paragraph } from '../kit/classic/surface.tsx'
import { darkTheme, ThemeContext } from '../kit/classic/theme.ts'
import { ModalLayer } from '../kit/modal-layer.tsx'
import styles from './settings-modal.module.css'

export interface SettingsModalProps {
  readonly open: boolean
  readonly onClose: () => void
  readonly session: AccountSession
  readonly onSessionChange: (session: AccountSession) => void
}

export function SettingsModal({ open, onClose }: SettingsModalProps) {
  if (!open) return null
  return (
    <ModalLayer label="설정" className={styles.sheet} onClose={onClose}>
      <ThemeContext value={darkTheme}>
        <PageTitle>설정</PageTitle>
        <Paragraph>
          이 화면은 아직 준비 중이에요. 열쇠와 작업 폴더는 팀 화면의 담당 직원에게서 바꿀 수 있어요.
        </Paragraph>
        <Button kind="secondary" onClick={onClose}>
          닫기
        </Button>
      </ThemeContext>
    </ModalLayer>
  )
}
