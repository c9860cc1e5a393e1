/*
 * Shows the conversation that is open at the desk, with the ways to write into it or to get to
 * another one. The turns and asks come from the assistant store. Asks are split by thread: those
 * of the open conversation stand as cards at its end, the others shrink to one line above the
 * composer. The unfinished message and the field's ref are held here and handed to the composer,
 * because the examples in the welcome write into the same text and focus the same field.
 */
import { useLayoutEffect, useRef } from 'react'
import type { AssistantEdition } from '../../../../common/assistant/editions.ts'
import { Button } from '../../../kit/button.tsx'
import { useUnfinishedText } from '../../../kit/saving/unfinished-texts.ts'
import { useStore } from '../../../kit/use-store.ts'
import { useOfficeRoom } from '../../../office/shell/office-room.ts'
import { productionStore } from '../app-tools/production.ts'
import { defaultExamplePrompts, editionCatalog } from '../edition-catalogue.ts'
import type { AssistantTurn } from '../store/assistant-records.ts'
import { shownTalk, useAssistantStore } from '../store/assistant-state.ts'
import { goToConversation, openAssistantThread, runningTurnId } from '../store/conversation.ts'
import { Approvals } from './approval-card.tsx'
import styles from './chat-panel.module.css'
import { Composer } from './composer.tsx'
import { ConversationHead, EditionLine } from './conversation-head.tsx'
import { AssistantTurnView } from './turn-view.tsx'

/**
 * One shared array, so that the selector below gives back the same reference at each run. A fresh
 * [] there would be a new value every time.
 */
const noTurns: readonly AssistantTurn[] = []
/** So near to its end the conversation follows what is written there. */
const stickPx = 120

/** The open conversation of the desk, and where the user writes. */
export function AssistantChatPanel({ member }: { readonly member: string }) {
  const activeId = useAssistantStore((state) => shownTalk(state).activeId)
  // Undefined while no conversation is open or the list doesn't hold it. Then there is no head and
  // no production note, and the welcome goes by the desk's edition instead of the thread's.
  const thread = useAssistantStore((state) => state.threads.find(({ id }) => id === activeId))
  const desk = useAssistantStore((state) => state.desk)
  const isConnected = useAssistantStore(({ conn }) => conn.phase === 'connected')
  /** Undefined until they are known: a conversation that can't be read isn't an empty one. */
  const known = useAssistantStore((state) => (activeId === null ? noTurns : state.turns[activeId]))
  const turns = known ?? noTurns
  const asks = useAssistantStore((state) => state.asks)
  const isRunning = useAssistantStore((state) => runningTurnId(state, activeId) !== null)
  const production = useStore(productionStore)
  const message = useUnfinishedText(member, 'message')
  const field = useRef<HTMLTextAreaElement>(null)

  const ownAsks = asks.filter(({ params }) => params.threadId === activeId)
  // A production belongs to this conversation only if it works in the same folder. The note goes
  // to all turns, and the item view shows it just under a video call that is still in progress.
  const note = thread && production?.folder === thread.cwd ? production.note : null
  const area = useStickToEnd({ activeId, turns, askCount: ownAsks.length, hasNote: note !== null })
  const writeExample = (prompt: string) => {
    message.type(withExample(prompt, message.text))
    field.current?.focus()
  }
  return (
    <section className={styles.panel} aria-label="Pobbin와의 대화">
      {thread && <ConversationHead thread={thread} />}
      <div ref={area.ref} className={styles.area} onScroll={area.onScroll}>
        {!isConnected && <p className={styles.offline}>Claude를 연결하면 여기서 Pobbin와 대화할 수 있어요.</p>}
        {isConnected && activeId === null && <BackToConversation />}
        {isConnected && known?.length === 0 && (
          <Welcome edition={thread ? thread.preset : desk} onChoose={writeExample} />
        )}
        {turns.map((turn) => (
          <AssistantTurnView key={turn.id} turn={turn} note={note} />
        ))}
        <Approvals asks={ownAsks} onClicked={() => field.current?.focus()} />
      </div>
      <Notes />
      <Composer field={field} message={message} isConnected={isConnected} isRunning={isRunning} />
    </section>
  )
}

/** What the user has typed themself goes on behind the example. */
function withExample(prompt: string, typed: string): string {
  // An example that was chosen but not changed is replaced by the next one, whichever edition it
  // came from; one changed letter makes it the user's own text, which is kept. So "Topic: " over a
  // typed "cats" gives "Topic: cats", and a prompt without a space at its end gets "cats" on a new
  // line.
  const examples = [...Object.values(editionCatalog).flatMap((edition) => edition.examples), ...defaultExamplePrompts]
  if (typed.trim() === '' || examples.includes(typed)) return prompt
  return prompt.endsWith(' ') ? `${prompt}${typed}` : `${prompt}\n${typed}`
}

