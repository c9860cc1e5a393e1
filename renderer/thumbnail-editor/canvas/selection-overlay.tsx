/*
 * Draws the outlines, handles, guide lines and badge that lie over the canvas as one SVG in canvas
 * coordinates. A picture mode replaces the frames of the hovered and selected elements with the
 * view of a crop or of soft edges. Each part gets the same function that turns screen pixels into
 * canvas units, so lines and grips keep their size however large the canvas is shown. Nothing here
 * handles input; places of grips come from the same helpers that the hit tests use.
 */
import { type EditorSticker, stickerOf } from '../document/thumb-edit.ts'
import type { PictureMode, PointerView, ThumbEditor } from '../editor/editor.ts'
import { boxOf } from '../editor/editor-scene.ts'
import { boxCentre, boxCorners, type Frame } from '../scene/geometry.ts'
import { type CropRect, canvasHeight, canvasWidth, type Point, stickerElementId } from '../scene/scene.ts'
import { gripPlaces, grips } from './crop.ts'
import { featherGrips, innerRadius, innerRect } from './feather.ts'
import { rotateDistancePx, rotateHandle } from './handles.ts'

interface OverlayProps {
  readonly editor: ThumbEditor
  readonly pointer: PointerView
  readonly mode: PictureMode | null
  readonly selection: string | null
  /** Pixels of the screen for one of the canvas. */
  readonly scale: number
  /** How far it reaches beyond the canvas, in pixels of the screen. */
  readonly rim: number
  readonly className: string
}

/**
 * The second colour applies where the page sets no accent of its own.
 */
const accent = 'var(--acc, #c6f82a)'
const pointsOf = (points: readonly Point[]) => points.map(({ x, y }) => `${x},${y}`).join(' ')

/** What shows over the canvas while it is worked on, and never in the picture. Sizes are those of the screen. */
export function SelectionOverlay({ editor, pointer, mode, selection, scale, rim, className }: OverlayProps) {
  // At a scale of 0.5 a line of 2 screen pixels has to be 4 units wide.
  const px = (pixels: number) => pixels / scale
  // The view box grows by this on all four sides, so handles and lines at the border of the canvas
  // aren't cut off. The styled size of the SVG has to reach out by the same rim, or the overlay no
  // longer lies exactly on the picture.
  const edge = px(rim)
  // Read without subscribing: a new state shows because the component around this one follows the
  // store and renders again.
  const { edit } = editor.view.get()
  // The selected element has its own outline, so hovering it adds nothing.
  const hovered = !mode && pointer.hover !== selection ? boxOf(editor, pointer.hover) : null
  const selected = mode ? null : boxOf(editor, selection)
  // The outline stays during a drag and on a locked element, but the grips go.
  const showsGrips = selected !== null && !pointer.drag && !edit.locked.includes(selected.id)
  // The mode holds the id of a sticker, while boxes are looked up by the id of an element. Both
  // lookups may find nothing, and the view is then left out.
  const softened = mode?.kind === 'feather' ? boxOf(editor, stickerElementId(mode.id)) : null
  const softenedSticker = mode?.kind === 'feather' ? stickerOf(edit, stickerElementId(mode.id)) : null
  return (
    <svg
      className={className}
      viewBox={`${-edge} ${-edge} ${canvasWidth + 2 * edge} ${canvasHeight + 2 * edge}`}
      aria-hidden="true"
    >
      {pointer.guides.v.map((x) => (
        <line key={`v${x}`} x1={x} x2={x} y1={0} y2={canvasHeight} stroke="#FF4FD8" strokeWidth={px(1)} />
      ))}
      {pointer.guides.h.map((y) => (
        <line key={`h${y}`} x1={0} x2={canvasWidth} y1={y} y2={y} stroke="#FF4FD8" strokeWidth={px(1)} />
      ))}
      {hovered && (
        <polygon
          points={pointsOf(boxCorners(hovered))}
          fill="none"
          stroke={accent}
          strokeWidth={px(1.5)}
          opacity={0.75}
        />
      )}
      {selected && <Outline points={pointsOf(boxCorners(selected))} px={px} />}
      {selected && showsGrips && <Grips box={selected} px={px} />}
      {mode?.kind === 'crop' && <CropView full={mode.full} crop={mode.crop} px={px} />}
      {mode?.kind === 'feather' && softened && softenedSticker && (
        <FeatherView box={softened} feather={mode.feather} shape={softenedSticker.shape} px={px} />
      )}
      {pointer.badge && <Badge {...pointer.badge} px={px} />}
    </svg>
  )
}

