/*
 * Lists the pictures and rings that lie over the canvas, with the tools to change, crop, soften or
 * remove them. What is shown comes from the editor's view, and the buttons hand their changes to
 * editor actions instead of keeping a state here. An open crop or feather mode is passed to the
 * card whose sticker it belongs to, while the other cards get null. Rings have tools for color and
 * stroke, and pictures have those for cut-out, shape, crop and soft edges. Starting a mode or
 * removing a sticker also tells the parent through a callback.
 */
import { Button } from '../../kit/button.tsx'
import { classNames } from '../../kit/class-names.ts'
import { useStore } from '../../kit/use-store.ts'
import { featherSummary } from '../canvas/feather.ts'
import { baseStickerId, type EditorSticker, withSticker } from '../document/thumb-edit.ts'
import { changeEdit, effectiveOrder, type PictureMode, select, type ThumbEditor } from '../editor/editor.ts'
import { addRing, styleRing, toggleCutout } from '../editor/frame-actions.ts'
import { removeSticker } from '../editor/layer-actions.ts'
import { clearFeather, endMode, releaseCrop, startCrop, startFeather } from '../editor/picture-modes.ts'
import { type RingStroke, ringColors, ringStrokes } from '../scene/rings.ts'
import { stickerElementId } from '../scene/scene.ts'
import styles from './sticker-cards.module.css'

/** It answers buttons of other panels too. */
const bringIntoSight = (line: HTMLElement | null) => line?.scrollIntoView({ block: 'nearest' })

interface StickerCardsProps {
  readonly editor: ThumbEditor
  /**
   * Called after the sticker has been taken out of the edit, not before.
   */
  readonly onRemoved: () => void
  /** What begins on a card goes on on the canvas. */
  readonly onMode: () => void
}

/** Pictures and rings over the canvas, the front-most first. */
export function StickerCards({ editor, onRemoved, onMode }: StickerCardsProps) {
  const edit = useStore(editor.view, (view) => view.edit)
  const mode = useStore(editor.view, (view) => view.mode)
  const error = useStore(editor.view, (view) => view.stickerError)
  // The layer order is worked out again at each render and serves here to sort the cards; the
  // saved list of stickers keeps its own order.
  const order = effectiveOrder(editor)
  // A higher index lies further to the front. The sticker is looked up by its element id, since
  // the order names elements of the scene; one that is not in it gets -1 and so ends up at the
  // bottom of the list.
  const placeOf = ({ id }: EditorSticker) => order.indexOf(stickerElementId(id))
  // toSorted returns a copy, which matters because the array belongs to the shared edit. With
  // places 0, 1 and 2 the cards come out as 2, 1, 0.
  const stickers = edit.stickers.toSorted((one, other) => placeOf(other) - placeOf(one))
  return (
    <section className={styles.panel}>
      <header className={styles.head}>
        <h3>{`그림${stickers.length > 0 ? ` ${stickers.length}장` : ''}`}</h3>
        {stickers.length > 1 && <span>위에 있을수록 앞</span>}
        <Button
          look="tiny"
          title="빨간 동그라미(강조 링)를 얹어요 — 화면 한가운데에 놓이고, 끌어서 옮기고 모서리 손잡이나 크기 바로 키워요"
          onClick={() => addRing(editor)}
        >
          ＋ 동그라미
        </Button>
      </header>
      {stickers.map((sticker) => (
        <StickerCard
          key={sticker.id}
          editor={editor}
          sticker={sticker}
          mode={mode?.id === sticker.id ? mode : null}
          onMode={onMode}
          onRemove={() => {
            // The removal has to come before the callback, so that the parent acts on an edit that
            // no longer holds this sticker.
            removeSticker(editor, sticker.id)
            onRemoved()
          }}
        />
      ))}
      {error && (
        <p key={error} ref={bringIntoSight} className={styles.error} role="alert">
          {error}
        </p>
      )}
    </section>
  )
}

interface CardProps extends Pick<StickerCardsProps, 'onMode'> {
  readonly editor: ThumbEditor
  readonly sticker: EditorSticker
  /** The one that is open on this picture. */
  readonly mode: PictureMode | null
}

/**
 * The presence of a ring decides between the two sets of tools, and also hides the shade button
 * and the feather line. Releasing a crop is offered while one is applied, but not while the crop
 * mode is open on this picture, where the frame is still being chosen.
 */
