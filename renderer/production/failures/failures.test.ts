import { expect, it } from 'vitest'
import { humanizeTaskError, taskErrorText } from '../../kit/texts/task-errors.ts'
import { pictureSource, readingSource } from './asked-source.ts'
import { explainMatchFailure } from './match-failure.ts'

const stopped = { text: '중단했어요 — 언제든 다시 맡길 수 있어요.', aborted: true }

it.each([
  [
    new Error("Error invoking remote method 'x': Error: HTTP 429"),
    {
      text: '지금 AI 쪽이 붐벼서 거절됐어요 — 1~2분 뒤 다시 맡겨 주세요.',
      detail: 'HTTP 429',
      aborted: false,
    },
  ],
  [
    'read timed out after ENOENT',
    {
      text: '시간이 너무 오래 걸려서 멈췄어요 — 다시 맡기면 이미 받아 둔 재료부터 이어 가요.',
      detail: 'read timed out after ENOENT',
      aborted: false,
    },
  ],
  ['cancelled by user', stopped],
  [
    'ERROR: [youtube] abc: Sign in to confirm you’re not a bot (HTTP 429)',
    { text: expect.stringContaining('유튜브가 지금 이 컴퓨터에서'), detail: expect.anything(), aborted: false },
  ],
  [
    'request canceled while waiting for connection',
    { text: expect.stringContaining('인터넷 연결이 끊겨서'), detail: expect.anything(), aborted: false },
  ],
  [{ message: '사용자가 멈춤 (-32099)' }, stopped],
  [new Error('cancel 단추를 못 찾았어요'), { text: 'cancel 단추를 못 찾았어요', aborted: false }],
])('explains %s', (failure, info) => {
  expect(humanizeTaskError(failure)).toEqual(info)
})

it('shows support what nobody can explain, cut where it gets long', () => {
  const { text, aborted } = taskErrorText('x'.repeat(401))
  expect(text).toMatch(/^문제가 생겨서 멈췄어요 — .*\n자세한 내용: x{400}…$/)
  expect(aborted).toBe(false)
  expect(taskErrorText(undefined).text).not.toContain('\n')
})

it.each([
  [null, 'none', '원본을 못 찾아서 여기서 멈췄어요.', /Nolwen 팀장/],
  ['  ', 'none', '원본을 못 찾아서 여기서 멈췄어요.', /Nolwen 팀장/],
  [
    'Sign in to confirm you’re not a bot',
    'blocked',
    '레퍼런스 영상을 못 읽어서 멈췄어요.',
    /\(~\\\.kestrelby\\cookies\.txt\)/,
  ],
  ['yt-dlp audio download failed', 'fetch', '레퍼런스 영상을 못 받아와서 멈췄어요.', /잠시 뒤 「다시 찾기」/],
  [
    ': Error: 색인이 깨졌어요',
    'other',
    '원본을 못 찾아서 여기서 멈췄어요.',
    /^원본 찾기가 실패했어요 — 색인이 깨졌어요$/,
  ],
  ['ENOSPC: no space left on device', 'other', '원본을 못 찾아서 여기서 멈췄어요.', /저장 공간이 부족해서/],
])('says why there is no original: %s', (error, kind, title, text) => {
  expect(explainMatchFailure(error)).toMatchObject({ kind, title, text: expect.stringMatching(text) })
})

it('blames whoever refused', () => {
  const texts = ['HTTP Error 403: Forbidden', 'Gemini 429', 'HTTP 401'].map(
    (failure) => taskErrorText(failure, readingSource(failure)).text,
  )
  expect(texts.map((text) => text.split(' ')[0])).toEqual(['유튜브가', '지금', '로그인이'])
  expect(['invalid api key', 'HTTP 401'].map(pictureSource)).toEqual(['ai', 'company'])
  const ownFailures = [
    'The runner exited before it answered (exit code 3).',
    "EROFS: read-only file system, mkdir '/home/a/Documents'",
  ].map((failure) => taskErrorText(failure, 'video').text)
  expect(ownFailures.join()).not.toContain('유튜브')
})
