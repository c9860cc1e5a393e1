/*
 * Shows the editor's frames as tiles: a press makes one the background, a second button lays it
 * over the picture, and frames that were added can be removed. The component holds no state of its
 * own; it subscribes to parts of the editor's view, and its buttons call frame actions, whose
 * results come back through that view. While the frame list is null, the extraction counts as
 * running and eight empty tiles are shown. When the view names a new frame, its tile is scrolled
 * into sight.
 */
import { useEffect, useRef } from 'react'
import { Button } from '../../kit/button.tsx'
import { classNames } from '../../kit/class-names.ts'
import { useStore } from '../../kit/use-store.ts'
import type { ThumbEditor } from '../editor/editor.ts'
import { addFrame, backgroundFrame, layFrameOver, pickFrame, removeFrame } from '../editor/frame-actions.ts'
import type { ThumbFrame } from '../saving/thumb-assets.ts'
import styles from './frame-strip.module.css'

const emptyTiles = [1, 2, 3, 4, 5, 6, 7, 8]
const addedLabels = { paste: '캡처', file: '사진' } as const

function frameLabel({ added, timeSec }: ThumbFrame): string {
  // An added picture is called by where it came from, and its time is ignored.
  if (added) return addedLabels[added]
  const seconds = Math.max(0, Math.round(timeSec))
  // 75.4 seconds become "1:15" and a negative time "0:00". Minutes are not carried into hours, so
  // 3,725 seconds read "62:05".
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`
}

/** Scenes of the finished video, and pictures that the user has put beside them. */
export function FrameStrip({ editor, mod }: { readonly editor: ThumbEditor; readonly mod: string }) {
  const frames = useStore(editor.view, (view) => view.frames)
  const warning = useStore(editor.view, (view) => view.framesWarning)
  const message = useStore(editor.view, (view) => view.loadMessage)
  // The result isn't needed, but the subscription is: backgroundFrame below reads the editor
  // directly, and without this line a changed edit alone would not mark another tile.
  useStore(editor.view, (view) => view.edit)
  // Undefined when there is no background frame; then no tile is marked as pressed.
  const shown = backgroundFrame(editor)?.index
  const strip = useRef<HTMLUListElement>(null)
  const newFrame = useStore(editor.view, (view) => view.newFrame)
  useEffect(() => {
    // Found by path, since tiles and frames stand in the same order. The list is read from the
    // store instead of being a dependency, so a change to the list alone doesn't scroll.
    const place = newFrame ? (editor.view.get().frames ?? []).findIndex(({ path }) => path === newFrame.path) : -1
    // For a place of -1 there is no child, and the optional call does nothing. Nearest scrolls
    // just as far as needed, and not at all for a tile already in sight.
    strip.current?.children[place]?.scrollIntoView({ block: 'nearest', inline: 'nearest', behavior: 'smooth' })
  }, [editor, newFrame])
  return (
    <section className={styles.panel}>
      <header className={styles.head}>
        <h3>썸네일 이미지</h3>
        <Button
          look="tiny"
          title={`캡처(Win+Shift+S)한 그림을 장면으로 넣어요 — ${mod}+V 로도 돼요`}
          onClick={() => void addFrame(editor, 'paste')}
        >
          📋 붙여넣기
        </Button>
        <Button look="tiny" title="PC 에 있는 그림을 장면으로 넣어요" onClick={() => void addFrame(editor, 'file')}>
          ＋ 이미지 추가
        </Button>
      </header>
      {frames === null && <p className={styles.note}>완성본에서 장면을 뽑는 중…</p>}
      <ul ref={strip} className={styles.strip}>
        {frames === null
          ? emptyTiles.map((tile) => <li key={tile} className={styles.empty} />)
          : frames.map((frame, index) => {
              // Worked out once for the tile's caption, its tooltip and the labels of its buttons.
              const label = frameLabel(frame)
              return (
                <li key={frame.path} className={classNames(styles.tile, index === shown && styles.shown)}>
                  <button
                    type="button"
                    className={styles.picture}
                    title={`${label} 장면 — 바탕 그림을 이 장면으로`}
                    aria-pressed={index === shown}
                    onClick={() => pickFrame(editor, index)}
                  >
                    <img src={frame.dataUrl} alt="" draggable={false} loading="lazy" />
                    <span className={classNames(styles.label, frame.added && styles.added)}>{label}</span>
                  </button>
                  <button
                    type="button"
                    className={styles.over}
                    title="이 장면을 사진으로 얹기 — 주인공 누끼를 따거나 잘라 쓸 수 있어요"
                    aria-label={`${label} 사진으로 얹기`}
                    onClick={() => layFrameOver(editor, frame)}
                  >
                    ＋
                  </button>
                  {frame.added && (
                    <button
                      type="button"
                      className={styles.remove}
                      title="이 그림을 장면 목록에서 빼요 — 이미 얹은 사진은 그대로 남아요"
                      aria-label={`${label} 빼기`}
                      onClick={() => removeFrame(editor, index)}
                    >
                      ✕
                    </button>
                  )}
                </li>
              )
            })}
      </ul>
      {warning && <p className={styles.warning}>{warning}</p>}
      {message && (
        <p className={styles.warning} role="status">
          {message}
        </p>
      )}
    </section>
  )
}