interface Scaled {
  readonly px: (pixels: number) => number
}

/**
 * The wide dark line goes first and shows on both sides of the accent, which keeps the outline
 * visible on bright pictures.
 */
function Outline({ points, px }: Scaled & { readonly points: string }) {
  return (
    <>
      <polygon points={points} fill="none" stroke="rgba(0,0,0,0.45)" strokeWidth={px(4)} />
      <polygon points={points} fill="none" stroke={accent} strokeWidth={px(2)} />
    </>
  )
}

/**
 * The reach to the turning handle is converted before it goes in, as the box is in canvas units.
 * The corners come back already turned, so this group needs no transform, unlike the crop and
 * feather views.
 */
function Grips({ box, px }: Scaled & { readonly box: Frame }) {
  const { at, stem } = rotateHandle(box, px(rotateDistancePx))
  return (
    <>
      <line x1={stem.x} y1={stem.y} x2={at.x} y2={at.y} stroke={accent} strokeWidth={px(1.5)} />
      <circle cx={at.x} cy={at.y} r={px(9)} fill="#FFFFFF" stroke={accent} strokeWidth={px(1.5)} />
      <text
        x={at.x}
        y={at.y}
        fontSize={px(12)}
        fontWeight={800}
        fill="#0B0B0E"
        textAnchor="middle"
        dominantBaseline="central"
      >
        ↻
      </text>
      {boxCorners(box).map(({ x, y }) => (
        <circle key={`${x} ${y}`} cx={x} cy={y} r={px(6)} fill="#FFFFFF" stroke={accent} strokeWidth={px(1.5)} />
      ))}
    </>
  )
}

/** Drawn upright and turned with the picture. */
const turned = (box: Frame) => {
  // SVG takes degrees and the point to turn around; without the centre everything would swing
  // around the canvas's top left.
  const { x, y } = boxCentre(box)
  return `rotate(${box.rotate} ${x} ${y})`
}

/**
 * Marks a side: 5 by 18 screen pixels when upright, the other way round when lying, centred on its
 * place.
 */
function Bar({ at, upright, fill, px }: Scaled & { at: Point; upright: boolean; fill: string }) {
  const [w, h] = upright ? [px(5), px(18)] : [px(18), px(5)]
  return (
    <rect
      x={at.x - w / 2}
      y={at.y - h / 2}
      width={w}
      height={h}
      rx={px(2)}
      fill={fill}
      stroke="rgba(0,0,0,0.5)"
      strokeWidth={px(1)}
    />
  )
}

function Square({ at, fill, border, px }: Scaled & { at: Point; fill: string; border: string }) {
  return (
    <rect
      x={at.x - px(6)}
      y={at.y - px(6)}
      width={px(12)}
      height={px(12)}
      fill={fill}
      stroke={border}
      strokeWidth={px(1.5)}
    />
  )
}

/**
 * The crop is in fractions of the full picture, so a crop x of 0.25 in a picture 400 wide starts
 * 100 from its left. Everything turns around the centre of the full picture, not of the crop,
 * because the crop's own centre moves while it is dragged.
 */
