import { useEffect, useMemo, useRef, useState } from 'react'
import { patchStore } from '../../../common/store.ts'
import { pageTimers } from '../../kit/page-timers.ts'
import { renderBoldMarkup } from '../../kit/texts/bold-markup.tsx'
import { useStore } from '../../kit/use-store.ts'
import { memberImages } from '../../staff-pictures/persona-images.ts'
import { chatFont, largestChatFont, smallestChatFont } from './chat-font.ts'
import { CompanyIntroCard } from './company-intro-card.tsx'
import { type HotClipNews, hotClipBrief } from './opening-lines.ts'
import { OrgChartCard } from './org-chart-card.tsx'
import { SecretaryBubble, SecretaryTypingIndicator } from './secretary-bubble.tsx'
import { imageOnlyText, type SecretaryTalk } from './secretary-chat.ts'
import styles from './secretary-chat-panel.module.css'
import { SecretaryInput } from './secretary-input.tsx'
import type { ChatLine } from './secretary-session.ts'

const lineEveryMs = 850

interface SecretaryChatPanelProps {
  readonly talk: SecretaryTalk
  readonly clips: HotClipNews | null
  readonly onOpenSettings: () => void
}

export function SecretaryChatPanel({ talk, clips, onOpenSettings }: SecretaryChatPanelProps) {
  const { log, waiting } = useStore(talk.session)
  const [oldLines] = useState(log.length)
  const fontSize = useStore(chatFont)
  const opening = useOpeningLines(talk, clips)
  const end = useRef<HTMLDivElement>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: something new stands at the end
  useEffect(() => {
    end.current?.scrollIntoView({ block: 'nearest' })
  }, [log, opening.lines.length, waiting])
  return (
    <section className={styles.panel} aria-label="Orrin 비서와의 대화">
      <header className={styles.head}>
        <img src={memberImages('orrin').face} alt="" draggable={false} />
        <h2>Orrin 비서</h2>
        <span className={styles.duty}>지금 근무 중</span>
        <fieldset className={styles.sizes} title="대화 글자 크기" aria-label="대화 글자 크기">
          <button
            type="button"
            title="글자 작게"
            aria-label="글자 작게"
            disabled={fontSize <= smallestChatFont}
            onClick={() => chatFont.set(fontSize - 1)}
          >
            －
          </button>
          <button
            type="button"
            title="글자 크게"
            aria-label="글자 크게"
            disabled={fontSize >= largestChatFont}
            onClick={() => chatFont.set(fontSize + 1)}
          >
            ＋
          </button>
        </fieldset>
      </header>
      <div className={styles.messages} style={{ fontSize }} aria-live="polite">
        {opening.lines.map((line, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the lines stay in their order
          <SecretaryBubble key={`opening-${index}`} from="bot" isNew={opening.isPlaying}>
            {line}
          </SecretaryBubble>
        ))}
        {opening.hasMore && <SecretaryTypingIndicator />}
        {log.map((line, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a conversation only grows at its end
          <Line key={index} line={line} isNew={index >= oldLines} talk={talk} onOpenSettings={onOpenSettings} />
        ))}
        {waiting && <SecretaryTypingIndicator />}
        <div ref={end} />
      </div>
      <SecretaryInput talk={talk} />
    </section>
  )
}

/** Said one after the other when the user comes for the first time; later they stand there at once. */
function useOpeningLines({ session, rep }: SecretaryTalk, clips: HotClipNews | null) {
  const [isPlaying] = useState(() => !session.get().greeted)
  const [now] = useState(() => new Date(pageTimers.now()))
  const [said, setSaid] = useState(1)
  const lines = useMemo(() => hotClipBrief(rep ? `${rep} 대표님` : '대표님', clips, now), [rep, clips, now])
  const isKnown = clips !== null
  const count = lines.length
  useEffect(() => {
    if (!isPlaying || !isKnown) return undefined
    patchStore(session, { greeted: true })
    const steps = Array.from({ length: count - 1 }, (_, step) =>
      pageTimers.after((step + 1) * lineEveryMs, () => setSaid(step + 2)),
    )
    return () => {
      for (const step of steps) step.cancel()
    }
  }, [session, isPlaying, isKnown, count])
  const shown = isPlaying ? lines.slice(0, said) : lines
  return { lines: shown, isPlaying, hasMore: shown.length < lines.length }
}

interface LineProps {
  readonly line: ChatLine
  readonly isNew: boolean
  readonly talk: SecretaryTalk
  readonly onOpenSettings: () => void
}

function Line({ line: { role, text, image, card }, isNew, talk, onOpenSettings }: LineProps) {
  if (role === 'me') {
    return (
      <SecretaryBubble from="me" isNew={isNew}>
        {image && <img className={styles.picture} src={image} alt="보낸 이미지" />}
        {(!image || text !== imageOnlyText) && text}
      </SecretaryBubble>
    )
  }
  return (
    <>
      <SecretaryBubble from="bot" isNew={isNew}>
        {renderBoldMarkup(text)}
      </SecretaryBubble>
      {card === 'org-chart' && <OrgChartCard company={talk.company} rep={talk.rep} />}
      {card === 'company' && <CompanyIntroCard onOpenSettings={onOpenSettings} />}
    </>
  )
}
