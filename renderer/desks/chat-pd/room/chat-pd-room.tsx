import { useEffect } from 'react'
import { defaultTargetMinutes } from '../../../../common/longform/length-targets.ts'
import type { TasteMemory, TasteMemoryOp } from '../../../../common/longform/taste-memory.ts'
import { patchStore } from '../../../../common/store.ts'
import { Button } from '../../../kit/button.tsx'
import { showToast } from '../../../kit/notices/toast.tsx'
import { ignoreFailure, useDesktop } from '../../../kit/service/desktop-context.ts'
import { useStore } from '../../../kit/use-store.ts'
import { SummaryBar } from '../../../longform/style/style-bar.tsx'
import { DeskHeader } from '../../../office/desk/desk-header.tsx'
import type { DeskViewModel } from '../../../office/desk/desk-view-model.ts'
import { useOfficeRoom } from '../../../office/shell/office-room.ts'
import { ProjectScreenBoundary } from '../../../production/project-screen-boundary.tsx'
import { memberImages } from '../../../staff-pictures/persona-images.ts'
import { isChatPdBusy, updateChatPdSession, useChatPdSession } from '../chat-pd-session.ts'
import { note } from '../piece/chat-work.ts'
import { startWaitingLink } from '../piece/write-piece.ts'
import { openNotes, roomView } from '../room-view.ts'
import { sendChatLine } from '../talk/send-line.ts'
import { changeTasteNotes, loadTasteNotes, notWrittenDown, tasteNotes } from '../taste/taste-notes.ts'
import { TasteMemoryPanel } from '../taste/taste-panel.tsx'
import { ChatInput } from './chat-input.tsx'
import styles from './chat-pd-room.module.css'
import { ChatSetupBar } from './chat-setup-bar.tsx'
import { Conversation } from './conversation.tsx'
import { useChatSetup } from './use-chat-setup.ts'

/** Where a long video is made in a conversation: the link in words, the changes in words, and the draft at the end. */
export default function ChatPdRoom({ desk: { persona } }: { readonly desk: DeskViewModel }) {
  const { session, context } = useOfficeRoom()
  const desktop = useDesktop()
  const setup = useChatSetup()
  const isBusy = useChatPdSession(isChatPdBusy)
  const { hasKey, canSpeak, profile } = setup
  useEffect(() => {
    let isOpen = true
    void loadTasteNotes(desktop)
    desktop.chatpdSkill().catch(() => {
      if (isOpen) note('⚠ 준비에 문제가 있어요 — 방을 다시 열어 주세요.')
    })
    return () => {
      isOpen = false
      roomView.reset()
    }
  }, [desktop])
  return (
    <div className={styles.room}>
      <DeskHeader
        persona={persona}
        session={session}
        tag="외주 프리랜서"
        chip={`담당 · ${persona.name}`}
        zoomSrc={memberImages(persona.id).portrait}
        marginBottom={0}
        tail={
          <>
            <b>클로드 API</b>로 대본을 쓰는 외주 제작이라 편마다 제작비가 따로 들어요. <b>편당 가격은 오른쪽 패널</b>에.
          </>
        }
      />
      <ChatSetupBar setup={setup} locked={isBusy} onDone={() => void startWaitingLink(context, { hasKey, canSpeak })} />
      <TasteNotesBar />
      {/* What a tool can't draw of an old project takes neither the office along nor the piece in the making. */}
      <ProjectScreenBoundary onReset={() => updateChatPdSession({ msgs: [] })}>
        <Conversation editor={profile.editor === 'premiere' ? 'premiere' : 'capcut'} />
      </ProjectScreenBoundary>
      <ChatInput isBusy={isBusy} onSend={(line) => void sendChatLine(context, line, { hasKey, canSpeak })} />
    </div>
  )
}

/** The user's standing wishes in one line, with all of them behind it. */
function TasteNotesBar() {
  const desktop = useDesktop()
  const notes = useStore(tasteNotes)
  const isOpen = useStore(roomView, ({ areNotesOpen }) => areNotesOpen)
  if (!notes) return null
  const change = async (op: TasteMemoryOp) => {
    const isWritten = await changeTasteNotes(desktop, op)
    if (!isWritten) showToast(notWrittenDown)
    return isWritten
  }
  return (
    <>
      <SummaryBar
        title="📒 취향 노트"
        summary={notesSummary(notes)}
        isIncomplete={false}
        action={
          <Button look="tiny" onClick={openNotes}>
            열기
          </Button>
        }
      />
      {isOpen && (
        <TasteMemoryPanel
          memory={notes}
          onOp={change}
          onOpenFolder={() => ignoreFailure(desktop.chatpdMemoryOpen())}
          onClose={() => patchStore(roomView, { areNotesOpen: false })}
        />
      )}
    </>
  )
}

function notesSummary({ rules, skills, targetMinutes }: TasteMemory): string {
  if (rules.length === 0 && skills.length === 0 && targetMinutes === null) {
    return '아직 비어 있어요 — 「앞으로는 …」라고 말하면 여기에 쌓여요'
  }
  const active = skills.filter((skill) => skill.active).length
  return [
    `상시 지시 ${rules.length}개`,
    `스킬 ${skills.length}개${active > 0 ? `(켜짐 ${active})` : ''}`,
    `길이 ${targetMinutes ?? defaultTargetMinutes}분`,
  ].join(' · ')
}
