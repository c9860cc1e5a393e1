// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { createHandDrivenTimers } from '../../../../common/hand-driven-timers.ts'
import { createDesktopDouble } from '../../../kit/service/desktop-double.ts'
import { resumeFromHistory } from '../engine/taking-up.ts'
import { newWizardContext } from '../engine/wizard-context.ts'
import { fillCut, keepSaving, openCutEditor, writeCut } from './cut-editor.ts'
import { placeFreeNarration } from './short-timeline.ts'
import { formatMmSsMs } from './storyboard-rows.ts'

// Each row has the wanted time, the cuts as start and end, and the expected place. In the first
// row 2.2 is the second cut's start less the 3 given to the function (5.2 - 3); in the last, 2 - 3
// would fall below zero and the place is 0.
test.each([
  [
    4,
    [
      [0, 5],
      [5.2, 10],
    ],
    2.2,
  ],
  [3, [[2, 6]], 6],
  [2.5, [[2, 6]], 0],
] as const)('a narration wanted at %d s finds its place beside the cuts', (wanted, cuts, place) => {
  expect(placeFreeNarration(wanted, 3, cuts, 20)).toBeCloseTo(place)
})

// There is no hour part: 62 minutes are 3720 seconds, which leaves 5.25.
test('long shorts keep counting minutes', () => expect(formatMmSsMs(3725.25)).toBe('62:05.250'))

// The second work is taken up before the first editor closes, so the closing save must go by the
// editor's own analysis and not by what the wizard holds at that moment.
test('the last words go into the work they belong to, though another is opened at once', async () => {
  const saved: [string, unknown][] = []
  const { desktop } = createDesktopDouble({
    historySaveEdits: (id, edits) => {
      saved.push([id, edits])
      return { id }
    },
  })
  const timers = createHandDrivenTimers()
  const wizard = newWizardContext({ bridge: desktop, timers, confirm: async () => true, owner: () => '' })
  const sessionOf = (id: string) => ({
    entry: {
      id,
      mode: 'A',
      title: id,
      source_url: '',
      status: 'editing',
      short_count: 1,
      cut_count: 1,
      created_at: '',
      updated_at: '',
    },
    analysis: { analysis_id: id, mode: 'A', subtitles: [{ cut_id: 'c', original_text: '가'.repeat(20) }] },
    edits: {},
  })
  resumeFromHistory(wizard, sessionOf('first'))
  const { produce } = wizard.store.get()
  if (produce.kind !== 'analyzed') throw new Error('nothing to edit')
  const editor = openCutEditor(wizard, produce)
  const close = keepSaving(editor)
  fillCut(editor, 'c')
  // The cut has no suggested text, so it is filled with the first 16 of its 20 original
  // characters.
  expect(editor.store.get().shorts[0]?.subtitles[0]?.user_text).toBe('가'.repeat(16))
  writeCut(editor, 'c', '그날 밤')
  resumeFromHistory(wizard, sessionOf('second'))
  close()
  await timers.advance(1_000)
  // Exactly one save may arrive once the timers have run, with the last text typed and under the
  // first id.
  expect(saved).toEqual([['first', { shorts: editor.store.get().shorts }]])
})
