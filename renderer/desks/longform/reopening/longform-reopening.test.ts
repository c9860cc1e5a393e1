import { describe, expect, it } from 'vitest'
import { decideProjectLanding } from '../../../longform/reopening/longform-landing.ts'
import { revoiceCostText, revoiceDecision } from '../../../longform/reopening/revoicing.ts'
import { openWarningsDialog, resumeButton } from '../../../office/projects/reopen-texts.ts'
import { openedProjectForTests as opened } from '../../../production/reopening/opened-project-for-tests.ts'
import { chatProjectLanding } from '../../chat-pd/chat-landing.ts'
import { restoredLongformState } from './restored-longform.ts'

const result = {
  draftName: '겨울_초안',
  durationSec: 61,
  blocks: 12,
  subtitles: 80,
  thumbnails: ['thumbnail.png', '../secret.png', 'thumbnail_2.png'],
  packagingRel: '../packaging.json',
  titles: ['겨울'],
  warnings: [],
  scriptUsd: 0.5,
  invoice: { ttsUsd: 0 },
}
const run = (status: string, more = {}) => ({ status, editor: 'capcut', startedAt: '2026-01-05T03:00:00Z', ...more })
const made = run('ok', { result })

describe('what a longform project comes back as', () => {
  const gib = 1024 ** 3
  it.each([
    ['a script that was never written down', { write: { status: 'running' } }, {}, { reason: 'no_script_yet' }],
    ['half a script', { write: { status: 'running', filesAt: 'x' } }, { files: {} }, { reason: 'no_script_yet' }],
    ['a folder without its files', { runs: [made] }, { files: { plan: 'unknown' } }, { reason: 'files_missing' }],
    [
      'an interrupted write',
      { write: { status: 'running', filesAt: 'x' }, runs: [made] },
      {},
      { finished: null, notice: { action: 'write_interrupted' } },
    ],
    [
      'a video that was made since the write was cut off',
      { write: { status: 'running', startedAt: '2026-01-04T03:00:00Z', filesAt: 'x' }, runs: [made] },
      {},
      { finished: { status: 'ok' }, notice: null },
    ],
    [
      'a finished video',
      { runs: [made] },
      {},
      { finished: { status: 'ok' }, banner: null, notice: null, reassembleInstead: false },
    ],
    ['a video whose next try failed', { runs: [run('failed'), made] }, {}, { banner: '마지막 다시 조립은 실패됐어요' }],
    [
      'a video whose next try was cut off',
      { runs: [run('running'), made] },
      {},
      { banner: '마지막 다시 조립은 중단됐어요' },
    ],
    [
      'a video whose Premiere project is gone',
      { runs: [{ ...made, editor: 'premiere' }], source: { sizeBytes: 1.5 * gib } },
      {},
      { reassembleInstead: true, reassembleNote: '캡컷에 새 프로젝트가 하나 더 생겨요(+약 1.5GB).' },
    ],
    [
      'a run that the user stopped',
      { runs: [run('aborted')] },
      {},
      { notice: { action: 'resume', body: '직접 멈춘 제작이에요' } },
    ],
    ['a script without a run', {}, {}, { notice: { action: 'assemble', body: null }, reassembleNote: null }],
    [
      'an adopted folder',
      { source: { sizeBytes: 500 } },
      { manifest: { origin: { type: 'adopted' } } },
      { reassembleNote: '예전에 만든 프로젝트예요 — 다시 조립하면 캡컷에 새 초안이 하나 더 생겨요(+1MB)' },
    ],
  ] as const)('%s', (_, state, more, landing) => {
    expect(decideProjectLanding(opened(state, more))).toMatchObject(landing)
  })

  it('shows the finished video, with paths to nothing outside its folder', () => {
    const project = opened(
      { runs: [made], pinned: { voiceId: 'clone:a' } },
      {
        dir: 'D:\\work\\1\\',
        manifest: { machineLocal: { draftPath: 'D:\\drafts\\a', projectPath: 'D:\\gone.prproj' } },
      },
    )
    const landing = decideProjectLanding(project)
    if (landing.kind !== 'land') expect.fail()
    const state = restoredLongformState(landing, project, 7)
    expect(state).toMatchObject({ stage: 'result', pct: 100, lfPhase: 'done', lfOpenToken: 't1', lfRestoredAt: 7 })
    expect(state.lfRestore).toMatchObject({
      mode: 'edit',
      pinned: { voiceId: 'clone:a', ttsSpeed: null },
      imported: false,
    })
    expect(state.lfResult).toMatchObject({
      draftPath: 'D:\\drafts\\a',
      thumbnails: ['D:\\work\\1\\thumbnail.png', 'D:\\work\\1\\thumbnail_2.png'],
      packagingPath: null,
    })
    expect(state.lfResult?.projectPath).toBeNull()
  })
})

