// @vitest-environment happy-dom
import { beforeEach, describe, expect, it, vi } from 'vitest'
import type { AgentToolName, ToolReply } from '../../../../common/assistant/app-tools.ts'
import type { AssistantEdition } from '../../../../common/assistant/editions.ts'
import type { GuidelineCheck } from '../../../../common/assistant/guideline-edits.ts'
import { createHandDrivenTimers } from '../../../../common/hand-driven-timers.ts'
import { type JsonRecord, listOf, recordOf } from '../../../../common/json-fields.ts'
import { defaultLongformProfile } from '../../../../common/longform/longform-profile.ts'
import { readLongformResult } from '../../../../common/longform/longform-result.ts'
import { createDesktopDouble } from '../../../kit/service/desktop-double.ts'
import { presetsStore } from '../presets/preset-store.ts'
import { makeProductionPreset, type ProductionPreset } from '../presets/production-preset.ts'
import { answerToolCall, withdrawToolCall } from './app-tools.ts'
import type { AppToolsContext } from './app-tools-context.ts'
import { productionStore } from './production.ts'

/**
 * The blank personaName is deliberate: a video has to take that name from the profile instead. The
 * id equals the prodPreset that call sends, which ties the test conversation to this preset.
 */
const preset: ProductionPreset = {
  ...makeProductionPreset({ name: '첫 채널', channelName: '사랑방', personaName: ' ', editor: 'capcut' }, 1),
  id: 'first',
}
/**
 * Its channel name differs from the preset's, so a test can tell which of the two was used.
 */
const profile = { ...defaultLongformProfile, channelName: '말로', personaName: '말로', voiceId: 'clone:MEL-OR' }
/**
 * A probe that finds nothing missing and CapCut closed. Tests spread it and change just the field
 * they are about.
 */
const whole = { ok: true, missing: [], suggestedDraftName: '서울 첫날', capcutRunning: false }
const captions = '육성 자막 3곳이 한국어가 아니에요 — 확인해 주세요'
/**
 * The second warning is blank, and the expected reply lists only the first.
 */
const video = readLongformResult({ draftName: '서울 첫날', draftPath: '/drafts/1', warnings: [captions, ' '] })

type Answers = Parameters<typeof createDesktopDouble>[0]

/**
 * Builds a desktop double on which everything succeeds, and a context around it. Answers given by
 * a test are spread last and so replace the defaults; the edition stands both for the conversation
 * and for the desk on show.
 */
function openTools(answers: Answers = {}, edition: AssistantEdition | null = 'korea') {
  const timers = createHandDrivenTimers()
  const followPreset = vi.fn()
  const double = createDesktopDouble({
    getLongformProfile: () => profile,
    longformProbe: () => whole,
    longformExecute: () => video,
    runnerCancel: () => ({ requested: true }),
    pobbinWork: () => ({ ok: true, result: {} }),
    // Edits are accepted by default, so a test about a refused edit has to bring its own
    // pobbinView.
    pobbinView: (_method, params) => ({ ok: true, result: checkedBy(() => 'applied')(params) }),
    pobbinToolReply: () => true,
    ...answers,
  })
  const context: AppToolsContext = {
    bridge: double.desktop,
    timers,
    editionOf: () => edition,
    desk: () => edition,
    followPreset,
  }
  // The double records a call as its name followed by the arguments. This picks the calls of one
  // name, in order, and drops the name.
  const asked = (name: string) => double.calls.filter(([called]) => called === name).map(([, ...args]) => args)
  // Runs one tool call to its end and returns what the agent would read. Fields in more are spread
  // last, so a test can set its own id or folder.
  const call = async (name: AgentToolName, args: JsonRecord = {}, more: JsonRecord = {}) => {
    const id = `call-${double.calls.length}`
    await answerToolCall(context, { id, threadId: 't', cwd: '/talk', name, args, prodPreset: 'first', ...more })
    // The answer travels through the desktop's pobbinToolReply rather than as a return value, so
    // it is looked up by the call's id. Without such a reply the result is undefined.
    const [, reply] = asked('pobbinToolReply').findLast(([replied]) => replied === id) ?? []
    return reply as ToolReply
  }
  return { ...double, context, timers, followPreset, asked, call }
}

