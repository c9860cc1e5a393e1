/*
 * Joins a label, a range and a readout into one row, styled by whether a style panel surrounds it.
 * The value passes straight through to Range; the readout is text that the caller has already
 * formatted.
 */
import { useContext } from 'react'
import { StylePanelContext } from './panel-tone.ts'
import { Range } from './range.tsx'
import { Readout } from './readout.tsx'
import styles from './style-slider.module.css'

interface StyleSliderProps {
  readonly label: string
  readonly readout: string
  readonly min: number
  readonly max: number
  readonly value: number
  readonly onChange: (value: number) => void
  /** A recommended value, with a name that sets it when pressed. */
  readonly mark?: number
  /**
   * Without it the mark is a bare tick that cannot be pressed.
   */
  readonly markLabel?: string
  readonly onMark?: () => void
  /** For assistive technology, where the label says too little. */
  readonly name?: string
  readonly disabled?: boolean
  readonly wideReadout?: boolean
}

export function StyleSlider(props: StyleSliderProps) {
  // What remains in range is min, max, value, onChange and disabled, which go to Range unchanged.
  const { label, name = label, readout, wideReadout, mark, markLabel, onMark, ...range } = props
  // Read directly, not through usePanelTone, because the layout also depends on whether there is a
  // panel.
  const panel = useContext(StylePanelContext)
  return (
    <div className={panel ? styles.inPanel : styles.plain}>
      <span className={styles.label}>{label}</span>
      <Range
        {...range}
        label={name}
        tone={panel?.tone ?? 'var(--acc)'}
        mark={
          mark === undefined ? undefined : { value: mark, label: markLabel, title: '이 값으로 맞추기', onPress: onMark }
        }
      />
      {panel ? <Readout wide={wideReadout}>{readout}</Readout> : <span className={styles.value}>{readout}</span>}
    </div>
  )
}