describe('what the chat PD says of it', () => {
  const messages = (...project: Parameters<typeof opened>) => {
    const landing = chatProjectLanding(opened(...project))
    return landing.kind === 'land' ? landing.session : expect.fail()
  }

  it('shows the figures and opens the editor', () => {
    const { msgs, phase } = messages({ runs: [made], write: { usd: 0.5, endedAt: '2026-01-05T03:00:00Z' } })
    expect(phase).toBe('done')
    expect(msgs).toEqual([
      { who: 'sys', text: '지난 프로젝트를 열었어요(01/05) — 「일본의 겨울」' },
      {
        who: 'pd',
        text: '캡컷 초안으로 만들어 둔 편이에요 (그때 기준).',
        rows: [
          ['영상 길이', '1분 1초'],
          ['컷', '12컷'],
          ['자막', '80줄'],
          ['이번 편 비용', '약 675원 (대본 약 675원 · 목소리 무료)'],
          ['대본 값', '이미 냄 · 01/05'],
        ],
        buttons: [{ label: '🎬 캡컷 열기', action: 'open' }],
      },
    ])
  })

  it('does not call a video free whose script cost nobody knows what', () => {
    const rows = messages({ runs: [made], write: { usd: null } }).msgs?.[1]?.rows
    expect(rows).toContainEqual(['이번 편 비용', '— (대본 — · 목소리 무료)'])
  })

  it('offers what can be done, and nothing else', () => {
    const labels = (...project: Parameters<typeof opened>) =>
      messages(...project)
        .msgs?.at(-1)
        ?.buttons?.map(({ label }) => label)
    const gone = { machineLocalValid: { draft: false, project: false } }
    const { source: _, ...withoutSource } = opened({}).files
    expect(messages({ runs: [made] }, gone).msgs?.[1]?.text).toContain('이름 「겨울_초안」')
    expect(labels({ runs: [made] }, gone)).toEqual(['↻ 이어서 만들기'])
    expect(labels({ runs: [made] }, { ...gone, mode: 'view' })).toBeUndefined()
    const waysToSource = ['내 파일 지정', '원본 다시 받기']
    expect(labels({ runs: [run('failed')] }, { files: withoutSource })).toEqual(waysToSource)
    expect(labels({ runs: [made] }, { files: withoutSource })).toEqual(['🎬 캡컷 열기', ...waysToSource])
    const resumed = messages({ runs: [run('failed')] })
    expect([resumed.resumeDir, resumed.msgs?.[0]?.buttons]).toEqual(['/jobs/marlo/1', [resumeButton]])
    const locked = messages({ runs: [run('failed')] }, { mode: 'view' })
    expect([locked.resumeDir, locked.msgs?.[0]?.buttons]).toEqual([null, undefined])
  })
})

it('names no price for a voice that nobody knows one of', () => {
  expect([1, 0].map((usd) => revoiceCostText(40, usd))).toEqual([
    '이미 만든 목소리 40줄을 다시 만들어야 해요(약 ₩1,350).',
    '이미 만든 목소리 40줄을 다시 만들어야 해요.',
  ])
})

it('asks once for each thing that is not as it was', () => {
  expect(openWarningsDialog(['migrate', 'migrate', 'degraded'])).toMatchObject({
    title: '프로젝트 정보 일부를 읽지 못했어요',
    description: [
      '예전 버전 앱에서 만든 프로젝트라 지금 형식으로 바꿔 읽었어요.',
      '일부 정보를 읽지 못해 기본값으로 채웠어요.',
      '읽은 것만으로 열까요?',
    ].join('\n'),
  })
})

it.each([
  ['a free voice', { provider: 'fishaudio' }, { ask: false, remainderOnly: false }],
  ['a paid voice', { provider: 'elevenlabs' }, { ask: true, paidChanges: true }],
  ['another voice than back then', { voiceId: 'clone:b' }, { ask: true, pinnedDiffers: true }],
  ['the same speed, as computers count', { speed: 1.1000001 }, { ask: false }],
  ['only lines that have no voice yet', { plan: { changedLines: 0, missingLines: 3 } }, { remainderOnly: true }],
])('asks about voices: %s', (_, request, decision) => {
  const pinned = {
    voiceId: 'clone:a',
    voiceProvider: null,
    ttsSpeed: 1.1,
    ttsEngine: null,
    editor: 'capcut',
    targetMinutes: null,
  } as const
  const plan = { changedLines: 2, missingLines: 0 }
  const usual = { plan, provider: 'local', voiceId: 'clone:a', speed: 1.1, engine: null, pinned }
  expect(revoiceDecision({ ...usual, ...request })).toMatchObject(decision)
})
