/*
 * Tests a working draft from opening to undo, together with the edits that change its slots,
 * reference lines, texts and top text. A test opens a draft on a small made-up reference, runs
 * edits through it and reads the outcome back with get(). Drafts and histories lie in shared
 * stores under their reference, so opening the same extract again continues the earlier state,
 * while a fresh extractAt() starts anew. The rules picked by member and style decide whether slots
 * follow the reference lines or grow freely, so a case depends on both.
 */
import { describe, expect, it } from 'vitest'
import type { ReferenceExtract, ScriptVariant } from '../../../common/production/remake-script.ts'
import { draftCache, onDraftChange } from '../../production/draft/production-stores.ts'
import type { WorkspaceDraft } from '../../production/draft/working-draft.ts'
import { scriptRules } from '../script-rules.ts'
import { insertRefLine, removeRefLine, toggleRefKind } from './reference-edits.ts'
import { ScriptDraft } from './script-draft.ts'
import {
  appendLine,
  clearAllSlots,
  clearSlot,
  editSlotText,
  mergeIntoPrevious,
  placeLine,
  slotForTime,
  splitSlot,
  swapSlots,
  takeVariant,
} from './slot-edits.ts'
import { addScreenTexts } from './text-edits.ts'

/**
 * Timecodes are plain seconds here, such as '10.5', while some variants below use the '00:05'
 * form. Only the first line is marked 'na'; the rest have an empty kind, which opens as
 * 'subtitle'.
 */
function extractAt(seconds: readonly number[], more: Partial<ReferenceExtract> = {}): ReferenceExtract {
  return {
    style_id: 'movie_drama',
    title: '',
    top_text: '',
    screen_texts: [],
    raw: '',
    analysis: '',
    segments: seconds.map((sec, index) => ({ timecode: String(sec), text: `${index}번 줄`, kind: index ? '' : 'na' })),
    ...more,
  }
}

/**
 * Makes a new ScriptDraft on each call. Two calls with one extract thus give two objects over the
 * same stored draft and history.
 */
const open = (extract: ReferenceExtract, member = 'zorrow') => new ScriptDraft(extract, scriptRules(member, extract))
const texts = (draft: ScriptDraft) => draft.get().slots.map(({ line }) => line?.text ?? null)
const times = (draft: ScriptDraft) => draft.get().slots.map(({ sec }) => sec)
const lineTimes = (draft: ScriptDraft) => draft.get().refLines.map(({ sec }) => sec)

/**
 * Brings a text in the picture and a top text along with the lines, so taking a variant changes
 * three parts of the draft in one edit.
 */
const variantOf = (...lines: readonly (readonly [timecode: string, text: string])[]): ScriptVariant => ({
  index: 1,
  segments: lines.map(([timecode, text]) => ({ timecode, text })),
  screen_texts: [{ timecode: '00:02', kind: '강조', text: '새 글' }],
  top_text: '새 상단',
})

describe('opening a draft', () => {
  const stored: WorkspaceDraft = {
    scripts: null,
    slots: [],
    refKinds: null,
    screenTexts: [],
    topText: '',
    refLines: null,
    refDirty: false,
  }

  it('takes the marks of the reference only as long as there is no draft', () => {
    const extract = extractAt([0, 5])
    expect(open(extract).get().refKinds).toEqual(['na', 'subtitle'])
    draftCache.set(extract, stored)
    // The stored draft has null for refKinds, and the 'na' of the first line is not fetched from
    // the reference again: the existing draft wins.
    expect(open(extract).get().refKinds).toEqual(['subtitle', 'subtitle'])
  })

  it('gives every line of the reference a slot, also those the user put in', () => {
    const extract = extractAt([0, 4])
    const draft = open(extract)
    draft.edit(insertRefLine(1))
    // Emptying the slots alone leaves the inserted line in refLines. Inserting at 1 gave it second
    // 4 and pushed the old line from 4 to 8, so the rebuilt slots must read 0, 4, 8.
    draftCache.set(extract, { ...draft.get(), slots: [] })
    const reopened = open(extract)
    expect(times(reopened)).toEqual([0, 4, 8])
    expect(times(reopened)).toEqual(lineTimes(reopened))
    draftCache.set(extract, { ...draft.get(), slots: [] })
    expect(times(open({ ...extract, style_id: 'issue' }))).toEqual([])
  })
})