function CropView({ full, crop, px }: Scaled & { readonly full: Frame; readonly crop: CropRect }) {
  const x = full.x + crop.x * full.w
  const y = full.y + crop.y * full.h
  const [w, h] = [crop.w * full.w, crop.h * full.h]
  const rect = { x, y, width: w, height: h, fill: 'none' }
  return (
    <g transform={turned(full)}>
      <rect
        x={full.x}
        y={full.y}
        width={full.w}
        height={full.h}
        fill="none"
        stroke="rgba(255,255,255,0.55)"
        strokeWidth={px(1)}
        strokeDasharray={`${px(5)} ${px(4)}`}
      />
      {[1, 2].map((third) => (
        <path
          key={third}
          d={`M${x + (w * third) / 3} ${y}v${h}M${x} ${y + (h * third) / 3}h${w}`}
          stroke="rgba(255,255,255,0.35)"
          strokeWidth={px(1)}
        />
      ))}
      <rect {...rect} stroke="rgba(0,0,0,0.5)" strokeWidth={px(4)} />
      <rect {...rect} stroke="#FFFFFF" strokeWidth={px(2)} />
      {grips.map((grip) => {
        const at = { x: x + gripPlaces[grip].x * w, y: y + gripPlaces[grip].y * h }
        // Corners have names of two letters, sides of one.
        if (grip.length === 2) return <Square key={grip} at={at} fill="#FFFFFF" border={accent} px={px} />
        return <Bar key={grip} at={at} upright={grip === 'w' || grip === 'e'} fill="#FFFFFF" px={px} />
      })}
    </g>
  )
}

function FeatherView({
  box,
  feather,
  shape,
  px,
}: Scaled & Pick<EditorSticker, 'feather' | 'shape'> & { readonly box: Frame }) {
  const centre = boxCentre(box)
  const inner = innerRect(feather)
  const radius = innerRadius(feather)
  // Size 1 is the rim of the picture. With a feather of 0.5 the radius is 0.75, so a box 400 wide
  // gets a horizontal radius of 150.
  const round = (size: number) => ({ cx: centre.x, cy: centre.y, rx: (box.w / 2) * size, ry: (box.h / 2) * size })
  // Two opposite sides that are both fully soft meet in the middle, and the sharp part then has no
  // width or no height.
  const sharp = {
    x: box.x + inner.left * box.w,
    y: box.y + inner.top * box.h,
    width: (inner.right - inner.left) * box.w,
    height: (inner.bottom - inner.top) * box.h,
  }
  const thin = { fill: 'none', stroke: 'rgba(255,255,255,0.6)', strokeWidth: px(1) }
  const dark = { fill: 'none', stroke: 'rgba(0,0,0,0.5)', strokeWidth: px(4) }
  const dashed = { fill: 'none', stroke: accent, strokeWidth: px(2), strokeDasharray: `${px(7)} ${px(5)}` }
  return (
    <g transform={turned(box)}>
      {shape === 'circle' ? (
        <>
          <ellipse {...round(1)} {...thin} />
          <ellipse {...round(radius)} {...dark} />
          <ellipse {...round(radius)} {...dashed} />
        </>
      ) : (
        <>
          <rect x={box.x} y={box.y} width={box.w} height={box.h} {...thin} />
          <rect {...sharp} {...dark} />
          <rect {...sharp} {...dashed} />
        </>
      )}
      {featherGrips({ feather, shape }).map(([grip, place]) => {
        const at = { x: box.x + place.x * box.w, y: box.y + place.y * box.h }
        if (grip.length === 2) return <Square key={grip} at={at} fill={accent} border="#FFFFFF" px={px} />
        // The ring's grip also stands upright, since it lies at the right end of the ellipse.
        return <Bar key={grip} at={at} upright={grip !== 'n' && grip !== 's'} fill={accent} px={px} />
      })}
    </g>
  )
}

function Badge({ text, at, px }: Scaled & { readonly text: string; readonly at: Point }) {
  // An estimate, as the text isn't measured: 12 for letters beyond U+2000, such as Hangul and the
  // arrows, 7.5 for others, and 14 for the space at both ends. "▲ 25%" comes to 12 + 4 × 7.5 + 14
  // = 56.
  const width = [...text].reduce((sum, letter) => sum + (letter > '\u2000' ? 12 : 7.5), 14)
  return (
    <g transform={`translate(${at.x + px(14)} ${at.y + px(14)})`}>
      <rect width={px(width)} height={px(22)} rx={px(6)} fill="#0B0B0E" fillOpacity={0.88} />
      <text x={px(7)} y={px(11)} fontSize={px(12)} fontWeight={800} fill="#FFFFFF" dominantBaseline="central">
        {text}
      </text>
    </g>
  )
}