/** A guideline check in which the last edit ends as said. */
const checkedBy =
  (status: (edits: readonly unknown[]) => string) =>
  (params: unknown): GuidelineCheck => {
    // The status function sees the whole list of edits, not just the last, so a test can let the
    // outcome depend on how many there are.
    const edits = listOf(recordOf(params).edits)
    const { id, changes } = recordOf(edits.at(-1))
    const result = {
      id,
      status: status(edits),
      problems: ['두 곳에 있어요'],
      pieces: listOf(changes).map(() => 'a.md'),
    }
    // The cast is needed because status is a plain string here, wider than the type of a real
    // result.
    return { text: '', results: [result] as GuidelineCheck['results'] }
  }

/**
 * Reads the store anew on every use, so an assertion sees the state after the calls before it.
 */
const presets = () => presetsStore.get().presets

// The store outlives a single test, so it is put back before each one. The productionStore is not
// reset here, which is why a test must let its video end before the next begins.
beforeEach(() => {
  presetsStore.set({ presets: [preset], trash: [], activePresetId: 'first', presetSync: 'local' })
})

describe('a video', () => {
  // Shows the order of precedence field by field. The agent's contactEmail wins and is trimmed;
  // its blank channelName counts as not given, so the preset's 사랑방 is used; the preset's
  // personaName is blank too, so the profile's 말로 fills in.
  it('is made with the PD’s voice and the conversation’s preset, and the agent’s wishes before both', async () => {
    const { call, asked } = openTools()
    const { text, isError } = await call('make_video', { contactEmail: ' me@example.com ', channelName: ' ' })
    expect(isError).toBeUndefined()
    expect(text.split('\n')).toEqual([
      '캡컷 초안 완성 — 이름 「서울 첫날」',
      '위치: /drafts/1',
      '캡컷을 열면 초안 목록에 이 이름으로 있어요.',
      '확인할 것:',
      `- ${captions}`,
    ])
    // The default keeps the destructuring from throwing when nothing was executed; the assertion
    // below then fails with a readable message.
    const [[request] = []] = asked('longformExecute')
    expect(request).toMatchObject({
      dir: '/talk',
      draftName: '서울 첫날',
      ttsSpeed: 1.05,
      profile: { channelName: '사랑방', personaName: '말로', contactEmail: 'me@example.com', editor: 'capcut' },
    })
    // The agent's wishes hold for this video only and leave the preset untouched.
    expect(presets()).toEqual([preset])
    expect(productionStore.get()).toBeNull()
  })

  it('gets its source first, and a warning when that is another one', async () => {
    // One answer per probe: the first lacks the source, which starts the download, and the second,
    // taken afterwards, is whole.
    const probes = [{ ...whole, ok: false, missing: ['원본 영상'] }, whole]
    const { call } = openTools(
      {
        longformProbe: () => probes.shift(),
        // 125.4 seconds are two full minutes and five seconds, hence 2:05 in the warning. The
        // length in meta.json is unknown here and appears as a question mark.
        longformFetchSource: () => ({ durationMatches: false, durationSec: 125.4 }),
        longformExecute: () => ({ ...video, editor: 'premiere' }),
      },
      'vietnam',
    )
    const lines = (await call('make_video')).text.split('\n')
    expect([lines[0], lines.length]).toEqual(['프리미어 프로젝트 완성 — 이름 「서울 첫날」', 4])
    expect(lines[3]).toContain('⚠ 받은 원본 길이(2:05)가 meta.json 의 영상 길이(?)와')
  })

  // A row holds the case, the desktop answers that cause it and a part of the expected refusal. In
  // the script case two things are missing but only the title is named, because the source can be
  // downloaded and is no fault of the script. The last row shows that a cancellation reported by
  // the runner reads as a stop, not as a failure.
  it.each<readonly [string, Answers, string]>([
    ['without a voice', { getLongformProfile: () => null }, '먼저 「롱폼 해외반응」 탭 녹음실에서'],
    [
      'without a whole script, before anything is downloaded',
      { longformProbe: () => ({ ...whole, ok: false, missing: ['원본 영상', '제목'] }) },
      '대본이 아직 다 안 됐어요 (빠진 것: 제목).',
    ],
    ['while CapCut is open', { longformProbe: () => ({ ...whole, capcutRunning: true }) }, '캡컷이 켜져 있어요'],
    [
      'when the runner fails',
      { longformExecute: () => Promise.reject(new Error('ENOSPC: disk')) },
      '영상으로 만들다 막혔어요 — 저장 공간이 부족해서 멈췄어요',
    ],
    [
      'that the creator stopped elsewhere',
      { longformExecute: () => Promise.reject(new Error('cancelled by user (-32099)')) },
      '영상 만들기를 멈췄어요.',
    ],
  ])('is not made %s', async (_case, answers, reason) => {
    const { call } = openTools(answers)
    expect(await call('make_video')).toMatchObject({ isError: true, text: expect.stringContaining(reason) })
    // A refused or failed video must clear the store as well, or the next order would be turned
    // down as a second one.
    expect(productionStore.get()).toBeNull()
  })

  it('is the only one, and its stop is repeated until it has really ended', async () => {
    // Keeps the runner busy until the test itself ends it, so that the calls below meet a video in
    // progress.
    const assembling = Promise.withResolvers<typeof video>()
    const { call, asked, context, timers, emit } = openTools({ longformExecute: () => assembling.promise })
    const first = call('make_video')
    // The steps before this one are asynchronous, so the test waits until the runner has really
    // been asked.
    await expect.poll(() => productionStore.get()?.step).toBe('execute')
    const { callId = '' } = productionStore.get() ?? {}
    // The runner knows the job by the id of the tool call; progress and cancellation are matched
    // by it.
    const run_token = callId
    const news = { job_id: 'longform_execute', stage: 'tts', percent: 12.4 }
    // Progress of a foreign run must not reach the note. The next event carries the right token,
    // and its 12.4 percent is shown as 12.
    emit('onProgress', { ...news, run_token: 'another-run' })
    emit('onProgress', { ...news, run_token, detail: '목소리 3줄' })
    expect(productionStore.get()?.note).toBe('만드는 중 12% — 목소리 3줄')

    // The refusal depends on the folder: the same one means this conversation is already at it,
    // another one means the user has to wait.
    expect((await call('make_video')).text).toBe('이 대화에서 이미 영상을 만드는 중이에요.')
    const elsewhere = await call('make_video', {}, { cwd: '/other' })
    expect(elsewhere.text).toBe('다른 대화에서 영상을 만드는 중이에요 — 끝난 뒤 다시 해 주세요.')
    // An id that belongs to no running video stops nothing.
    withdrawToolCall(context, 'refused')
    expect(productionStore.get()?.stopped).toBe(false)

    // Three cancellations are expected in the end: one for each of these two withdrawals and one
    // repeated by the timer within the two seconds.
    withdrawToolCall(context, callId)
    withdrawToolCall(context, callId)
    await timers.advance(2_000)
    // Late progress must not replace the note that the video is being stopped.
    emit('onProgress', { ...news, run_token })
    expect(productionStore.get()?.note).toBe('멈추는 중이에요…')
    expect(asked('runnerCancel')).toEqual(Array(3).fill([run_token]))
    // The error says nothing of a cancellation, yet the reply is that of a stop, because the stop
    // was asked for first.
    assembling.reject(new Error('runner gone'))
    expect(await first).toEqual({ text: '영상 만들기를 멈췄어요.', isError: true })
    // Once the video has ended the repetition ends too, so more time adds no fourth cancellation.
    await timers.advance(5_000)
    expect(asked('runnerCancel')).toHaveLength(3)
  })

  // The probes steer how far the video gets: a whole one is stopped while preparing, one without
  // its source goes on to the download. Only the second reply mentions the source that stays in
  // the folder.
  it.each([
    ['prepare', [whole], '영상 만들기를 멈췄어요.'],
    [
      'fetch',
      [{ ...whole, ok: false, missing: ['원본 영상'] }, whole],
      '영상 만들기를 멈췄어요. 받은 원본은 작업 폴더에 남아 있어요.',
    ],
  ])('that is stopped in the step "%s" costs no voice', async (step, probes, text) => {
    // Runs inside the desktop's answers, so the withdrawal arrives while that very step is under
    // way. It may refer to tools, declared below, because it is first called after that is set.
    const stop = () => {
      const production = productionStore.get()
      if (production?.step === step) withdrawToolCall(tools.context, production.callId)
    }
    const tools = openTools({
      longformProbe: () => {
        stop()
        return probes.shift()
      },
      longformFetchSource: () => {
        stop()
        return {}
      },
    })
    expect(await tools.call('make_video')).toEqual({ text, isError: true })
    // Voices are made in the execute step, so no call to it means that none was paid for.
    expect(tools.asked('longformExecute')).toEqual([])
  })
})

