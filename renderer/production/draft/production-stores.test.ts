import { expect, it, vi } from 'vitest'
import { endAll } from '../../../common/end-all.ts'
import { runAccountResets } from '../../kit/account/account-resets.ts'
import {
  notifyDraftListeners,
  onDraftChange,
  referenceFirstFrame,
  remakeSrtByMember,
  remakeSrtWindowsByMember,
  rememberSrtWindows,
  resetRemakeSrt,
} from './production-stores.ts'

const extract = { style_id: '', title: '', top_text: '', segments: [], screen_texts: [], raw: '', analysis: '' }
const match = (...ranges: (readonly [number, number])[]) => ({
  segments: ranges.map((original_range) => ({ original_range })),
  match_coverage: 1,
  unmatched_ranges: [],
  verdict: 'confident' as const,
  found_by: null,
  duration_ms: 0,
})

it('tells every listener of a changed draft, whatever the others do', () => {
  vi.spyOn(console, 'warn').mockImplementation(() => undefined)
  const heard: string[] = []
  const ends = [
    onDraftChange(() => {
      throw new Error('no room left')
    }),
    onDraftChange(() => {
      heard.push('one')
      ends[1]?.()
    }),
    onDraftChange(() => heard.push('two')),
  ]
  notifyDraftListeners(extract)
  notifyDraftListeners(extract)
  expect(heard).toEqual(['one', 'two', 'two'])
  endAll(ends)
})

it('keeps the matched stretches of an original until its subtitle file changes', () => {
  rememberSrtWindows('zorrow', match([1, 2], [5, 9]))
  rememberSrtWindows('zorrow', match())
  expect(remakeSrtWindowsByMember.get('zorrow')).toEqual([
    [1, 2],
    [5, 9],
  ])
  resetRemakeSrt('zorrow', null)
  expect([...remakeSrtWindowsByMember]).toEqual([])
  runAccountResets()
  expect([...remakeSrtByMember]).toEqual([])
})

it('fetches the picture of a reference once, and again after a failure', async () => {
  const modeCRemakeExtractFrame = vi
    .fn()
    .mockRejectedValueOnce(new Error('offline'))
    .mockResolvedValue({ mime_type: 'image/png', image_b64: 'AAAA' })
  const source = { modeCRemakeExtractFrame }
  await expect(referenceFirstFrame(source, 'u')).rejects.toThrow('offline')
  expect(await referenceFirstFrame(source, 'u')).toBe('data:image/png;base64,AAAA')
  await referenceFirstFrame(source, 'u')
  expect(modeCRemakeExtractFrame.mock.calls).toEqual([[{ url: 'u', time_sec: 3 }], [{ url: 'u', time_sec: 3 }]])
})
