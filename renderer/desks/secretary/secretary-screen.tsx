import { useEffect, useState } from 'react'
import { useDesktop } from '../../kit/service/desktop-context.ts'
import { companyDisplayName } from '../../kit/texts/company-name.ts'
import { DeskHeader } from '../../office/desk/desk-header.tsx'
import type { DeskViewModel } from '../../office/desk/desk-view-model.ts'
import { ownerName } from '../../office/desk/owner-title.ts'
import { useOfficeRoom } from '../../office/shell/office-room.ts'
import { type HotClipNews, noHotClips } from './opening-lines.ts'
import { SecretaryChatPanel } from './secretary-chat-panel.tsx'
import styles from './secretary-screen.module.css'
import { secretarySession, secretarySessionKey } from './secretary-session.ts'

/** Where the user arrives: the secretary greets them, says who does what, and listens. */
export default function SecretaryScreen({ desk }: { readonly desk: DeskViewModel }) {
  const { session, openKeysDesk } = useOfficeRoom()
  const bridge = useDesktop()
  const clips = useHotClips(session.email)
  const key = secretarySessionKey(session)
  const talk = {
    session: secretarySession(key),
    bridge,
    company: companyDisplayName(session.profile.company_name),
    rep: ownerName(session),
  }
  return (
    <div className={styles.screen}>
      <DeskHeader
        persona={desk.persona}
        session={session}
        quote="{rep}, 어서 오세요! 저는 대표님의 비서 Orrin예요 😊"
        marginBottom={16}
      />
      <SecretaryChatPanel key={key} talk={talk} clips={clips} onOpenSettings={openKeysDesk} />
    </div>
  )
}

/** Null until it is known. What can't be found out is not nothing: she then says no word of it. */
function useHotClips(email: string): HotClipNews | null {
  const bridge = useDesktop()
  const [found, setFound] = useState<{ readonly email: string; readonly clips: HotClipNews } | null>(null)
  useEffect(() => {
    if (!email) return undefined
    let isWanted = true
    const show = (clips: HotClipNews) => isWanted && setFound({ email, clips })
    bridge.monitorGetMatches(email).then(
      ({ matches, newCount }) =>
        show({ newClips: newCount, total: matches.length, topClip: matches[0]?.title || null }),
      () => show('unread'),
    )
    return () => {
      isWanted = false
    }
  }, [bridge, email])
  if (!email) return noHotClips
  return found?.email === email ? found.clips : null
}