it('makes the video that is ordered while a stopped one still ends, unless that is withdrawn too', async () => {
  // Holds the download open, so the stopped video cannot finish before the two later orders are
  // waiting behind it.
  const fetching = Promise.withResolvers<object>()
  // Only the first video lacks its source; once this list is used up, later probes find everything
  // there.
  const probes = [{ ...whole, ok: false, missing: ['원본 영상'] }]
  const { call, asked, context } = openTools({
    longformProbe: () => probes.shift() ?? whole,
    longformFetchSource: () => fetching.promise,
  })
  const first = call('make_video')
  await expect.poll(() => productionStore.get()?.step).toBe('fetch')
  withdrawToolCall(context, productionStore.get()?.callId ?? '')
  const withdrawn = call('make_video', {}, { id: 'withdrawn' })
  const second = call('make_video', {}, { id: 'second' })
  // The stopped video still occupies the store, and a waiting order shows itself through the note.
  expect(productionStore.get()?.note).toBe('방금 멈춘 일이 끝나는 대로 이어서 만들어요…')
  // Withdraws an order that has not begun. It still gets a reply of its own, but must not reach
  // the runner.
  withdrawToolCall(context, 'withdrawn')
  fetching.resolve({})
  await Promise.all([first, withdrawn, second])
  // Calls are recorded in order, so this also checks that the stopped video answers before the
  // ones that waited for it.
  const replies = asked('pobbinToolReply').map(([id, reply]) => [id, recordOf(reply).text])
  expect(replies).toEqual([
    [expect.anything(), expect.stringContaining('받은 원본은 작업 폴더에 남아 있어요')],
    ['withdrawn', '영상 만들기를 멈췄어요.'],
    ['second', expect.stringContaining('캡컷 초안 완성')],
  ])
  expect(asked('longformExecute')).toMatchObject([[{ run_token: 'second' }]])
})

