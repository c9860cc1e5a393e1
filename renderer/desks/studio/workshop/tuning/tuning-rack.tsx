/*
 * Draws the rack of dials of a tab and holds no state of its own: each value shown and each setter
 * called comes from the workshop object. Numeric options become faders between the fixed speed and
 * gap faders, while selects and booleans are gathered in rows at the bottom. Option changes go
 * back as a complete record through one function; speed and gap are no options here and have their
 * own setters. A dial that has no effect at the moment stays visible, greyed, with its reason in
 * the tooltip.
 */
import { classNames } from '../../../../kit/class-names.ts'
import { FeeBadge } from '../../fee-badge.tsx'
import { estimateLabel } from '../../speech-texts.ts'
import { Rack } from '../rack.tsx'
import type { Workshop } from '../use-workshop.ts'
import { Fader } from './fader.tsx'
import { dialReadout, maxGap, type OptionDial, speedRange } from './option-values.ts'
import styles from './tuning-rack.module.css'

/** "1.0x", "1.25x" */
const speedReadout = (speed: number) => `${speed.toFixed(2).replace(/0$/, '')}x`

/** Keeps a dial's explanations together. */
const titleOf = ({ off, spec, note }: OptionDial) => [off, spec.hint, note].filter(Boolean).join(' · ') || undefined

/**
 * Splits the dials in two: whatever is neither select nor boolean is drawn as a fader.
 */
const isSwitch = ({ spec }: OptionDial) => spec.kind === 'select' || spec.kind === 'boolean'

/** These two are short and belong together. */
const sharedRow = ['language_boost', 'region']

export function TuningRack({ workshop }: { readonly workshop: Workshop }) {
  const { tab, estimate, isOwnKey, specs, dials, speed, setUsualSpeed, gap, setGap, options } = workshop
  // The record handed over is the complete one, so the other values are spread in first. With { a:
  // 1, b: 2 }, setting b to 3 passes on { a: 1, b: 3 }; without the spread a would fall back to
  // its default at the next reading.
  const change = (key: string, value: string | number | boolean) => options.change({ ...options.values, [key]: value })
  const usual = '영상 나레이션은 1.1x 쯤이 좋아요'
  const dimmed = ' · 흐린 손잡이는 지금 고른 엔진이 안 쓰는 값이에요(엔진을 바꾸면 다시 살아나요)'
  // The sentence about greyed dials is added only when at least one dial has a reason in off.
  const foot = `${usual} · 손잡이는 ${tab.label}에 실제로 반영되는 것만 세웠어요${dials.some(({ off }) => off) ? dimmed : ''}`
  const switches = dials.filter(isSwitch)
  return (
    <Rack
      title="🎚 목소리 튜닝"
      foot={foot}
      head={
        <>
          {isOwnKey && estimate && <span>{estimateLabel(estimate)}</span>}
          <FeeBadge tab={tab} />
        </>
      }
    >
      <div className={styles.body}>
        <Fader
          label="속도"
          range={speedRange(specs)}
          value={speed}
          readout={speedReadout(speed)}
          onChange={setUsualSpeed}
        />
        {dials.map((dial) => {
          if (isSwitch(dial)) return null
          const { spec, off } = dial
          // Numeric options were already made finite and in range when they were read; the
          // conversion narrows the union type for the fader.
          const value = Number(dial.value)
          return (
            <Fader
              key={spec.key}
              label={spec.label}
              range={{ min: spec.min ?? 0, max: spec.max ?? 1, step: spec.step ?? 0.01 }}
              value={value}
              readout={dialReadout(spec, value)}
              title={titleOf(dial)}
              isOff={off !== null}
              onChange={(chosen) => change(spec.key, chosen)}
            />
          )
        })}
        <Fader
          label="단락 간 딜레이"
          range={{ min: 0, max: maxGap, step: 0.1 }}
          value={gap}
          readout={`${gap.toFixed(1)}초`}
          title="자막(SRT)에서 단락 사이가 이만큼 벌어져요"
          onChange={setGap}
        />
        {switches.length > 0 && (
          <div className={styles.switches}>
            {switchRows(switches).map((row) => (
              <div key={row[0]?.spec.key} className={styles.row}>
                {row.map((dial) => (
                  <Switch key={dial.spec.key} dial={dial} onChange={(value) => change(dial.spec.key, value)} />
                ))}
              </div>
            ))}
          </div>
        )}
      </div>
    </Rack>
  )
}

/**
 * Puts the pair from sharedRow in one row, at the place of whichever comes first, and each other
 * switch in a row of its own. For example a, region, b, language_boost becomes [a],
 * [language_boost, region], [b]: inside the pair the order of sharedRow counts.
 */
function switchRows(switches: readonly OptionDial[]): readonly (readonly OptionDial[])[] {
  // A key without a switch adds nothing here, so a shorter list means that the pair is incomplete
  // and nothing is grouped.
  const together = sharedRow.flatMap((key) => switches.find(({ spec }) => spec.key === key) ?? [])
  if (together.length < sharedRow.length) return switches.map((dial) => [dial])
  const first = switches.find((dial) => together.includes(dial))
  return switches.flatMap((dial) => {
    // flatMap takes away one level of nesting, so the extra brackets keep the pair together as one
    // row.
    if (dial === first) return [together]
    return together.includes(dial) ? [] : [[dial]]
  })
}

interface SwitchProps {
  readonly dial: OptionDial
  readonly onChange: (value: string | boolean) => void
}

function Switch({ dial, onChange }: SwitchProps) {
  const { spec, value, off } = dial
  // An inactive switch still shows its value, but can't be operated until the setting that turns
  // it off changes.
  const isOff = off !== null
  return (
    <div className={classNames(styles.switch, isOff && styles.off)} title={titleOf(dial)}>
      <span className={styles.label}>{spec.label}</span>
      {spec.kind === 'boolean' ? (
        <button
          type="button"
          className={classNames(styles.key, value === true && styles.on)}
          aria-pressed={value === true}
          aria-label={spec.label}
          disabled={isOff}
          onClick={() => onChange(value !== true)}
        >
          {value === true ? '켜짐' : '꺼짐'}
        </button>
      ) : (
        <select
          className={styles.rotary}
          aria-label={spec.label}
          value={String(value)}
          disabled={isOff}
          onChange={(event) => onChange(event.target.value)}
        >
          {spec.choices.map((choice) => (
            <option key={choice.value} value={choice.value}>
              {choice.label}
            </option>
          ))}
        </select>
      )}
    </div>
  )
}