interface ShownConversation {
  readonly activeId: string | null
  readonly turns: readonly AssistantTurn[]
  readonly askCount: number
  readonly hasNote: boolean
}

/** Keeps the end in view while something is added there, unless the user has scrolled away from it. */
function useStickToEnd({ activeId, turns, askCount, hasNote }: ShownConversation) {
  const ref = useRef<HTMLDivElement>(null)
  // A ref and not state: scrolling only notes where the user stands, and the next addition reads
  // it. Nothing has to be drawn again for that.
  const sticks = useRef(true)
  const last = turns.at(-1)
  const lastItem = last?.items.at(-1)
  // A streamed answer grows inside its last item while the number of items stays the same, so its
  // length is what tells the effect below to follow. Other kinds of items count as 0.
  const textLength = lastItem?.type === 'agentMessage' ? lastItem.text.length : 0
  // biome-ignore lint/correctness/useExhaustiveDependencies: another conversation begins at its end
  useLayoutEffect(() => {
    // Has to stand before the effect that scrolls, as React runs them in this order. Otherwise a
    // user who had scrolled up in one conversation would find the next one not at its end.
    sticks.current = true
  }, [activeId])
  // biome-ignore lint/correctness/useExhaustiveDependencies: something new stands at the end
  useLayoutEffect(() => {
    // Moves before the paint, so new text doesn't first appear below the edge. The turn's status
    // is among the dependencies because the lines for a stopped, failed or finished turn add
    // height without a new item.
    if (ref.current && sticks.current) ref.current.scrollTop = ref.current.scrollHeight
  }, [activeId, turns.length, last?.items.length, last?.status, textLength, askCount, hasNote])
  const onScroll = () => {
    const box = ref.current
    // What is left below the visible part decides. With a content of 2000, a box of 600 and
    // scrollTop 1300, 100 are left and the view goes on following; at 1200 it is 200, and it stays
    // where the user has put it until they come back near the end.
    if (box) sticks.current = box.scrollHeight - box.scrollTop - box.clientHeight < stickPx
  }
  return { ref, onScroll }
}

interface WelcomeProps {
  readonly edition: AssistantEdition | null
  readonly onChoose: (prompt: string) => void
}

function Welcome({ edition, onChoose }: WelcomeProps) {
  // Null for a conversation without an edition. That gives the general text and the default
  // examples.
  const entry = edition && editionCatalog[edition]
  return (
    <div className={styles.welcome}>
      {edition && entry ? (
        <>
          <p className={styles.title}>
            <EditionLine edition={edition} />
          </p>
          <p>{entry.line} 대표님은 영상 고르기·뼈대 확인·뽑기 전 제작 설정, 세 번만 답해 주시면 돼요.</p>
        </>
      ) : (
        <>
          <p className={styles.title}>
            <b>Pobbin에게 말로 시키세요</b>
          </p>
          <p>기획·대본·제목을 함께 만들고, 대본이 다 되면 제작 설정을 여쭌 뒤 목소리·조립·캡컷까지 한 번에 만들어요.</p>
        </>
      )}
      <ul className={styles.examples}>
        {(entry?.examples ?? defaultExamplePrompts).map((prompt) => (
          <li key={prompt}>
            <button type="button" onClick={() => onChoose(prompt)}>
              {prompt.endsWith(': ') ? `${prompt}…` : prompt}
            </button>
          </li>
        ))}
      </ul>
    </div>
  )
}

/** One press on "새 대화" takes a whole conversation off the desk. */
function BackToConversation() {
  const { context } = useOfficeRoom()
  // Looked up in the present list, so the way back vanishes with its conversation instead of
  // leading to one that is no longer listed.
  const left = useAssistantStore((state) => state.threads.find(({ id }) => id === shownTalk(state).leftId))
  if (!left) return null
  return (
    <div className={styles.wayBack}>
      <Button look="quiet" onClick={() => void openAssistantThread(context, left.id)}>
        이전 대화로 돌아가기
      </Button>
    </div>
  )
}

/** What waits in other conversations, and what the last action had to say. */
function Notes() {
  const { context } = useOfficeRoom()
  const note = useAssistantStore((state) => shownTalk(state).note)
  const activeId = useAssistantStore((state) => shownTalk(state).activeId)
  const asks = useAssistantStore((state) => state.asks)
  // With no conversation open, the asks of every thread land here. The count names them all, but a
  // press opens the conversation of the first one.
  const elsewhere = asks.filter(({ params }) => params.threadId !== activeId)
  const [first] = elsewhere
  return (
    <>
      {first && (
        <button
          type="button"
          className={styles.elsewhere}
          onClick={() => void goToConversation(context, first.params.threadId)}
        >
          다른 대화에서 승인을 기다리는 게 {elsewhere.length}개 있어요 — 왼쪽 목록(다른 버전일 수도 있어요)에서 열어
          주세요.
        </button>
      )}
      {note && (
        <p className={styles.note} role="status">
          {note}
        </p>
      )}
    </>
  )
}