describe('undo', () => {
  it('takes back a whole variant at once, and what was typed only with the step before it', () => {
    const draft = open(extractAt([0, 5]))
    draft.edit(placeLine(0, '먼저', 'subtitle'))
    // type() writes without recording a step. The typed text is therefore part of the snapshot
    // taken before the variant, and has no step of its own to return to.
    draft.type(editSlotText(0, '먼저 고침'))
    const before = draft.get()
    draft.edit(takeVariant(variantOf(['0', '하나'], ['5', '둘'])))
    expect(draft.get()).toMatchObject({ topText: '새 상단', screenTexts: [{ text: '새 글' }] })
    draft.undoStep()
    expect(draft.get()).toEqual(before)
    draft.redoStep()
    expect(texts(draft)).toEqual(['하나', '둘'])
    draft.undoStep()
    // The first undo leads back to the typed text, the second straight to the empty draft. The new
    // edit that follows empties the future, which ends redoing.
    draft.undoStep()
    expect(texts(draft)).toEqual([null, null])
    draft.edit(placeLine(1, '새 길', 'na'))
    expect(draft.canRedo()).toBe(false)
  })

  it('goes back fifty steps, and outlasts the workspace', () => {
    const extract = extractAt([0])
    const draft = open(extract)
    // The 51 edits record the empty draft and then the texts 1 to 50. The cap drops the oldest
    // snapshot, the empty one, so undoing ends at '1'.
    for (let step = 1; step <= 51; step += 1) draft.edit(placeLine(0, `${step}`, 'na'))
    const later = open(extract)
    while (later.canUndo()) later.undoStep()
    expect(texts(later)).toEqual(['1'])
  })

  it('tells who saves of every change, and records none where nothing changed', () => {
    const extract = extractAt([0, 5])
    const draft = open(extract)
    let heard = 0
    const leave = onDraftChange(() => {
      heard += 1
    })
    // Each of these hands back the very draft it was given: place 2 doesn't exist, slot 0 is
    // empty, and nothing stands before slot 0. edit() compares by identity, so an equal copy would
    // count as a change.
    for (const nothing of [placeLine(2, '밖', 'na'), clearSlot(0), swapSlots(0, 1), mergeIntoPrevious(0)]) {
      draft.edit(nothing)
    }
    expect([heard, draft.canUndo()]).toEqual([0, false])
    draft.edit(toggleRefKind(0))
    draft.undoStep()
    expect(heard).toBe(2)
    // Listeners are shared by the whole window; without leaving, this one would go on counting the
    // changes of later tests.
    leave()
  })
})

describe('the lines of the reference', () => {
  // The new line takes the time of the one it pushes back, and later lines move by the gap before
  // it, by at least one second. At 2 in 0, 4, 10, 12 the gap is 6, so 10 and 12 become 16 and 18.
  // After the last line, it stands 3 seconds later.
  it.each([
    ['between two, at the time of the later one', [0, 4, 10, 12], 2, [0, 4, 10, 16, 18]],
    ['a second apart at least', [10, 10.5], 1, [10, 10.5, 11.5]],
    ['after the last one', [30], 1, [30, 33]],
    ['before the first one', [4], 0, [4, 8]],
  ])('takes a new line in %s', (_case, seconds, index, expected) => {
    const draft = open(extractAt(seconds))
    draft.edit(insertRefLine(index))
    expect([times(draft), lineTimes(draft)]).toEqual([expected, expected])
    expect(draft.get().refKinds).toHaveLength(expected.length)
    // Removing the line must also give the later ones their old times back, otherwise an insertion
    // and a removal would leave the script shifted.
    draft.edit(removeRefLine(index))
    expect([times(draft), lineTimes(draft)]).toEqual([seconds, seconds])
  })
})

