import { describe, expect, it } from 'vitest'
import type { ReferenceExtract } from '../../../common/production/remake-script.ts'
import {
  composeDegraded,
  initialSlots,
  parseDraft,
  reconcileDraft,
  restoreDraft,
  serializeDraft,
} from './production-draft.ts'
import { draftCache } from './production-stores.ts'
import type { DraftSlot, RefLine, WorkspaceDraft } from './working-draft.ts'

function extractOf(segments: number, style_id = 'viral'): ReferenceExtract {
  return {
    style_id,
    title: '편의점 앞에서',
    top_text: '',
    segments: Array.from({ length: segments }, (_, index) => ({
      timecode: `00:0${index}`,
      text: `${index}`,
      kind: '',
    })),
    screen_texts: [],
    raw: '',
    analysis: '',
  }
}

const slot = (text?: string): DraftSlot => ({ sec: 1, origSec: null, line: text ? { text, kind: 'na' } : null })
const line = (text: string): RefLine => ({ text, sec: 1, origSec: 1, origin: 'user', delta: 2 })

const draft: WorkspaceDraft = {
  scripts: { variants: [], titles: ['제목'], raw: '' },
  slots: [slot('첫 줄'), slot()],
  refKinds: ['na', 'subtitle'],
  screenTexts: [{ timecode: '00:01', kind: 'top', text: '화면' }],
  topText: '윗글',
  refLines: [{ ...line('하나'), tcRaw: '00:01' }, line('둘')],
  refDirty: true,
}

describe('the stored form', () => {
  it('brings a working draft back as it was', () => {
    const extract = extractOf(2)
    expect(serializeDraft(extract)).toBeNull()
    draftCache.set(extract, draft)
    const stored: unknown = JSON.parse(JSON.stringify(serializeDraft(extract)))
    const parsed = parseDraft(stored)
    expect(parsed).toEqual({ v: 1, ...draft })
    const reopened = extractOf(2)
    if (parsed) expect(restoreDraft(reopened, parsed)).toMatchObject({ slots: draft.slots, degraded: false })
    expect(JSON.stringify(serializeDraft(reopened))).toBe(JSON.stringify(stored))
  })

  it('drops what it does not know, and refuses what is not whole', () => {
    const whole = { v: 1, ...draft }
    const { refDirty: _, ...withoutFlag } = whole
    expect(parseDraft({ ...whole, later: 1, slots: [{ ...slot('가'), later: 1 }] })).toEqual({
      ...whole,
      slots: [slot('가')],
    })
    const broken = [
      null,
      [],
      { ...whole, v: '1' },
      { ...whole, v: 2 },
      withoutFlag,
      { ...whole, scripts: {} },
      { ...whole, slots: [{ sec: 1, line: null }] },
      { ...whole, slots: [{ ...slot(), sec: Number.NaN }] },
      { ...whole, refKinds: ['voice'] },
      { ...whole, refLines: [{ ...line('가'), tcRaw: 3 }] },
    ]
    expect(broken.map(parseDraft)).toEqual(broken.map(() => null))
  })
})

describe('a draft on the reference it is opened with', () => {
  const lines = (count: number) => Array.from({ length: count }, (_, index) => line(`${index}`))
  const slots = (count: number, text?: string) => Array.from({ length: count }, () => slot(text))

  it.each([
    ['more lines than the reference has', { refLines: lines(4), slots: slots(4, '글') }, [4, 4], false],
    ['empty slots that no longer fit', { refLines: lines(4), slots: slots(3) }, [4, 3], false],
    ['written slots that no longer fit', { refLines: lines(4), slots: slots(2, '글') }, [4, 3], true],
    ['fewer lines than the reference has', { refLines: lines(2), slots: slots(3) }, [3, 3], true],
    ['kinds that no longer fit', { refLines: null, slots: slots(3, '글'), refKinds: ['na'] }, [3, 3], true],
  ] as const)('%s', (_, stored, counts, degraded) => {
    const extract = extractOf(3)
    const compose = { v: 1, ...draft, refKinds: null, ...stored }
    const opened = reconcileDraft(extract, compose)
    expect([opened.refLines.length, opened.slots.length]).toEqual(counts)
    expect([opened.degraded, composeDegraded({ extract, compose })]).toEqual([degraded, degraded])
  })

  it('keeps freely written scripts whatever their length', () => {
    const extract = extractOf(3, 'issue')
    expect(initialSlots(extract)).toEqual([])
    expect(reconcileDraft(extract, { ...draft, refKinds: null, refLines: null, slots: slots(9, '글') })).toMatchObject({
      slots: slots(9, '글'),
      degraded: false,
    })
  })

  it('says so when the stored one can’t be read at all', () => {
    expect(composeDegraded({ extract: extractOf(1), compose: { v: 2 } })).toBe(true)
    expect(composeDegraded({ extract: extractOf(1), compose: null })).toBe(false)
  })
})
