import { useState } from 'react'
import type { PreparedSupport } from '../../../common/support/inquiry.ts'
import { useDesktop } from '../../kit/service/desktop-context.ts'
import { nothingPrepared } from './send-inquiry.ts'
import { SupportButton } from './support-button.tsx'
import { SupportDialog } from './support-dialog.tsx'
import { useUnreadInquiries } from './use-unread-inquiries.ts'

/** The way to the makers. The picture of the window is taken before the dialog covers it. */
export function Support() {
  const desktop = useDesktop()
  const unread = useUnreadInquiries()
  const [preparing, setPreparing] = useState(false)
  const [prepared, setPrepared] = useState<PreparedSupport | null>(null)
  const open = async () => {
    setPreparing(true)
    setPrepared(await desktop.supportPrepare().catch(() => nothingPrepared))
    setPreparing(false)
  }
  return (
    <>
      <SupportButton unread={unread.count} busy={preparing} onClick={() => void open()} />
      {prepared && (
        <SupportDialog
          prepared={prepared}
          onSent={unread.refresh}
          onClose={() => {
            setPrepared(null)
            unread.refresh()
          }}
        />
      )}
    </>
  )
}