function StickerCard({ editor, sticker, mode, onMode, onRemove }: CardProps & { readonly onRemove: () => void }) {
  const { id, ring, crop, size } = sticker
  // The change is given as a function of the edit, so it is applied to the edit that changeEdit
  // passes in and not to the one this card was drawn from. Fields that are not named in the
  // changes are not part of the request.
  const change = (changes: Partial<EditorSticker>) => changeEdit(editor, (edit) => withSticker(edit, id, changes))
  // Size is a fraction and the slider works in percent: 0.4 shows as 40, and moving it to 55
  // stores 0.55. The slider spans 5 to 150, so a size of 2 reads "200%" beside a handle that
  // stands at its right end.
  const percent = Math.round(size * 100)
  return (
    <article
      className={styles.card}
      onPointerDown={() => {
        // Presses on the buttons and the slider bubble up to here, so using a tool selects its
        // sticker before the click is handled. While a mode is open on this picture the selection
        // is left as it is; a mode on another picture does not hold it back, for this card then
        // gets null.
        if (!mode) select(editor, stickerElementId(id))
      }}
    >
      <div className={styles.picture}>{sticker.dataUrl && <img src={sticker.dataUrl} alt="" draggable={false} />}</div>
      <div className={styles.body}>
        <div className={styles.tools}>
          {ring ? (
            <RingTools editor={editor} sticker={sticker} />
          ) : (
            <PictureTools editor={editor} sticker={sticker} mode={mode} onMode={onMode} />
          )}
          {crop && mode?.kind !== 'crop' && (
            <Button
              look="tiny"
              title="자른 것을 풀고 사진 전체로 되돌려요 — 원본은 그대로예요"
              onClick={() => releaseCrop(editor, id)}
            >
              자르기 풀기
            </Button>
          )}
          <Button look="tiny" label="이 사진 빼기" onClick={onRemove}>
            빼기
          </Button>
        </div>
        <label className={styles.size}>
          크기
          <input
            type="range"
            min={5}
            max={150}
            value={percent}
            onChange={(event) => change({ size: Number(event.target.value) / 100 })}
          />
          <span>{`${percent}%`}</span>
        </label>
        <div className={styles.hint}>
          {ring
            ? '동그라미 — 끌어서 옮기고, 모서리 손잡이나 크기 바로 키워요 · Delete 로 빼요'
            : id === baseStickerId
              ? '바탕 장면 — 필름 띠에서 장면을 누르면 이 그림이 바뀌어요'
              : '얹은 사진'}
          {!ring && (
            <Button
              look="tiny"
              title="이 그림의 화면 위·아래를 살짝 어둡게 — 밝은 장면 위에서도 문구가 읽혀요"
              onClick={() => change({ shade: !sticker.shade })}
            >
              {`글자 밑 어둡게${sticker.shade ? ' ✓' : ''}`}
            </Button>
          )}
        </div>
        {mode?.kind === 'crop' && (
          <p className={styles.hint}>
            틀 안만 남아요 — 모서리·변을 끌어 고르고 Enter, 그만두려면 Esc (점선 = 사진 전체)
            <Button look="tiny" onClick={() => endMode(editor, false)}>
              취소
            </Button>
          </p>
        )}
        {!ring && <FeatherLine editor={editor} sticker={sticker} mode={mode} />}
      </div>
    </article>
  )
}

/**
 * The crop and feather buttons work as switches: the first press opens the mode, and a press while
 * it is open ends it with true, which applies the result. The cancel buttons elsewhere on the card
 * end it with false.
 */
