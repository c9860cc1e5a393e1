import { describe, expect, it } from 'vitest'
import type { ExportTargetProgress } from '../../../common/production/export-progress.ts'
import type { ReferenceExtract } from '../../../common/production/remake-script.ts'
import { insertRefLine } from '../draft/reference-edits.ts'
import { ScriptDraft } from '../draft/script-draft.ts'
import { placeLine } from '../draft/slot-edits.ts'
import { scriptRules } from '../script-rules.ts'
import { exportPayload } from './export-payload.ts'
import { latestFailure } from './export-situation.ts'
import { premiereOpenAction } from './open-result.ts'

const failed = (error: string, errorAt?: number): ExportTargetProgress => ({
  phase: 'idle',
  pct: 0,
  error,
  ...(errorAt !== undefined && { errorAt }),
})

describe('latestFailure', () => {
  it.each([
    ['the later one', { install: failed('a', 2), premiere: failed('b', 1) }, 'a'],
    ["Premiere's at the same moment", { install: failed('a'), premiere: failed('b') }, '프리미어 내보내기 실패: b'],
    ['none of an export that goes on', { install: { ...failed('a'), phase: 'exporting' } }, null],
    ['none', {}, null],
  ] as const)('tells %s', (_, progress, text) => {
    expect(latestFailure(progress)).toBe(text)
  })
})

it.each([
  [{ path: 'C:\\p\\film.prproj', nativeStatus: 'opened' }, '프리미어에서 열기', 'C:\\p\\film.prproj'],
  [{ path: '/p/film.prproj', nativeStatus: 'error' }, '폴더 열기', '/p'],
  [{}, '폴더 열기', ''],
] as const)('offers of %j: %s', (made, label, path) => {
  expect(premiereOpenAction(made)).toEqual({ label, path })
})

describe('exportPayload', () => {
  const open = (member: string, analysis: string) => {
    const extract: ReferenceExtract = {
      style_id: '',
      title: '',
      top_text: '',
      screen_texts: [],
      raw: '',
      analysis,
      segments: ['하나', '둘'].map((text, index) => ({ timecode: `00:0${index * 4}`, text, kind: '' })),
    }
    const rules = scriptRules(member, extract)
    const draft = new ScriptDraft(extract, rules)
    draft.edit(insertRefLine(1))
    for (const slot of [0, 1, 2]) draft.edit(placeLine(slot, `줄 ${slot}`, slot === 1 ? 'na' : 'subtitle'))
    return exportPayload({ extract, rules, draft }, null)
  }

  it('says beside each line what the reference says there, where that was analysed', () => {
    expect(open('quenna', '분석')).toMatchObject({
      lines: ['줄 0', '줄 1', '줄 2'],
      lineRefTexts: ['하나', '', '둘'],
      naLineIndices: [1],
    })
  })

  it('has pictures of its own only for subtitle shorts', () => {
    expect(Object.keys(open('zorrow', '분석')).filter((name) => /Media|Texts$/.test(name))).toEqual(['screenTexts'])
    expect(open('merrit', '')).toMatchObject({ cutMedia: [], spareMedia: [] })
  })
})
