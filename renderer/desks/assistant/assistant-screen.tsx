/*
 * Puts the assistant's desk together from header, connection bar, preset rail and chat. The desk's
 * member decides the edition, and that edition is switched in the assistant's shared store before
 * the browser paints, so the chat reads its conversation from there instead of getting it as a
 * prop. The rail needs both a live connection and a session, while the chat stands there in either
 * case and deals with being offline itself.
 */
import { useEffect, useLayoutEffect } from 'react'
import { useStore } from '../../kit/use-store.ts'
import { DeskHeader } from '../../office/desk/desk-header.tsx'
import type { DeskViewModel } from '../../office/desk/desk-view-model.ts'
import { useOfficeRoom } from '../../office/shell/office-room.ts'
import styles from './assistant-screen.module.css'
import { AssistantChatPanel } from './chat/chat-panel.tsx'
import { AssistantConnectionBar } from './connection/connection-bar.tsx'
import { editionOfDesk } from './desk-editions.ts'
import { editionCatalog } from './edition-catalogue.ts'
import { PresetRail } from './presets/preset-rail.tsx'
import { presetsStore } from './presets/preset-store.ts'
import { pickPreset } from './presets/production-preset.ts'
import { initAssistant } from './store/assistant-start.ts'
import { patchTalk, talkPlace, useAssistantStore } from './store/assistant-state.ts'
import { switchAssistantDesk } from './store/conversation.ts'

/** Where an agent takes tasks in a conversation, at a desk for each country's edition. */
export default function AssistantScreen({ desk }: { readonly desk: DeskViewModel }) {
  const { session, context } = useOfficeRoom()
  const edition = editionOfDesk(desk.member)
  const preset = useStore(presetsStore, ({ presets, activePresetId }) => pickPreset(presets, activePresetId))
  const isConnected = useAssistantStore(({ conn }) => conn.phase === 'connected')
  // The picked preset's name wins over the edition's. With neither, title stays undefined and the
  // spread below leaves the prop out altogether.
  const title = preset?.name ?? (edition && editionCatalog[edition].name)
  // Before the first picture, which would show the other desk's conversation.
  useLayoutEffect(() => switchAssistantDesk(edition), [edition])
  // Runs after the layout effect above, so the desk is already switched when the start begins. The
  // void keeps React from taking the returned value for a cleanup.
  useEffect(() => void initAssistant(context), [context])
  return (
    <div className={styles.screen}>
      <DeskHeader persona={desk.persona} session={session} marginBottom={2} {...(title && { title })} />
      <AssistantConnectionBar />
      <div className={styles.row}>
        {isConnected && session.status !== 'none' && (
          <PresetRail
            context={context}
            edition={edition ?? 'korea'}
            onNote={(note) => patchTalk(talkPlace(edition), { note })}
          />
        )}
        <AssistantChatPanel member={desk.member} />
      </div>
    </div>
  )
}
