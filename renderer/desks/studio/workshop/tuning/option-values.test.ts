import { expect, it } from 'vitest'
import { readVoiceCatalog, type VoiceOptionSpec } from '../../../../../common/speech/voice-catalogue.ts'
import { flattenVoiceCatalog } from '../../../../voice/catalogue/voice-rows.ts'
import { service, voice } from '../../../../voice/voices-for-tests.ts'
import { narrowingRules } from './narrowing-rules.ts'
import {
  cleanOptionValues,
  dialReadout,
  type OptionValues,
  repairValues,
  sentOptions,
  visibleDials,
} from './option-values.ts'

/** As the service's own answer would read. */
function specs(...options: readonly object[]): readonly VoiceOptionSpec[] {
  return readVoiceCatalog({ providers: [{ options }] }).providers[0]?.options ?? []
}

const choices = (...values: readonly string[]) => values.map((value) => ({ value, label: value }))
const model = { key: 'model', kind: 'select', default: 'a', choices: choices('a', 'b', 'c', 'd') }
const stability = { key: 'stability', kind: 'number', default: 0.5, min: 0, max: 1 }

it.each([
  [stability, '1.5', 1],
  [stability, 'abc', 0.5],
  [stability, null, 0.5],
  [{ key: 'takes', kind: 'select', default: 1, choices: choices('1', '2') }, 2, '2'],
  [{ key: 'takes', kind: 'select', default: 1, choices: choices('1', '2') }, 'x', '1'],
  [{ key: 'loud', kind: 'boolean', default: 1 }, 'yes', true],
])('reads for %o a stored %o as %o', (spec, stored, value) => {
  expect(cleanOptionValues(specs(spec), { [spec.key]: stored, gone: 1 })).toEqual({ [spec.key]: value })
})

it('sends only what differs from the service’s own settings, whatever type those are of', () => {
  const known = specs({ key: 'speed', kind: 'number', default: 1 }, stability, {
    key: 'takes',
    kind: 'select',
    default: 1,
    choices: choices('1', '2'),
  })
  const usual = cleanOptionValues(known, {})
  expect(sentOptions(known, usual)).toEqual({})
  expect(sentOptions(known, { ...usual, takes: '2' })).toEqual({ takes: '2' })
})

it('shows a dial once it is needed, and dims one that does nothing', () => {
  const known = specs(
    { ...model, default: '' },
    { ...stability, requires: 'model' },
    { key: 'style', kind: 'number', disabled_when: { model: ['b'] } },
  )
  const shown = (values: OptionValues) =>
    visibleDials(known, cleanOptionValues(known, values), []).map(({ spec, off }) => [spec.key, off])
  expect(shown({})).toEqual([
    ['model', null],
    ['style', null],
  ])
  expect(shown({ model: 'b' })).toEqual([
    ['model', null],
    ['stability', null],
    ['style', '지금 고른 설정에선 이 값을 안 써요'],
  ])
})

it('offers only engines that every chosen voice has, and leaves none that is gone', () => {
  const models = [['a', 'b', 'c'], ['b', 'c', 'd'], []]
  const voices = models.map((names, index) => voice(`v${index}`, `v${index}`, { models: names }))
  const rows = flattenVoiceCatalog([service('typecast', 'byok', voices)])
  const rules = narrowingRules(null, rows, ['typecast|v0', 'typecast|v1', 'typecast|v2', 'typecast|gone'])
  const known = specs(model, { key: 'region', kind: 'select', default: 'kr', choices: choices('kr', 'us') })
  const dials = visibleDials(known, cleanOptionValues(known, {}), rules)
  expect(dials.map(({ spec, note }) => [spec.choices.map(({ value }) => value).join(''), note])).toEqual([
    ['bc', '고른 성우가 지원하는 엔진만 보여요'],
    ['krus', null],
  ])
  expect(repairValues(dials, { model: 'a', region: 'us' })).toEqual({ model: 'b', region: 'us' })
  const fine = { model: 'c' }
  expect(repairValues(dials, fine)).toBe(fine)
})

it.each([
  [0.05, '0.50'],
  [0.1, '0.5'],
  [1, '1'],
  [null, '1'],
])('writes 0.5 at steps of %s as %s', (step, text) => expect(dialReadout({ step }, 0.5)).toBe(text))
