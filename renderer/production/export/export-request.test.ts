import { expect, it } from 'vitest'
import { buildRemakeExportRequest, type RemakeExportInput } from './export-request.ts'

const bare = { url: 'https://example.com/short', lines: ['하나', '둘'], draftName: 'remake', workDir: '/work' }
const bareRequest = { url: bare.url, lines: bare.lines, draft_name: 'remake', work_dir: '/work' }
const tts = { provider: 'local', voice: 'clone:A', apiKey: '', speed: 1.1, naLineIndices: [1] }
const spoken = { tts_provider: 'local', tts_voice: 'clone:A', tts_speed: 1.1, na_line_indices: [1] }
const clip = {
  source: 'private' as const,
  file_path: '/a.mp4',
  start_sec: 1,
  end_sec: 2,
  shorts_start: 0,
  shorts_end: 1,
}

it.each<[string, Partial<RemakeExportInput>, object]>([
  ['nothing more', {}, {}],
  [
    'fields that carry nothing',
    {
      layout: null,
      screenTexts: [],
      topText: '  ',
      lineRefSecs: [0],
      lineRefTexts: ['', ' '],
      subtitleExactTiming: false,
      tts: { ...tts, naLineIndices: [] },
      cutMedia: [],
      unmatchedRanges: [[1, 2]],
    },
    {},
  ],
  ['a title with its blanks', { topText: ' 제목 ' }, { top_text: ' 제목 ' }],
  [
    'lists with one entry for each line',
    { lineRefSecs: [0, null], lineRefTexts: ['', '말'] },
    { line_ref_secs: [0, null], line_ref_texts: ['', '말'] },
  ],
  ['a voice without a key', { tts }, spoken],
  ['a voice with a key', { tts: { ...tts, apiKey: 'handle' } }, { ...spoken, tts_api_key: 'handle' }],
  [
    'originals with their gaps, and the style as it is',
    { originalClips: [clip], unmatchedRanges: [[1, 2]], style: { final_cut_zoom: 1.5 } },
    { original_clips: [clip], unmatched_ranges: [[1, 2]], final_cut_zoom: 1.5 },
  ],
])('sends %s', (_what, given, expected) => {
  expect(buildRemakeExportRequest({ ...bare, ...given })).toStrictEqual({ ...bareRequest, ...expected })
})

it('keeps what was asked when the caller changes its lists later', () => {
  const lines = ['하나']
  const request = buildRemakeExportRequest({ ...bare, lines, lineRefSecs: [1] })
  lines.push('둘')
  expect(request.lines).toEqual(['하나'])
})
