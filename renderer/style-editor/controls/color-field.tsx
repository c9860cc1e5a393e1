/*
 * Lets the user choose a colour in one of two forms, depending on whether a style panel surrounds
 * it. Inside a panel there are preset swatches and the system picker; elsewhere there is the
 * picker and a text field for the hex code. The colour itself belongs to the caller and changes
 * only through onChange. The one thing kept here is text that is still being typed.
 */
import { useContext, useState } from 'react'
import { classNames } from '../../kit/class-names.ts'
import styles from './color-field.module.css'
import { StylePanelContext } from './panel-tone.ts'

/**
 * Hex codes must be in lower case, since Swatches compares them with the lowered value.
 */
const captionColorPresets = [
  { hex: '#ffffff', label: '흰색' },
  { hex: '#ffd84d', label: '노랑' },
] as const

interface ColorFieldProps {
  readonly label: string
  readonly value: string
  readonly onChange: (hex: string) => void
}

export function ColorField(props: ColorFieldProps) {
  const panel = useContext(StylePanelContext)
  return panel ? <Swatches {...props} tone={panel.tone} /> : <HexField {...props} />
}

function Swatches({ label, value, onChange, tone }: ColorFieldProps & { readonly tone: string }) {
  // Undefined for a colour outside the presets; the palette swatch is then the one marked as
  // chosen.
  const preset = captionColorPresets.find(({ hex }) => hex === value.toLowerCase())
  return (
    <div className={styles.row} style={{ '--tone': tone }}>
      <span className={styles.label}>{label}</span>
      {captionColorPresets.map((choice) => (
        <button
          key={choice.hex}
          type="button"
          className={classNames(styles.swatch, choice === preset && styles.chosen)}
          style={{ background: choice.hex }}
          title={choice.label}
          aria-label={`${label} ${choice.label}`}
          aria-pressed={choice === preset}
          onClick={() => onChange(choice.hex)}
        />
      ))}
      <span className={classNames(styles.swatch, styles.palette, !preset && styles.chosen)} title="색 고르개 열기">
        <span className={styles.current} style={{ background: value }} />
        <ColorPicker label={`${label} 색 고르개`} value={value} onChange={onChange} />
      </span>
    </div>
  )
}

/** The system's picker, opened by whatever it lies over. */
function ColorPicker({ label, value, onChange }: ColorFieldProps) {
  // A colour input yields a full six-digit code, so its value is passed on without the check that
  // typed text needs.
  return (
    <input
      type="color"
      className={styles.picker}
      aria-label={label}
      value={value}
      onChange={(event) => onChange(event.target.value)}
    />
  )
}

function HexField({ label, value, onChange }: ColorFieldProps) {
  // Holds the text together with the value it was typed against, so that a change from outside can
  // be noticed.
  const [edit, setEdit] = useState({ text: value, of: value })
  // When the colour changes elsewhere, as through the picker, the draft is dropped during render,
  // before the old text can be shown. The new state matches the value, so this does not loop.
  if (edit.of !== value) setEdit({ text: value, of: value })
  // Takes six hex digits with or without the '#': ' FFD84D ' becomes '#ffd84d', while '#fff' and
  // 'yellow' are dropped.
  const commit = () => {
    const text = edit.text.trim()
    const hex = text.startsWith('#') ? text : `#${text}`
    if (/^#[\da-f]{6}$/i.test(hex)) onChange(hex.toLowerCase())
    // Puts the current value back, which undoes refused text. After an accepted one, the caller's
    // new value replaces it on the next render.
    setEdit({ text: value, of: value })
  }
  return (
    <div className={styles.row}>
      <span className={styles.plainLabel}>{label}</span>
      <span className={styles.square} style={{ background: value }}>
        <ColorPicker label={`${label} 색 고르개`} value={value} onChange={onChange} />
      </span>
      <input
        className={styles.hex}
        aria-label={label}
        value={edit.text}
        spellCheck={false}
        onChange={(event) => setEdit({ text: event.target.value, of: value })}
        onBlur={commit}
        onKeyDown={(event) => {
          // Focus stays in the field, so leaving it later commits again, and onChange may receive
          // the colour already set.
          if (event.key === 'Enter') commit()
        }}
      />
    </div>
  )
}
