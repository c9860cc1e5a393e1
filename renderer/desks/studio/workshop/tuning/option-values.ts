import { type JsonRecord, parseJson, recordOf } from '../../../../../common/json-fields.ts'
import type { VoiceOptionSpec } from '../../../../../common/speech/voice-catalogue.ts'
import { type Setting, setting } from '../../../../kit/saving/setting.ts'

type OptionValue = string | number | boolean

/** How the dials of one tab are set, by the key of the option. */
export type OptionValues = Readonly<Record<string, OptionValue>>

type Specs = readonly VoiceOptionSpec[]

export const studioOptions = (tabId: string): Setting<JsonRecord> =>
  setting(`kestrelby:studio-options:${tabId}`, {
    whose: 'computer',
    read: (stored) => recordOf(parseJson(stored ?? '')),
    write: JSON.stringify,
  })

/** The speed has a dial of its own; a service only says how far it goes. */
const isOption = ({ key }: VoiceOptionSpec) => key !== 'speed'

export interface DialRange {
  readonly min: number
  readonly max: number
  readonly step: number
}

export function speedRange(specs: Specs): DialRange {
  const spec = specs.find(({ key, kind }) => key === 'speed' && kind === 'number')
  return { min: spec?.min ?? 0.5, max: spec?.max ?? 2, step: spec?.step ?? 0.05 }
}

/** What was stored, as far as the service still knows it; its own defaults for the rest. */
export function cleanOptionValues(specs: Specs, known: JsonRecord): OptionValues {
  return Object.fromEntries(
    specs
      .filter(isOption)
      .map((spec) => [
        spec.key,
        cleanOptionValue(spec, Object.hasOwn(known, spec.key) ? known[spec.key] : spec.default),
      ]),
  )
}

function cleanOptionValue(spec: VoiceOptionSpec, value: unknown): OptionValue {
  if (spec.kind === 'boolean') return typeof value === 'boolean' ? value : Boolean(spec.default)
  if (spec.kind === 'select') {
    const text = typeof value === 'number' ? String(value) : value
    const choice = spec.choices.find((offered) => offered.value === text)
    return choice ? choice.value : textOf(spec.default)
  }
  const number = numberOf(value) ?? numberOf(spec.default) ?? 0
  return Math.min(spec.max ?? number, Math.max(spec.min ?? number, number))
}

function numberOf(value: unknown): number | null {
  const number = typeof value === 'string' && value.trim() ? Number(value) : value
  return typeof number === 'number' && Number.isFinite(number) ? number : null
}

const textOf = (value: unknown) => (value === null || value === undefined ? '' : String(value))

/** The value that counts for the other options: as it is set, else as the service has it. */
const currentValue = (spec: VoiceOptionSpec | undefined, key: string, values: OptionValues): unknown =>
  values[key] ?? spec?.default

/** What previews, estimates and recordings tell the service: only what differs from its own defaults. */
export function sentOptions(specs: Specs, values: OptionValues): OptionValues {
  return Object.fromEntries(
    specs.filter(isOption).flatMap((spec) => {
      const value = values[spec.key]
      return value === undefined || value === cleanOptionValue(spec, spec.default) ? [] : [[spec.key, value]]
    }),
  )
}

/** Some services keep accounts by region. */
export function regionOption({ region }: OptionValues): string | null {
  return typeof region === 'string' && region ? region : null
}

/** Choices that an account or a voice leaves open. */
export interface NarrowingRule {
  readonly ids: readonly string[]
  readonly note: string
}

/** A dial as it is shown. */
export interface OptionDial {
  readonly spec: VoiceOptionSpec
  readonly value: OptionValue
  /** Why some choices are missing. */
  readonly note: string | null
  /** Why it does nothing at the moment. */
  readonly off: string | null
}

function disabledReason(spec: VoiceOptionSpec, specs: Specs, values: OptionValues): string | null {
  const isOff = Object.entries(spec.disabled_when ?? {}).some(([key, listed]) => {
    const other = currentValue(
      specs.find((known) => known.key === key),
      key,
      values,
    )
    return other !== undefined && other !== null && listed.includes(String(other))
  })
  return isOff ? spec.disabled_hint || '지금 고른 설정에선 이 값을 안 써요' : null
}

/**
 * Takes away what can't be chosen anyway. A rule that would leave nothing, or speaks of other things, doesn't count.
 */
function narrowChoices(spec: VoiceOptionSpec, rules: readonly NarrowingRule[]): Pick<OptionDial, 'spec' | 'note'> {
  if (spec.kind !== 'select') return { spec, note: null }
  let { choices } = spec
  const notes: string[] = []
  for (const { ids, note } of rules) {
    if (!choices.some(({ value }) => value && ids.includes(value))) continue
    choices = choices.filter(({ value }) => !value || ids.includes(value))
    notes.push(note)
  }
  return notes.length > 0 ? { spec: { ...spec, choices }, note: notes.join(' · ') } : { spec, note: null }
}

export function visibleDials(
  specs: Specs,
  values: OptionValues,
  rules: readonly NarrowingRule[],
): readonly OptionDial[] {
  const isNeeded = ({ requires }: VoiceOptionSpec) =>
    requires === null ||
    Boolean(
      currentValue(
        specs.find(({ key }) => key === requires),
        requires,
        values,
      ),
    )
  return specs
    .filter((spec) => isOption(spec) && isNeeded(spec))
    .map((spec) => ({
      ...narrowChoices(spec, rules),
      value: values[spec.key] ?? cleanOptionValue(spec, spec.default),
      off: disabledReason(spec, specs, values),
    }))
}

/** Sets what can no longer be chosen to something that can. Returns the same record when nothing is amiss. */
export function repairValues(dials: readonly OptionDial[], values: OptionValues): OptionValues {
  const repairs = dials.flatMap(({ spec }) => {
    const value = values[spec.key]
    if (spec.kind !== 'select' || value === undefined || spec.choices.length === 0) return []
    const isOffered = (text: string) => spec.choices.some((choice) => choice.value === text)
    if (isOffered(String(value))) return []
    const usual = textOf(spec.default)
    const repaired = isOffered(usual) ? usual : (spec.choices.find((choice) => choice.value)?.value ?? usual)
    return repaired === value ? [] : [[spec.key, repaired] as const]
  })
  return repairs.length > 0 ? { ...values, ...Object.fromEntries(repairs) } : values
}

/** As many decimals as a step has. */
export function dialReadout({ step }: Pick<VoiceOptionSpec, 'step'>, value: number): string {
  const decimals = Math.ceil(-Math.log10(step || 1) - 1e-9)
  return value.toFixed(Math.min(3, Math.max(0, decimals)))
}

export const maxGap = 3

/** Seconds between two paragraphs in the subtitles; the same for all tabs. */
export const studioGap = setting<number>('kestrelby:studio-gap', {
  whose: 'computer',
  read: (stored) => {
    const gap = Number(stored)
    return gap >= 0 && gap <= maxGap ? gap : 0
  },
  write: String,
})