describe('the final script', () => {
  const slots = (...known: readonly (readonly [sec: number | null, filled: boolean])[]) =>
    known.map(([sec, filled]) => ({ sec, origSec: sec, line: filled ? ({ text: 'x', kind: 'na' } as const) : null }))

  // The cases follow the order of the search: own place if its time matches, a free slot of that
  // time, a taken one, the nearest, and at last the own place. For second 7, the slots at 5 and 9
  // are both 2 away, and the earlier one stays because only a smaller distance replaces it.
  it.each([
    ['its own place', slots([0, false], [5, false]), 5, 1, 1],
    ['the first of two that are equally near', slots([0, false], [5, false], [9, false]), 7, 0, 1],
    ['the free one of the same time', slots([0, false], [5, true], [5, false]), 5, 0, 2],
    ['the first of the same time when all are taken', slots([0, false], [5, true], [5, true]), 5, 0, 1],
    ['the last one beyond the end', slots([0, false], [5, false]), null, 7, 1],
    ['its own place where no slot has a time', slots([null, false], [null, false]), 5, 1, 1],
  ])('finds %s for a line', (_case, known, sec, index, expected) => {
    expect(slotForTime(known, sec, index)).toBe(expected)
  })

  it('splits and joins lines together with their places in the reference', () => {
    const draft = open(extractAt([0, 5]))
    draft.edit(placeLine(0, '[NA] 앞말 뒷말', 'na'))
    // The caret at 2 leaves '앞말' before it, and the space that starts the rest is trimmed. The
    // second half needs a reference line of its own, which moves the old one from 5 to 10.
    draft.edit(splitSlot(0, 2))
    expect([texts(draft), times(draft)]).toEqual([
      ['앞말', '뒷말', null],
      [0, 5, 10],
    ])
    draft.edit(mergeIntoPrevious(1))
    expect([texts(draft), lineTimes(draft)]).toEqual([
      ['앞말 뒷말', null],
      [0, 5],
    ])
    // A line of the reference itself stays when its slot is emptied.
    draft.edit(placeLine(1, '끝', 'subtitle'))
    draft.edit(mergeIntoPrevious(1))
    expect([texts(draft), lineTimes(draft)]).toEqual([
      ['앞말 뒷말 끝', null],
      [0, 5],
    ])
  })

  it('moves a line to an empty place and exchanges two', () => {
    const draft = open(extractAt([0, 5, 9]))
    draft.edit(placeLine(0, '가', 'na'))
    // The first swap is a move, as slot 2 is empty; the second exchanges two lines. Times belong
    // to the slots and stay where they are.
    draft.edit(swapSlots(0, 2))
    draft.edit(placeLine(0, '나', 'na'))
    draft.edit(swapSlots(0, 2))
    expect([texts(draft), times(draft)]).toEqual([
      ['가', null, '나'],
      [0, 5, 9],
    ])
    draft.edit(clearAllSlots)
    expect(times(draft)).toEqual([0, 5, 9])
  })

  it('grows freely for issues and shopping, and holds narration alone', () => {
    const draft = open(extractAt([0, 5], { style_id: 'shopping' }), 'shoppd')
    draft.edit(appendLine(3, '[영상] 하나'))
    draft.edit(appendLine(6, '둘'))
    draft.edit(clearSlot(0))
    // Fills the slot just emptied, so the line stands at 3 and the 9 is not used. Splitting at
    // caret 0 then leaves an empty head at 6, and merging joins '둘' back into it without a leading
    // space.
    draft.edit(appendLine(9, '셋'))
    draft.edit(splitSlot(1, 0))
    draft.edit(mergeIntoPrevious(2))
    expect(draft.get().slots).toEqual([
      { sec: 3, origSec: null, line: { text: '셋', kind: 'na' } },
      { sec: 6, origSec: null, line: { text: '둘', kind: 'na' } },
    ])
    draft.edit(takeVariant(variantOf(['7', '[대사] 새로'])))
    expect(draft.get().slots).toEqual([{ sec: 7, origSec: null, line: { text: '새로', kind: 'na' } }])
    draft.edit(clearAllSlots)
    expect(draft.get().slots).toEqual([])
  })

  it.each([
    ['zorrow', ['na', 'subtitle', 'subtitle']],
    ['merrit', ['subtitle', 'subtitle', 'subtitle']],
  ])('takes a variant with the marks that %s uses, each line in a place of its own time', (member, kinds) => {
    const draft = open(extractAt([0, 5, 10]), member)
    // The lines come out of order on purpose. The third has second 5 but place 2, whose time is
    // 10, so the search by time puts it into slot 1.
    draft.edit(takeVariant(variantOf(['00:00', '[NA] 하나'], ['00:10', '대사: 셋'], ['00:05', '둘'])))
    expect(texts(draft)).toEqual(['하나', '둘', '셋'])
    expect(draft.get().slots.map(({ line }) => line?.kind)).toEqual(kinds)
  })

  it('takes a variant past the lines that the user put in since it was written', () => {
    const draft = open(extractAt([0, 5, 10]))
    draft.edit(insertRefLine(1))
    draft.edit(placeLine(1, '내 줄', 'subtitle'))
    // The inserted line now stands at 5, and the old lines at 5 and 10 have moved to 10 and 15.
    // Matching by present times would put '둘' over the user's line; the search leaves that line
    // out and compares original times.
    draft.edit(takeVariant(variantOf(['0', '하나'], ['5', '둘'], ['10', '셋'])))
    expect(texts(draft)).toEqual(['하나', '내 줄', '둘', '셋'])
  })

  it('keeps one text in the picture for each time, in the order of time', () => {
    const draft = open(extractAt([0]))
    const text = (timecode: string, words: string) => ({ timecode, kind: '강조', text: words })
    draft.edit(addScreenTexts([text('00:09', '뒤'), text('00:01', '앞')]))
    // The same timecode replaces the earlier entry. Order comes from comparing timecodes as
    // strings, which suits these because they are padded to the same width.
    draft.edit(addScreenTexts([text('00:09', '새 뒤')]))
    expect(draft.get().screenTexts).toEqual([text('00:01', '앞'), text('00:09', '새 뒤')])
  })
})