function PictureTools({ editor, sticker, mode, onMode }: CardProps) {
  const { id, cut, busy, shape, crop } = sticker
  // This looks at the feather stored on the sticker, not at the one being dragged, so the check
  // mark stands for what has been applied.
  const isSoft = featherSummary(sticker) !== null
  const isCropping = mode?.kind === 'crop'
  const isSoftening = mode?.kind === 'feather'
  // Both starters fit the type of startCrop, so one helper serves both buttons. The mode is opened
  // first, and then the parent is told, which can lead the user on to the canvas.
  const begin = (start: typeof startCrop) => {
    start(editor, id)
    onMode()
  }
  return (
    <>
      <Button
        look="tiny"
        disabled={busy || sticker.unavailable}
        title="사람만 남기고 배경을 지워요"
        onClick={() => void toggleCutout(editor, sticker)}
      >
        {busy ? '따는 중…' : cut ? '누끼 ✓' : '누끼 따기'}
      </Button>
      <Button
        look="tiny"
        title="동그랗게 잘라요"
        onClick={() =>
          changeEdit(editor, (edit) => withSticker(edit, id, { shape: shape === 'circle' ? 'rect' : 'circle' }))
        }
      >
        {shape === 'circle' ? '원형 ✓' : '원형'}
      </Button>
      <Button
        look="tiny"
        title="사진에서 남길 부분만 골라요 — 미리보기에서 사진을 두 번 눌러도 돼요"
        onClick={() => (isCropping ? endMode(editor, true) : begin(startCrop))}
      >
        {isCropping ? '자르기 완료' : crop ? '자르기 ✓' : '자르기'}
      </Button>
      <Button
        look="tiny"
        title="가장자리를 흐려 뒤의 그림에 녹아들게 해요 — 미리보기에서 사진의 변을 안쪽으로 끌어요 (F)"
        onClick={() => (isSoftening ? endMode(editor, true) : begin(startFeather))}
      >
        {isSoftening ? '흐림 완료' : isSoft ? '흐림 ✓' : '흐림'}
      </Button>
    </>
  )
}

/**
 * A click sends the whole ring with one field replaced: choosing another color keeps the stroke,
 * and the other way round.
 */
function RingTools({ editor, sticker: { id, ring } }: Omit<CardProps, 'mode' | 'onMode'>) {
  // The field is optional in the sticker's type; this check lets the code below read and spread
  // the ring without testing it again.
  if (!ring) return null
  return (
    <>
      <b className={styles.name}>동그라미</b>
      {ringColors.map(({ name, color }) => (
        <button
          key={color}
          type="button"
          className={classNames(styles.swatch, ring.color === color && styles.marked)}
          style={{ background: color }}
          title={name}
          aria-label={name}
          aria-pressed={ring.color === color}
          onClick={() => styleRing(editor, id, { ...ring, color })}
        />
      ))}
      <span className={styles.strokes} title="테두리 두께">
        {Object.entries(ringStrokes).map(([stroke, { label }]) => (
          <button
            key={stroke}
            type="button"
            className={classNames(styles.stroke, ring.stroke === stroke && styles.marked)}
            aria-pressed={ring.stroke === stroke}
            onClick={() => styleRing(editor, id, { ...ring, stroke: stroke as RingStroke })}
          >
            {label}
          </button>
        ))}
      </span>
    </>
  )
}

/**
 * There are three outcomes: instructions with buttons while the feather mode is open here, a short
 * summary when a soft edge is applied, and nothing otherwise.
 */
function FeatherLine({ editor, sticker, mode }: Omit<CardProps, 'onMode'>) {
  const { id, shape } = sticker
  if (mode?.kind === 'feather') {
    // The summary is taken from the mode's feather, so the line follows the drag before anything
    // is applied. The shape comes from the sticker, as it decides whether there is one rim or four
    // sides.
    const now = featherSummary({ feather: mode.feather, shape })
    const how =
      shape === 'circle'
        ? '점선(둘레)을 안쪽으로 끌면 가장자리가 흐려져요'
        : '변을 안쪽으로 끌면 그 변이 흐려져요 — 모서리는 두 변, Shift 는 네 변 같이'
    // With no soft edge yet there is nothing to clear, so that button is disabled, while
    // cancelling stays possible.
    return (
      <p className={styles.hint}>
        {`${how} · Enter 적용, Esc 취소${now ? ` · 지금 ${now}` : ''}`}
        <Button look="tiny" disabled={now === null} onClick={() => clearFeather(editor, id)}>
          없애기
        </Button>
        <Button look="tiny" onClick={() => endMode(editor, false)}>
          취소
        </Button>
      </p>
    )
  }
  // Outside the mode the sticker's own feather counts; null means that its edges are sharp.
  const summary = featherSummary(sticker)
  if (!summary) return null
  return (
    <p className={styles.hint}>
      {`외곽 흐림 · ${summary}`}
      <Button look="tiny" onClick={() => clearFeather(editor, id)}>
        흐림 없애기
      </Button>
    </p>
  )
}
