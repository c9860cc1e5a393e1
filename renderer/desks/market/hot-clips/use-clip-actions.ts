import { useEffect, useMemo, useRef, useState } from 'react'
import { channelWatcher } from '../../../../common/staff/desk-roles.ts'
import { putOnClipboard } from '../../../kit/clipboard.ts'
import { type FlashText, useFlashText } from '../../../kit/notices/flash-text.ts'
import { showToast } from '../../../kit/notices/toast.tsx'
import { useDesktop } from '../../../kit/service/desktop-context.ts'
import { openLink } from '../../../kit/service/open-link.ts'
import { useLoaded } from '../../../kit/service/use-loaded.ts'
import { failureSentence } from '../../../kit/texts/task-errors.ts'
import { useOfficeRoom } from '../../../office/shell/office-room.ts'
import type { Clip } from './clip-filter.ts'
import type { HotClipActions } from './hot-clip-video-card.tsx'
import { type HoverPreview, previewSoundOn } from './hover-preview.ts'
import { saveHotClipChannel } from './save-hot-clip-channel.ts'

const copiedMs = 1_500
export const noticeMs = 6_000

interface ClipActions {
  readonly actions: HotClipActions
  /** Whose link was copied a moment ago. */
  readonly copied: string | null
  /** Channels that the account watches already. */
  readonly saved: ReadonlySet<string>
}

/** What a video's card sets off, and what comes of it. */
export function useClipActions(preview: HoverPreview, notice: FlashText): ClipActions {
  const desktop = useDesktop()
  const { session, department, actions: office } = useOfficeRoom()
  const owner = session.status === 'valid' ? session.email.trim().toLowerCase() : ''
  const [copied, mark] = useFlashText()
  const [savedNow, setSavedNow] = useState<ReadonlySet<string>>(new Set())
  const watched = useLoaded(async () => (owner ? (await desktop.monitorGetConfig(owner)).channels : []), owner)
  const saved = useMemo(() => new Set([...savedNow, ...(watched ?? []).map(({ id }) => id)]), [savedNow, watched])

  const isOpen = useRef(false)
  useEffect(() => {
    isOpen.current = true
    return () => {
      isOpen.current = false
    }
  }, [])

  const actions = useMemo((): HotClipActions => {
    /** Whoever has gone to another desk meanwhile hears it there. */
    const tell = (text: string, kind: 'info' | 'error') =>
      isOpen.current ? notice.flash(text, noticeMs) : showToast({ kind, text })
    const copyLink = async ({ row }: Clip) => {
      if (await putOnClipboard(row.url)) mark.flash(row.videoId, copiedMs)
      else tell('링크를 복사하지 못했어요.', 'error')
    }
    const saveChannel = async ({ row: { channelId } }: Clip) => {
      const { category } = department
      const showMonitor = () => office.select(channelWatcher)
      try {
        const note = await saveHotClipChannel(channelId, { desktop, session, owner, category, showMonitor })
        setSavedNow((before) => new Set([...before, channelId]))
        if (note) tell(note, 'info')
      } catch (failure) {
        tell(`Kivra 저장 실패: ${failureSentence(failure, 'company')}`, 'error')
      }
    }
    return {
      open: (url) => openLink(desktop, url),
      copyLink: (clip) => void copyLink(clip),
      saveChannel: (clip) => void saveChannel(clip),
      enter: (videoId) => preview.enter(videoId),
      leave: () => preview.end(),
      toggleSound: () => previewSoundOn.update((isOn) => !isOn),
    }
  }, [desktop, session, owner, department, office, preview, notice, mark])
  return { actions, copied, saved }
}