// Both orders wait for the same ending, so both could start at once when it comes. The earlier one
// must win, and the later one must look again and find the place taken.
it('makes only one of two videos that were ordered while a stopped one still ends', async () => {
  const fetching = Promise.withResolvers<object>()
  const probes = [{ ...whole, ok: false, missing: ['원본 영상'] }]
  const { call, asked, context } = openTools({
    longformProbe: () => probes.shift() ?? whole,
    longformFetchSource: () => fetching.promise,
  })
  const stopped = call('make_video')
  await expect.poll(() => productionStore.get()?.step).toBe('fetch')
  withdrawToolCall(context, productionStore.get()?.callId ?? '')
  const first = call('make_video', {}, { id: 'first', cwd: '/one' })
  const second = call('make_video', {}, { id: 'second', cwd: '/two' })
  fetching.resolve({})
  await Promise.all([stopped, first, second])
  const busy = '다른 대화에서 영상을 만드는 중이에요 — 끝난 뒤 다시 해 주세요.'
  // Looks for the refusal among the replies without fixing its position.
  expect(asked('pobbinToolReply')).toContainEqual(['second', { text: busy, isError: true }])
  expect(asked('longformExecute')).toMatchObject([[{ run_token: 'first' }]])
})

describe('production settings', () => {
  // A time of 0 is shown as an unknown date.
  const edit = { id: 'e', at: 0, why: '', changes: [{ old: 'a', new: 'b' }] }

  it('are read with what the preset remembers', async () => {
    const edits = Array.from({ length: 7 }, (_, index) => ({
      ...edit,
      id: `e${index}`,
      why: index === 6 ? '더 세게' : '',
    }))
    presetsStore.update((state) => ({ ...state, presets: [{ ...preset, edits }] }))
    // A voiceId of blanks counts as no voice chosen, which the last line has to say.
    const { call } = openTools({ getLongformProfile: () => ({ ...profile, voiceId: ' ' }) })
    const lines = (await call('production_settings')).text.split('\n')
    expect(lines).toHaveLength(10)
    expect(lines[0]).toBe('이 대화: 한국 해외반응(한국판 · 한국어) — 대본 말은 앱 왼쪽 탭이 정한다.')
    expect(lines[1]).toContain('「첫 채널」 — 채널명 사랑방 · 화자 이름 (비어 있음) · 연락처 (비어 있음) · 캡컷 초안')
    expect(lines.slice(3, 5)).toEqual([
      '  · 날짜 모름 「더 세게」 — 지침서 1곳',
      '  · 날짜 모름 (이유 없음) — 지침서 1곳',
    ])
    expect(lines[8]).toBe('  · …그 밖에 2개(전부는 앱 화면 프리셋 카드의 「기억 7」)')
    expect(lines[9]).toContain('목소리: 아직 안 정함')
  })

  // The order matters: the new preset takes over 민아 from the overwrite before it. A save without a
  // mode is refused, since the tool does not choose between the two by itself.
  it('are saved into the preset, or into a new one that the conversation follows', async () => {
    const { call, followPreset } = openTools()
    const saved = await call('save_production_settings', { mode: 'overwrite', personaName: '민아' })
    expect(saved.text).toContain('제작 프리셋 「첫 채널」에 덮어썼어요 — 채널명 사랑방 · 화자 이름 민아')
    const made = await call('save_production_settings', { mode: 'new', name: '둘째' })
    expect(made.text).toMatch(
      /^새 제작 프리셋 「둘째」를 만들고 골랐어요 — .+ 이 대화도 이제 「둘째」 프리셋으로 이어져요\.$/,
    )
    expect(presets()).toMatchObject([{ name: '첫 채널' }, { name: '둘째', personaName: '민아' }])
    expect(followPreset).toHaveBeenCalledWith('t', presetsStore.get().activePresetId)
    expect(await call('save_production_settings', {})).toMatchObject({ isError: true })
  })

  // A preset in the trash is still found by the conversation's id, so the reply can name it. Even
  // overwriting is refused; only saving as a new preset works, and the list then holds just that
  // one while the old preset is not brought back.
  it('in the trash are neither read nor used, but can be replaced', async () => {
    presetsStore.update((state) => ({ ...state, presets: [], trash: [{ preset, deletedAt: 1 }] }))
    const { call } = openTools({ pobbinWork: () => ({ ok: false }) })
    const save = (mode: string) => call('save_production_settings', { mode, channelName: '새 집' })
    for (const reply of [
      await call('production_settings'),
      await call('make_video'),
      await call('edit_guideline'),
      await save('overwrite'),
    ]) {
      expect(reply).toMatchObject({ isError: true, text: expect.stringContaining('(「첫 채널」)이 휴지통에 있어요') })
    }
    expect((await save('new')).text).toContain('이 대화는 그대로 원래 프리셋으로 이어져요')
    expect(presets()).toMatchObject([{ name: '새 집' }])
  })
})

