/*
 * Draws a short as a horizontal track on which cuts and free narrations are placed by their share
 * of the timeline's length. A click on the ground adds a narration at that time, a click on a
 * block selects it, and a dragged narration is put where it lies over no cut if possible.
 * Selection and edits go through the editor's store; the track itself holds just the length that
 * is frozen during a drag. Each narration block keeps its own press state and tells the track when
 * a hold begins and ends.
 */
import { type PointerEvent, useEffect, useRef, useState } from 'react'
import { classNames } from '../../../kit/class-names.ts'
import { Button } from '../../../kit/classic/button.tsx'
import { LegendSwatch } from '../../../kit/classic/surface.tsx'
import { lightTheme } from '../../../kit/classic/theme.ts'
import { useStore } from '../../../kit/use-store.ts'
import type { FreeNarration } from '../engine/wizard-record.ts'
import { formatMinSec } from '../steps/min-sec.ts'
import { addNarration, type CutEditor, changeNarration, currentShort, type EditedShort, select } from './cut-editor.ts'
import { narrationSeconds, placeFreeNarration, timelineSeconds } from './short-timeline.ts'
import styles from './timeline-card.module.css'

/**
 * Shares of the whole length, so the ticks stay in place while their labels change with it: at 20
 * seconds they stand for 0, 5, 10, 15 and 20.
 */
const tickShares = [0, 0.25, 0.5, 0.75, 1]

/** The short from left to right: its cuts, and the narrations that belong to none. */
export function TimelineCard({ editor }: { readonly editor: CutEditor }) {
  const short = useStore(editor.store, currentShort)
  return (
    <section className={styles.card}>
      <header className={styles.head}>
        <h2>타임라인 — 컷 클릭 / 빈 곳 클릭</h2>
        <Button kind="secondary" size="sm" onClick={() => addNarration(editor)}>
          + 내레이션 추가
        </Button>
      </header>
      <p className={styles.legend}>
        <LegendSwatch color={lightTheme.ok} label="컷 + 내레이션" />
        <LegendSwatch color={lightTheme.borderStrong} label="컷 (원본만)" />
        <LegendSwatch color={lightTheme.accent} label="자유 내레이션" />
      </p>
      {short && <Track editor={editor} short={short} />}
      <p className={styles.hint}>
        💡 빈 곳 클릭 → 그 시점에 자유 내레이션 추가 · ★ 표시 드래그 → 시각 이동 · 클릭 → 편집/삭제
      </p>
    </section>
  )
}

interface TrackProps {
  readonly editor: CutEditor
  readonly short: EditedShort
}

function Track({ editor, short }: TrackProps) {
  const selection = useStore(editor.store, (record) => record.selection)
  const track = useRef<HTMLDivElement>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: whatever is selected comes into sight
  useEffect(() => scrollToSelected(track.current), [selection])
  // While something is moved the scale stays, also when that was the last thing on the timeline.
  const [heldLength, setHeldLength] = useState<number | null>(null)
  // Null means nothing is held and the length follows the content. Without the hold, dragging the
  // last block would change the scale under the pointer.
  const length = heldLength ?? timelineSeconds(short)
  const share = (seconds: number) => `${(seconds / length) * 100}%`
  return (
    <div className={styles.scroller}>
      <div ref={track} className={styles.track} style={{ minWidth: short.subtitles.length * 76 }}>
        <button
          type="button"
          className={styles.ground}
          tabIndex={-1}
          aria-label="빈 곳 클릭 → 그 시점에 자유 내레이션 추가"
          onClick={(event) => {
            // The click's share of the ground's width, held between 0 and 1, times the length: 200
            // of 800 pixels on a 20 second timeline adds a narration at 5 seconds. A ground
            // without width is skipped, as it would divide by zero.
            const { left, width } = event.currentTarget.getBoundingClientRect()
            if (width > 0) addNarration(editor, Math.min(1, Math.max(0, (event.clientX - left) / width)) * length)
          }}
        />
        {tickShares.map((tick) => (
          <span key={tick} className={styles.tick} style={{ left: `${tick * 100}%` }}>
            <small>{formatMinSec(length * tick)}</small>
          </span>
        ))}
        {short.subtitles.map(({ cut_id, user_text, proxy_start_sec: start, proxy_end_sec: end }, index) => (
          <button
            key={cut_id}
            type="button"
            className={classNames(styles.cut, user_text.trim() !== '' && styles.narrated)}
            style={{ left: share(start), width: share(end - start) }}
            aria-pressed={selection?.id === cut_id}
            onClick={() => select(editor, { kind: 'cut', id: cut_id })}
          >
            <b>{`#${index + 1} · ${(end - start).toFixed(1)}s`}</b>
            <span>{user_text || '원본만'}</span>
          </button>
        ))}
        {heldLength !== null &&
          short.subtitles.map(({ cut_id, proxy_start_sec: start, proxy_end_sec: end }) => (
            <span
              key={cut_id}
              className={styles.forbidden}
              style={{ left: share(start), width: share(end - start) }}
              aria-hidden="true"
            />
          ))}
        {short.freeNarrations.map((narration) => (
          <NarrationBlock
            key={narration.id}
            editor={editor}
            short={short}
            narration={narration}
            length={length}
            isSelected={selection?.id === narration.id}
            trackWidth={() => track.current?.getBoundingClientRect().width ?? 0}
            onHold={setHeldLength}
          />
        ))}
      </div>
    </div>
  )
}

