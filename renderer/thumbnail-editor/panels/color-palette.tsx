/*
 * Lets the user choose a colour from a saturation and value square, a hue strip, a hex field or,
 * where the browser offers it, the screen. The parent holds the colour as hex, while the palette
 * keeps its own HSV, which can tell apart colours that round to the same hex. Choices in the two
 * fields and from the screen go through show, which sets the HSV, remembers the hex and reports
 * it. When a value arrives that differs from the remembered hex, it came from elsewhere, the hex
 * field included, and is converted anew. Escape or a press outside closes the palette.
 */
import { type PointerEvent, type RefObject, useEffect, useRef, useState } from 'react'
import { clamp } from '../scene/scene.ts'
import styles from './color-palette.module.css'
import { type Hsv, hexToHsv, hsvToHex, parseHexColor } from './colors.ts'

interface ColorProps {
  /** The line that is coloured. */
  readonly name: string
  readonly value: string
  readonly onChange: (hex: string) => void
}

interface ColorPaletteProps extends ColorProps {
  /** Its button: a press there closes it too, but by itself. */
  readonly button: RefObject<HTMLElement | null>
  readonly onClose: () => void
}

/** Some browsers let the user pick any colour on the screen. */
interface ScreenPicker {
  open(): Promise<{ readonly sRGBHex: string }>
}

export function ColorPalette({ name, value, onChange, button, onClose }: ColorPaletteProps) {
  const palette = useRef<HTMLDivElement>(null)
  const [color, setColor] = useState<Hsv>(() => hexToHsv(value))
  // The hex that the HSV state belongs to, in upper case so that a difference in case alone
  // doesn't count as a new colour.
  const [seen, setSeen] = useState(value.toUpperCase())
  // Greys have no hue of their own: it stays while the palette's own colour comes back.
  if (value.toUpperCase() !== seen) {
    // Setting state while rendering makes React render again at once with the new values. Updating
    // seen makes the condition false the second time; without it the rendering would not end.
    setSeen(value.toUpperCase())
    setColor(hexToHsv(value))
  }
  const show = (next: Hsv) => {
    const hex = hsvToHex(next)
    setColor(next)
    // Must match what is reported, or the value coming back would be converted anew. Hue 200 with
    // saturation 0 and value 0.5 is sent as #808080, which would read back as hue 0.
    setSeen(hex)
    onChange(hex)
  }
  useEffect(() => {
    const close = (event: Event) => {
      const isOwn =
        event.target instanceof Node && [palette, button].some((part) => part.current?.contains(event.target as Node))
      if (!isOwn) onClose()
    }
    document.addEventListener('pointerdown', close)
    return () => document.removeEventListener('pointerdown', close)
  }, [button, onClose])
  const pickFromScreen = async () => {
    // Looked up by name as an unknown value, because not every browser has it; the check below
    // narrows it before it is constructed.
    const Picker: unknown = Reflect.get(window, 'EyeDropper')
    if (typeof Picker !== 'function') return
    // The promise rejects when the user cancels. Null then leaves the colour as it was.
    const picked = await (Reflect.construct(Picker, []) as ScreenPicker).open().catch(() => null)
    const hex = picked && parseHexColor(picked.sRGBHex)
    if (hex) show(hexToHsv(hex))
  }
  return (
    <div
      ref={palette}
      role="dialog"
      aria-label={`${name} 색 팔레트`}
      className={styles.palette}
      onKeyDown={(event) => {
        if (event.key !== 'Escape') return
        // Keeps handlers further up from acting on the same Escape.
        event.stopPropagation()
        onClose()
      }}
    >
      <Field
        label="채도·명도"
        className={styles.square ?? ''}
        background={hsvToHex({ h: color.h, s: 1, v: 1 })}
        mark={{ x: color.s, y: 1 - color.v }}
        onPoint={(x, y) => show({ ...color, s: x, v: 1 - y })}
      />
      <div className={styles.row}>
        {'EyeDropper' in window && (
          <button
            type="button"
            className={styles.dropper}
            title="스포이드 — 화면의 색을 집어요"
            aria-label="스포이드"
            onClick={() => void pickFromScreen()}
          >
            💧
          </button>
        )}
        <span className={styles.current} style={{ background: value }} title="지금 색" />
        <Field
          label="색상"
          className={styles.hues ?? ''}
          mark={{ x: color.h / 360, y: 0.5 }}
          onPoint={(x) => show({ ...color, h: Math.min(359.99, x * 360) })}
        />
      </div>
      <HexColorInput name={name} value={value} onChange={onChange} />
    </div>
  )
}

interface FieldProps {
  readonly label: string
  readonly className: string
  readonly background?: string
  /**
   * Fractions of the field's width and height, counted from its left top corner.
   */
  readonly mark: { readonly x: number; readonly y: number }
  readonly onPoint: (x: number, y: number) => void
}

function Field({ label, className, background, mark, onPoint }: FieldProps) {
  const point = (event: PointerEvent<HTMLElement>) => {
    const { left, top, width, height } = event.currentTarget.getBoundingClientRect()
    // Clamped because a captured pointer goes on reporting outside the field. With left 100 and
    // width 200, a pointer at 150 gives 0.25 and one at 350 gives 1.
    onPoint(clamp((event.clientX - left) / width, 0, 1), clamp((event.clientY - top) / height, 0, 1))
  }
  return (
    <div
      role="img"
      aria-label={label}
      className={className}
      style={background ? { backgroundColor: background } : undefined}
      onPointerDown={(event) => {
        if (event.button !== 0) return
        // With the capture the drag goes on when the pointer leaves the field.
        event.currentTarget.setPointerCapture(event.pointerId)
        point(event)
      }}
      onPointerMove={(event) => {
        // Bit 1 is the main button, so plain hovering changes nothing.
        if (event.buttons & 1) point(event)
      }}
    >
      <span className={styles.mark} style={{ left: `${mark.x * 100}%`, top: `${mark.y * 100}%` }} />
    </div>
  )
}

/** Reports every code that is one; what is no colour yet is only shown. */
function HexColorInput({ name, value, onChange }: ColorProps) {
  // Null while nobody is typing: the field then follows the value. Leaving the field drops an
  // unfinished code.
  const [typed, setTyped] = useState<string | null>(null)
  return (
    <input
      className={styles.hex}
      value={typed ?? value.toUpperCase()}
      maxLength={7}
      spellCheck={false}
      placeholder="#FFE14A"
      aria-label={`${name} 색 코드`}
      title="색 코드(#RRGGBB)를 바로 적어요"
      onFocus={(event) => event.target.select()}
      onBlur={() => setTyped(null)}
      onChange={(event) => {
        const text = event.target.value.toUpperCase()
        setTyped(text)
        const hex = parseHexColor(text)
        // On the way to #FFE14A the text #FFE is already a short code and is reported as #FFFFEE,
        // while #FF and #FFE1 are just shown. A code equal to the present value isn't reported
        // again.
        if (hex && hex !== value.toUpperCase()) onChange(hex)
      }}
    />
  )
}