describe('a changed passage of the guideline', () => {
  const changes = [{ old: '놀라운 장면', new: '더 놀라운 장면' }]
  // A valid edit as the starting point; the cases below override single fields of it.
  const edit = { mode: 'overwrite', why: '더 세게', changes }

  it('is remembered with the document that it stands in', async () => {
    const { call, followPreset } = openTools()
    expect((await call('edit_guideline', edit)).text).toBe(
      '제작 프리셋 「첫 채널」에 저장했어요 — 「더 세게」 — 지침서 1곳. 다음 대화부터 이 지침서로 열려요.',
    )
    // The agent does not name the document. The check reports it, here as a.md from checkedBy, and
    // it is stored with the change.
    expect(presets()).toMatchObject([{ edits: [{ why: '더 세게', changes: [{ ...changes[0], piece: 'a.md' }] }] }])
    const other = await call('edit_guideline', { ...edit, mode: 'new', name: '센 채널', why: '' })
    expect(other.text).toContain('「센 채널」로 저장하고 골랐어요 — 고침 — 지침서 1곳. 「첫 채널」은 그대로예요.')
    // The new preset starts with the edit of the old one and adds its own, making two, while the
    // old one keeps one. Only the new preset moves the conversation, so followPreset is called
    // once in all.
    expect(presets().map(({ edits }) => edits.length)).toEqual([1, 2])
    expect(followPreset).toHaveBeenCalledOnce()
  })

  it('is tried again when another one came first', async () => {
    const { call } = openTools()
    // Both calls start from the same preset. The one that comes second must check again on top of
    // the first, or it would overwrite that edit.
    await Promise.all([call('edit_guideline', edit), call('edit_guideline', { ...edit, why: '한 번 더' })])
    expect(presets()[0]?.edits.map(({ why }) => why)).toEqual(['더 세게', '한 번 더'])
    // Two edits are stored by now. Both calls first check a list of three, which is applied; after
    // one is saved, the other tries again with four, gets stale and gives up. Three edits remain.
    const stale = openTools({
      pobbinView: (_method, params) => ({
        ok: true,
        result: checkedBy((edits) => (edits.length > 3 ? 'stale' : 'applied'))(params),
      }),
    })
    const replies = await Promise.all([stale.call('edit_guideline', edit), stale.call('edit_guideline', edit)])
    expect(replies.map(({ isError = false }) => isError)).toEqual([false, true])
    expect(presets()[0]?.edits).toHaveLength(3)
  })

  // The fields of the second column are laid over the valid edit, and the optional fourth column
  // changes the desktop's answers. A text of 6,001 characters or a list of 21 places is refused as
  // a whole rather than shortened, and a problem found by the check is passed on to the agent in
  // its own words.
  it.each([
    ['without a passage', { changes: [{ old: ' ', new: 'b' }] }, 'changes 에 old·new 를'],
    ['without a place to save it', { mode: 'both' }, '어디에 저장할지(mode) 몰라요'],
    ['without a name for the new preset', { mode: 'new', name: ' ' }, '새 프리셋 이름(name)이 없어요'],
    ['that would be cut', { changes: [{ old: 'a'.repeat(6_001), new: 'b' }] }, '아무것도 남기지 않았어요'],
    ['in more places than are kept', { changes: Array(21).fill(changes[0]) }, '아무것도 남기지 않았어요'],
    ['that nobody can try', {}, '지침서를 맞춰 보지 못했어요 — 잠시 뒤', { pobbinView: () => ({ ok: false }) }],
    [
      'that stands in two places',
      {},
      '- 두 곳에 있어요\nold 를 CLAUDE.md 에서',
      { pobbinView: (_: string, params: unknown) => ({ ok: true, result: checkedBy(() => 'stale')(params) }) },
    ],
  ])('%s leaves everything as it was', async (_case, args, text, answers?: Answers) => {
    const { call } = openTools(answers)
    const reply = await call('edit_guideline', { ...edit, ...args })
    expect(reply).toMatchObject({ isError: true, text: expect.stringContaining(text) })
    // An equal preset shows that no part of the edit was kept, not even the reason.
    expect(presets()).toEqual([preset])
  })
})
