import { expect, it } from 'vitest'
import { matchOf } from '../../../production/matching/search-results-for-tests.ts'
import { buildWizardExportRequest, type ConfirmedRemake, type WizardSession } from './wizard-export-request.ts'

const tts = { provider: 'google', voice: 'Kore', apiKey: '', speed: 1, naLineIndices: [0] }
const clip = {
  source: 'private',
  file_path: '/a.mp4',
  start_sec: 1,
  end_sec: 2,
  shorts_start: 0,
  shorts_end: 1,
} as const
const remake: ConfirmedRemake = {
  url: 'https://example.com/short',
  extract: { title: '' },
  screenTexts: [],
  topText: '제목',
  tts: null,
  origClips: [clip],
}
const script = { lines: ['하나'], workDir: '/work', layout: null }

const request = (plan: ConfirmedRemake['tts'], saved: string | null = null, more: Partial<WizardSession> = {}) => {
  const bridge = { getTtsApiKey: async () => saved }
  const session = { bridge, remake: { ...remake, tts: plan }, original: null, geminiKey: ' gemini ', ...more }
  return buildWizardExportRequest(session, script)
}

it('sends what was confirmed, with the gaps of its original', async () => {
  const original = matchOf([], { unmatched_ranges: [[2, 3]] })
  expect(await request(null, null, { original })).toStrictEqual({
    url: remake.url,
    lines: ['하나'],
    draft_name: 'remake',
    work_dir: '/work',
    top_text: '제목',
    original_clips: [clip],
    unmatched_ranges: [[2, 3]],
  })
  await expect(request(null, null, { remake: null })).rejects.toThrow('확정된 리메이크 작업이 없습니다.')
})

it.each([
  ['the plan itself', { ...tts, apiKey: 'own' }, null, 'own'],
  ["the wizard's Gemini key", tts, null, 'gemini'],
  ['the key that is saved for the service', { ...tts, provider: 'typecast' }, 'saved', 'saved'],
  ['nowhere for the engine on this computer', { ...tts, provider: 'local' }, 'saved', undefined],
])('takes the key of the voice from %s', async (_where, plan, saved, key) => {
  expect((await request(plan, saved)).tts_api_key).toBe(key)
})

it('sends no narration that nobody could speak', async () => {
  await expect(request({ ...tts, provider: 'typecast' })).rejects.toThrow('나레이션 음성 API 키를 찾을 수 없어요')
})
