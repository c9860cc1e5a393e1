import { describe, expect, it } from 'vitest'
import { scriptRules } from '../script-rules.ts'
import { nextAction, type ProductionMoment } from './next-action.ts'

const rulesOf = (member: string) => scriptRules(member, { style_id: '' })

/** A confirmed script on the export stage, with nothing in its way. */
const ready: ProductionMoment = {
  rules: rulesOf('zorrow'),
  stage: 'export',
  autoPilot: false,
  rmRestoredFrom: null,
  origMatching: false,
  step: 'write',
  hasScripts: true,
  hasText: true,
  lacksVoices: false,
  waitsForSubtitles: false,
  isHeld: false,
  materials: 'idle',
  canExport: true,
  hasBeenSent: false,
}

/** The autopilot on a reference that was just read. */
const begun: ProductionMoment = { ...ready, autoPilot: true, stage: 'compose', hasScripts: false, hasText: false }
const written: ProductionMoment = { ...begun, step: 'adopt', hasScripts: true }
const adopted: ProductionMoment = { ...written, step: 'export', hasText: true }

describe('on autopilot', () => {
  it.each<[string, ProductionMoment, Partial<ProductionMoment>, string | null]>([
    ['has scripts written', begun, {}, 'write'],
    ['waits for the subtitle file', begun, { waitsForSubtitles: true }, null],
    ['does not write again after a failure or a stop', begun, { step: 'adopt' }, null],
    ['takes scripts that are there', begun, { hasScripts: true }, 'adopt'],
    ['does not take one while the original is searched', written, { origMatching: true }, null],
    ['does so on the variety desk', written, { origMatching: true, rules: rulesOf('vadivuv') }, 'adopt'],
    ['leaves a missing original to the user', written, { isHeld: true }, null],
    ['exports from where it is', adopted, {}, 'export'],
    ['looks for somebody to speak first', adopted, { lacksVoices: true }, 'load-voices'],
    ['exports only once', adopted, { hasBeenSent: true }, null],
    ['leaves a failed export to the user', adopted, { canExport: false }, null],
    ['does not export a blank script', adopted, { hasText: false }, null],
    [
      'looks for pictures before it exports subtitle shorts',
      adopted,
      { rules: rulesOf('merrit'), stage: 'export' },
      'find-pictures',
    ],
    ['then exports them', adopted, { rules: rulesOf('merrit'), stage: 'export', materials: 'done' }, 'export'],
  ])('%s', (_, moment, change, action) => {
    expect(nextAction({ ...moment, ...change })).toBe(action)
  })
})

describe('by hand', () => {
  it.each<[string, Partial<ProductionMoment>, string | null]>([
    ['a confirmed remake is exported', {}, 'export'],
    ['but not a second time', { hasBeenSent: true }, null],
    ['nor while its original is searched', { origMatching: true }, null],
    ['nor on the variety desk then', { origMatching: true, rules: rulesOf('vadivuv') }, null],
    ['nor without an original, unless the user says so', { isHeld: true }, null],
    ['nor before it is confirmed', { stage: 'compose' }, null],
    ['a variety short is exported', { rules: rulesOf('vadivuv') }, 'export'],
    ['but not one that was opened again', { rules: rulesOf('vadivuv'), rmRestoredFrom: 'p' }, null],
    ['subtitle shorts wait for the user', { rules: rulesOf('merrit'), materials: 'done' }, null],
  ])('%s', (_, change, action) => {
    expect(nextAction({ ...ready, ...change })).toBe(action)
  })
})
