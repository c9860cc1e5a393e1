/*
 * Takes the user's message and sends it to the desk's conversation. The text and the field's ref
 * belong to the panel around it; the composer types into that text and reports it as taken once
 * sending has worked. A running turn doesn't lock it: the same button then adds to the work, and a
 * second one stops it.
 */
import { type RefObject, useEffect } from 'react'
import { Button } from '../../../kit/button.tsx'
import type { UnfinishedText } from '../../../kit/saving/unfinished-texts.ts'
import { useOfficeRoom } from '../../../office/shell/office-room.ts'
import { shownTalk, useAssistantStore } from '../store/assistant-state.ts'
import { sendAssistantMessage, stopAssistantTurn } from '../store/conversation.ts'
import styles from './composer.module.css'

interface ComposerProps {
  readonly field: RefObject<HTMLTextAreaElement | null>
  readonly message: UnfinishedText
  readonly isConnected: boolean
  readonly isRunning: boolean
}

export function Composer({ field, message, isConnected, isRunning }: ComposerProps) {
  const { context } = useOfficeRoom()
  const { text, type, taken } = message
  const isSending = useAssistantStore((state) => shownTalk(state).sending)
  // Says nothing of a running turn, since the user may add to one. A message that is still on its
  // way does block the next, and so does text of mere spaces.
  const canSend = isConnected && !isSending && text.trim() !== ''
  useEffect(() => {
    // What was typed earlier goes on at its end.
    field.current?.setSelectionRange(field.current.value.length, field.current.value.length)
  }, [field])
  const send = async () => {
    // Taken only after sending has succeeded, so a message that didn't go stays in the field. It
    // names the text that was sent, not what the field may hold after the wait.
    if (canSend && (await sendAssistantMessage(context, text))) taken(text)
  }
  const stop = () => {
    // The button goes with the turn.
    field.current?.focus()
    void stopAssistantTurn(context)
  }
  return (
    <div className={styles.composer}>
      <textarea
        ref={field}
        rows={2}
        value={text}
        disabled={!isConnected}
        aria-label="Pobbin에게 할 말"
        placeholder={placeholder(isConnected, isRunning)}
        onChange={(event) => type(event.target.value)}
        onKeyDown={(event) => {
          // The Enter that ends a Korean syllable sends nothing.
          if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing) return
          // Comes before the look at repeat, so a held Enter doesn't fill the field with line
          // breaks either.
          event.preventDefault()
          // A key that is held down says nothing new.
          if (!event.repeat) void send()
        }}
      />
      {isRunning && (
        <Button look="bannerQuiet" onClick={stop}>
          멈추기
        </Button>
      )}
      <Button look="banner" disabled={!canSend} onClick={() => void send()}>
        {isRunning ? '말 얹기' : '보내기'}
      </Button>
    </div>
  )
}

function placeholder(isConnected: boolean, isRunning: boolean): string {
  if (!isConnected) return 'Claude를 먼저 연결해 주세요'
  return isRunning
    ? '일하는 중에도 말을 얹을 수 있어요 — Enter 로 보내기'
    : 'Pobbin에게 말로 시키세요 — Enter 로 보내기, Shift+Enter 로 줄 바꿈'
}