/** Sideways only: the page stays where it is read. */
function scrollToSelected(track: HTMLElement | null): void {
  const scroller = track?.parentElement
  // The selected block is found by its pressed state, which cuts and narrations both set. Dropping
  // that attribute from either would stop the scrolling for it.
  const selected = track?.querySelector<HTMLElement>('[aria-pressed="true"]')
  if (!scroller || !selected) return
  const { offsetLeft: left, offsetWidth: width } = selected
  const { scrollLeft: from, clientWidth } = scroller
  // Scrolls only if part of the block is out of sight, and then centres it: a block 100 wide at
  // 1000 in a view of 400 gives 1000 - 150 = 850.
  if (left < from || left + width > from + clientWidth) scroller.scrollLeft = left - (clientWidth - width) / 2
}

interface NarrationBlockProps extends TrackProps {
  readonly narration: FreeNarration
  /** Of the timeline, in seconds. */
  readonly length: number
  readonly isSelected: boolean
  /**
   * A function, as the width is measured at the time of each move and may change between renders.
   */
  readonly trackWidth: () => number
  readonly onHold: (length: number | null) => void
}

/**
 * A press that strays no further than this still counts as a click.
 */
const dragFromPixels = 3

function NarrationBlock(props: NarrationBlockProps) {
  const { editor, short, narration, length, isSelected, trackWidth, onHold } = props
  const { id, user_text, proxy_time_sec: start } = narration
  // Where the pointer and the narration were at the press. Each move is reckoned from here, not
  // from the last place, so a jump over a cut doesn't add up.
  const press = useRef<{ readonly x: number; readonly start: number } | null>(null)
  // Outlives the press, because the click arrives after the pointer is released and has to know
  // whether a drag came before it.
  const hasMoved = useRef(false)
  const seconds = narrationSeconds(narration)
  const text = user_text || '내레이션 입력'

  const move = ({ clientX }: PointerEvent) => {
    const width = trackWidth()
    if (!press.current || width <= 0) return
    const pixels = clientX - press.current.x
    if (Math.abs(pixels) > dragFromPixels) hasMoved.current = true
    // Once past the threshold the drag goes on, even when the pointer returns close to where it
    // began.
    if (!hasMoved.current) return
    const cuts = short.subtitles.map((cut) => [cut.proxy_start_sec, cut.proxy_end_sec] as const)
    // On a track of 600 pixels and 30 seconds, 40 pixels are 2 seconds: a start of 5 becomes a
    // wanted 7. If the narration takes 3 seconds and a cut lies from 8 to 12, it is put back at 5,
    // since the end of the cut is further from 7.
    const wanted = press.current.start + (pixels / width) * length
    changeNarration(editor, id, { proxy_time_sec: placeFreeNarration(wanted, seconds, cuts, length) })
  }
  // Also runs when the pointer is cancelled, so the scale is let go then too.
  const release = () => {
    press.current = null
    onHold(null)
  }
  return (
    <button
      type="button"
      className={styles.free}
      style={{ left: `${(start / length) * 100}%`, width: `${(seconds / length) * 100}%` }}
      title={`${formatMinSec(start)} · ${text}`}
      aria-pressed={isSelected}
      onPointerDown={(event) => {
        // Main button only; others start neither a drag nor a hold.
        if (event.button !== 0) return
        // With the pointer captured, moves and the release still reach this block when the pointer
        // leaves it.
        event.currentTarget.setPointerCapture(event.pointerId)
        press.current = { x: event.clientX, start }
        hasMoved.current = false
        // Freezes the scale at the length now in use, which the moves also reckon with.
        onHold(length)
      }}
      onPointerMove={move}
      onPointerUp={release}
      onPointerCancel={release}
      onClick={() => {
        // The click that ends a drag means nothing.
        if (!hasMoved.current) select(editor, { kind: 'free', id })
        // Reset for a click without a press before it, as from the keyboard, which would otherwise
        // be taken for the end of a drag.
        hasMoved.current = false
      }}
    >
      {`★ ${text}`}
    </button>
  )
}
