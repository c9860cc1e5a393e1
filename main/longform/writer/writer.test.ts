/*
 * Runs the one-shot writer, the script check and the agent writer on real files in a temporary
 * folder that is new for each test. The model is played by `gateway`, which hands out prepared
 * answers in turn, or by `stream`, which yields prepared agent messages. `request` supplies a
 * complete request whose events land in the shared `events`, so a test can compare the result, the
 * events and the files left in the folder. Some tests also run the agent's self-check in a real
 * Python, which therefore has to be installed.
 */
import { execFileSync } from 'node:child_process'
import { mkdtempSync, readFileSync, realpathSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { SDKMessage } from '@anthropic-ai/claude-agent-sdk'
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import type { JsonRecord } from '../../../common/json-fields.ts'
import type { WriterEvent } from '../../../common/longform/job-records.ts'
import { lengthTargets } from '../../../common/longform/length-targets.ts'
import { defaultLongformProfile } from '../../../common/longform/longform-profile.ts'
import { longformAnswer } from '../../../stand-ins/account-service/ai-answers/longform.ts'
import { nodeFileCalls } from '../../files/atomic-write.ts'
import { selfCheckCommand } from '../prompts/self-check.ts'
import { buildWriterTaskPrompt } from '../prompts/task-prompt.ts'
import { runWriterAgent } from './agent-writer.ts'
import { lintScript } from './script-check.ts'
import { parseFileBlocks } from './script-files.ts'
import type { LongformWriteRequest } from './write-request.ts'
import { writeLongformScript } from './write-script.ts'

/**
 * Both are replaced before each test. `request`, `statuses` and `read` look them up when called,
 * so they belong inside a test and not in a table built beforehand.
 */
let dir: string
let events: WriterEvent[]
beforeEach(() => {
  // The system's temporary folder can be a symbolic link, as on macOS. Resolving it first keeps
  // this path equal to one that other code has resolved.
  dir = realpathSync(mkdtempSync(join(tmpdir(), 'writer-')))
  events = []
  const subtitles = Array.from({ length: 300 }, (_, second) => {
    // One subtitle every two seconds: number 31 gets 01:02, and the last, 299, gets 09:58, just
    // inside the 600 seconds of the prepared video.
    const clock = `${String(Math.floor(second / 30)).padStart(2, '0')}:${String((second * 2) % 60).padStart(2, '0')}`
    return `${clock} wow look at number ${second}`
  })
  writeFileSync(join(dir, 'subs_timed.txt'), subtitles.join('\n'))
  writeFileSync(join(dir, 'subs_clean.txt'), 'wow')
})
afterEach(() => rmSync(dir, { recursive: true, force: true }))

/**
 * The empty constitution leads `writeLongformScript` to the one-shot writer. Changes are spread
 * last and replace whole fields, so a changed `prep` or `profile` has to be complete.
 */
const request = (changes: Partial<LongformWriteRequest> = {}): LongformWriteRequest => ({
  dir,
  url: 'https://www.youtube.com/watch?v=dQw4w9WgXcQ',
  note: '',
  constitution: '',
  prep: {
    sheets: [],
    subsClean: 'subs_clean.txt',
    subsTimed: 'subs_timed.txt',
    durationSec: 600,
    title: '',
    channel: '',
    source: '',
    warnings: [],
  },
  profile: defaultLongformProfile,
  memory: null,
  geminiApiKey: 'key',
  apiKey: null,
  ffmpegPath: '/tools/ffmpeg',
  onEvent: (event) => events.push(event),
  abort: new AbortController(),
  ...changes,
})
const statuses = () => events.flatMap((event) => (event.kind === 'status' ? [event.text] : []))
const read = (name: string) => readFileSync(join(dir, name), 'utf8')
const warnings: string[] = []
const log = {
  debug() {},
  info() {},
  error() {},
  warn: (_source: string, message: string) => void warnings.push(message),
}

/** Plays the gateway: gives one answer after the other and keeps what it was asked. */
function gateway(...answers: readonly (string | Error | ((vars: JsonRecord) => string))[]) {
  const asked: { readonly task: string; readonly vars: JsonRecord }[] = []
  // A copy that is used up from the front, one answer for each question.
  const waiting = [...answers]
  const parts = {
    gateway: {
      streamAiTask: async (task: string, { vars }: { readonly vars: JsonRecord }) => {
        asked.push({ task, vars })
        // A question beyond the prepared answers gets an empty text instead of an error, so tests
        // that care about the number of questions look at `asked`.
        const answer = waiting.shift() ?? ''
        // The question is already noted in `asked` by now, as with a stream that breaks off after
        // it was sent.
        if (answer instanceof Error) throw answer
        // Every answer reports the same usage, which the tests expect to cost 0.01875 dollars. The
        // exact text 'short' also reports that the output limit was reached.
        return {
          text: typeof answer === 'string' ? answer : answer(vars),
          usage: { input_tokens: 10_000, output_tokens: 2_000, thought_tokens: 1_000, cached_tokens: 0 },
          extra: {},
          model: 'gemini-3.8-flash',
          finish: answer === 'short' ? 'MAX_TOKENS' : '',
        }
      },
    },
    images: { convert: async () => null },
    log,
    now: () => 0,
    // Returns at once, so a writer that waits before another try does not slow the tests.
    wait: async () => {},
    promptFolder: null,
    system: { id: 'linux', environment: {} } as const,
    // The one-shot tests have no agent; one that got there by mistake would meet this error.
    loadAgentQuery: async () => {
      throw new Error('no agent here')
    },
  }
  return { parts, asked }
}
const whole = (vars: JsonRecord) => longformAnswer(vars)

describe('the one-shot writer', () => {
  it('asks once more when a file is missing, and hands over what is whole', async () => {
    // A name outside the allowed list is rejected, so renaming the block makes thumbs.json the
    // missing file.
    const withoutThumbs = (vars: JsonRecord) => whole(vars).replace('===FILE:thumbs.json===', '===FILE:notes.md===')
    const { parts, asked } = gateway(withoutThumbs, whole)
    const result = await writeLongformScript(request(), parts)
    // Both answers are paid for: 2 × 10,000 tokens in and 2 × (2,000 + 1,000) out, since thinking
    // counts as output. The turns still stay at 1.
    expect(result).toMatchObject({ ok: true, summary: '완료', turns: 1, tokensIn: 20_000, tokensOut: 6_000 })
    expect(result.costUsd).toBeCloseTo(0.0375)
    expect(asked.map(({ task }) => task)).toEqual(['longform.oneshot', 'longform.oneshot'])
    expect(asked[0]?.vars).toMatchObject({
      persona: 'Marlo',
      channel_name: '(채널명 미설정)',
      narration_lines: '100~115',
    })
    // A new seed keeps the second question from being an exact repeat of the first.
    expect(asked[0]?.vars.seed).not.toBe(asked[1]?.vars.seed)
    // The length noted in the folder has to agree with the 100~115 lines that the model was asked
    // for.
    expect(JSON.parse(read('길이목표.json'))).toEqual({ targetMinutes: 12, lines: { min: 100, max: 115 } })
    expect(JSON.parse(read('thumbs.json')).options).toHaveLength(2)
  })

  it('writes nothing when both answers stay short, and says what they cost', async () => {
    const { parts } = gateway('short', 'short')
    const result = await writeLongformScript(request(), parts)
    expect(result.ok).toBe(false)
    expect(result.summary).toContain('두 번 다 짧게 끝났어요. 출력 한도에 걸렸어요(생각이 길었을 수 있어요)')
    expect(result.costUsd).toBeCloseTo(0.0375)
    // Reading throws because the file was never made.
    expect(() => read('plan.json')).toThrow()
  })

  it('undoes a mend that breaks the places of the scenes', async () => {
    // A digit in the narration breaks a rule of the script check, which is what makes the writer
    // ask for a mend.
    const withMark = (vars: JsonRecord) => whole(vars).replace('첫날부터 두 눈을', '첫날부터 3번 두 눈을')
    // The mend replaces only the narration, with a line in which the plan's anchors can't be
    // found.
    const broken = '===FILE:나레이션_자막.txt===\n다른 줄\n===END==='
    // `withMark` changes the first place only; `replaceAll` then changes those that are left. The
    // digit so stands wherever the phrase does, and the script before the mend still fits its own
    // anchors.
    const { parts, asked } = gateway(
      (vars) => withMark(vars).replaceAll('첫날부터 두 눈을', '첫날부터 3번 두 눈을'),
      broken,
    )
    const result = await writeLongformScript(request(), parts)
    expect(asked[1]?.vars.violations).toContain('2행 숫자(한글로 바꿔야 함)')
    expect(statuses()).toContain('다듬은 대본이 장면 자리를 못 맞춰서, 다듬기 전 대본으로 만들어요')
    expect(result.ok).toBe(true)
    // The digit is still there: a script with a broken rule is kept in preference to one whose
    // scenes have no place.
    expect(read('나레이션_자막.txt')).toContain('첫날부터 3번')
  })

  it('ends a stop without an error, and passes a broken stream on', async () => {
    const abort = new AbortController()
    // The stop comes before the writing begins, so this error is never thrown:
    // `writeLongformScript` returns before it asks anything, and the result names no cost.
    const stopped = gateway(new Error('aborted'))
    abort.abort()
    expect(await writeLongformScript(request({ abort }), stopped.parts)).toEqual({ ok: false, summary: '중단됨' })
    expect(statuses().at(-1)).toBe('대표님이 중단했어요')
    const cut = gateway(new Error('응답이 중간에 끊겼어요. 다시 시도해 주세요.'))
    // No answer came before the break, so there is no cost to report and the error itself is
    // passed on, after an error event.
    await expect(writeLongformScript(request(), cut.parts)).rejects.toThrow('중간에 끊겼어요')
    expect(events.at(-1)).toMatchObject({ kind: 'error' })
  })

  it('says what was paid when a later answer breaks off', async () => {
    // The digit calls for a mend, so there is a second question, and that one breaks off.
    const tooShort = (vars: JsonRecord) => whole(vars).replace('첫날부터 두 눈을', '첫날부터 3번 두 눈을')
    const { parts } = gateway(tooShort, new Error('응답이 중간에 끊겼어요. 다시 시도해 주세요.'))
    const result = await writeLongformScript(request(), parts)
    expect(result).toMatchObject({ ok: false, summary: '응답이 중간에 끊겼어요. 다시 시도해 주세요.' })
    // One paid answer is enough to turn the error into a result, because only a result can carry
    // the cost.
    expect(result.costUsd).toBeCloseTo(0.01875)
  })

  // The number tells how many writes of plan.json succeed before the folder is full. With 0 the
  // first script already fails; with 1 the unmended script is stored and the mended one fails.
  it.each([
    ['as it was written', whole, 0],
    ['as it was mended', (vars: JsonRecord) => whole(vars).replace('첫날부터 두 눈을', '첫날부터 3번 두 눈을'), 1],
  ])('waits with a paid script until the folder takes it, %s', async (_, first, writtenBefore) => {
    const { parts } = gateway(first, whole)
    // `nodeFileCalls` is shared by everything that writes files in this process, so the real
    // function is kept here and put back below, even when the writing fails.
    const { writeNew } = nodeFileCalls
    let room = writtenBefore
    nodeFileCalls.writeNew = async (path, ...rest) => {
      // The name is looked for anywhere in the path, so a longer temporary name that contains it
      // counts too.
      if (path.includes('plan.json')) room -= 1
      // Once `room` is below zero, writes of the other files fail as well, until the writer waits.
      if (room < 0) throw Object.assign(new Error('no space'), { code: 'ENOSPC' })
      return writeNew(path, ...rest)
    }
    const wait = async () => {
      // Waiting frees the folder. Infinity stays Infinity when 1 is taken away, so no later write
      // fails.
      room = Number.POSITIVE_INFINITY
    }
    const writing = writeLongformScript(request(), { ...parts, wait })
    expect(await writing.finally(() => Object.assign(nodeFileCalls, { writeNew }))).toMatchObject({ ok: true })
    // The trouble is told once, not again for each file or try.
    expect(statuses().filter((text) => text.includes('저장하지 못하고 있어요'))).toHaveLength(1)
    expect(read('나레이션_자막.txt')).not.toContain('3번')
  })

  it('hands over no script without a line', async () => {
    // The plan is emptied together with the narration, so no anchor is left to complain about and
    // the missing lines alone must lead to the refusal. The second answer holds no file at all.
    const empty = (vars: JsonRecord) =>
      whole(vars)
        .replace(/(나레이션_자막\.txt===)[\s\S]*?===END===/, '$1\n===END===')
        .replace(/(plan\.json===)[\s\S]*?===END===/, '$1\n{}\n===END===')
    const { parts } = gateway(empty, '고칠 것이 없어요')
    expect(await writeLongformScript(request(), parts)).toMatchObject({ ok: false })
  })
})

describe('the files of an answer', () => {
  it('are taken under their own names only', () => {
    const { files, rejected } = parseFileBlocks(
      [
        'hello ===FILE: plan.json ===\nfirst\n===END=== rest',
        '===FILE:../plan.json===\nx\n===END===',
        '===FILE:notes.md===\nx\n===END===',
        '===FILE:plan.json===\nsecond',
        '===FILE:con===x===END===',
      ].join('\n'),
    )
    // The later block of a name wins. It has no end mark, so it stops at the next file mark, and a
    // line break is added. Text outside the blocks is dropped.
    expect([...files]).toEqual([['plan.json', 'second\n']])
    // One reason for each refused block, in the order of the answer; `con` is a device name that
    // Windows reserves.
    expect(rejected.map(({ reason }) => reason)).toEqual(['경로 구분자', '허용 목록 밖', 'Windows 예약어'])
  })
})

describe('the check of a script', () => {
  // Punctuation doesn't count, but another word ending does. An anchor of nothing but punctuation
  // fits a line that has none of it. 'Day one' and 'dayone' differ in case and spacing and don't
  // match.
  const cases = [
    { anchor: '정말, 놀라워요!', line: '정말 놀라워요 여기는', matches: true },
    { anchor: '정말, 놀라워요!', line: '정말로 놀라워요', matches: false },
    { anchor: '...', line: '어느 줄이든', matches: true },
    { anchor: 'Day one', line: 'dayone 시작', matches: false },
  ]

  it.each(cases)('compares “$anchor” with “$line” like the agent’s own check', async ({ anchor, line, matches }) => {
    writeFileSync(join(dir, '나레이션_자막.txt'), `${line}\n`)
    writeFileSync(join(dir, 'plan.json'), JSON.stringify({ clips: [], videos: [{ anchor, start: 0 }] }))
    expect((await lintScript(dir)).anchors).toHaveLength(matches ? 0 : 1)
    // Takes away the call and the closing quotation mark, so that Python gets the bare program
    // without a shell in between.
    const program = selfCheckCommand.replace(/^python -I -c "/, '').slice(0, -1)
    const said = execFileSync('python3', ['-c', program], { cwd: dir, encoding: 'utf8' })
    // The TypeScript check and the agent's Python check must come to the same verdict; a change to
    // one needs the same change in the other.
    expect(said.includes('앵커문제 없음')).toBe(matches)
  })

  it('finds what a recording or an assembly would stumble over', async () => {
    // The first line has a label and an exclamation mark; the second is 61 characters long, one
    // more than allowed.
    writeFileSync(join(dir, '나레이션_자막.txt'), `[나레이션] 안녕하세요!\n${'가'.repeat(61)}\n`)
    writeFileSync(join(dir, 'meta.json'), JSON.stringify({ durationSec: 600 }))
    const clip = { anchor: '나레이션 안녕', start: 470, end: 474 }
    // Each clip has its own fault: the first has no Korean, the second lasts 0.3 seconds where 1.2
    // are needed, the third ends at 602.5 in a film of 600. '!!' and the half Korean text don't
    // count as foreign.
    const clips = [
      { ...clip, text: 'Oh my god' },
      { ...clip, text: '!!', start: 7.5, end: 7.8 },
      { ...clip, text: '오 my god', start: 598, end: 602.5 },
    ]
    writeFileSync(join(dir, 'plan.json'), JSON.stringify({ clips }))
    const { list, anchors } = await lintScript(dir, lengthTargets(3))
    expect(anchors).toEqual([])
    // The order is checked too, so a new rule placed among these shifts the later positions as
    // well.
    expect(list.slice(0, 6)).toEqual([
      '대본이 2줄 — 25줄 이상이어야 함(25~29 목표)',
      '1행 줄머리 라벨([나래이션] 등) — 녹음용 원고엔 라벨 금지',
      '1행 느낌표',
      '2행 60자 초과',
      expect.stringMatching(/^육성 구간 1곳이 1\.2초 미만/),
      '육성 구간 1곳이 영상 길이(600초) 밖 — 타임코드 자막의 실제 위치로 다시',
    ])
    expect(list[6]).toContain('육성 자막(clips 의 text) 1곳이 한국어가 아니다("Oh my god")')
    expect(list[7]).toContain('clips 를 13곳 이상으로')
    expect(list[8]).toMatch(/^「타임코드 자막 발췌 1」\n/)
    // This is valid JSON of the wrong form. It has to end as a finding, not as an exception.
    writeFileSync(join(dir, 'plan.json'), '{"clips":[null]}')
    expect((await lintScript(dir)).anchors).toEqual(['plan.json 파싱 실패'])
  })
})

describe('the agent', () => {
  async function* stream(...messages: readonly object[]) {
    // The library's messages have many more fields; the writer reads only these.
    for (const message of messages) yield message as SDKMessage
  }
  // Calls the agent writer directly, past the choice in `writeLongformScript`. The effort is given
  // with spaces and a capital to show that it is noted as 'high'; the standing clock gives 0.0
  // minutes.
  const run = (messages: AsyncIterable<SDKMessage>, changes: Partial<LongformWriteRequest> = {}) =>
    runWriterAgent(request({ constitution: '규칙', ...changes }), {
      system: { id: 'linux', environment: { KESTRELBY_AGENT_EFFORT: ' High ' } },
      now: () => 0,
      loadAgentQuery: async () => () => messages,
    })

  it('reports its work and notes what it used', async () => {
    const bash = { type: 'tool_use', name: 'Bash', input: { command: 'ls -la' } }
    const result = await run(
      stream(
        { type: 'assistant', message: { content: [{ type: 'text', text: ' 읽어요 ' }, bash] } },
        { type: 'result', subtype: 'error_max_turns', total_cost_usd: 0.5, num_turns: 80, usage: { output_tokens: 7 } },
      ),
    )
    expect(result).toMatchObject({ ok: false, summary: '실패(error_max_turns)', costUsd: 0.5, tokensOut: 7 })
    expect(events.slice(1, 3)).toEqual([
      { kind: 'text', text: '읽어요' },
      { kind: 'tool', tool: 'Bash', detail: 'ls -la' },
    ])
    expect(statuses().at(-1)).toBe('집필 0.0분 · 도구 1회 · $0.50')
    expect(JSON.parse(read('집필_사용량.json'))).toMatchObject({ effort: 'high', toolCalls: 1 })
    // The stream ends without a result message, which counts as a failure.
    expect(await run(stream())).toEqual({ ok: false, summary: '에이전트가 결과 없이 종료됐어요' })
  })

  it('notes a new script once all of its files are there, whatever comes after', async () => {
    const written: number[] = []
    async function* writing() {
      const files = [...parseFileBlocks(longformAnswer({})).files]
      for (const [index, [name, content]] of files.entries()) {
        writeFileSync(join(dir, name), content)
        yield { type: 'assistant', message: { content: [] } } as unknown as SDKMessage
        // A generator goes on only when the next message is asked for, so the writer has dealt
        // with the previous message by now. Until the last file is there, nothing may have been
        // noted.
        if (index < files.length - 1) expect(written).toEqual([])
      }
      throw new Error('cut off')
    }
    const onFilesWritten = () => void written.push(1)
    await expect(run(writing(), { onFilesWritten })).rejects.toThrow('cut off')
    // The break after the last file neither takes the note back nor repeats it.
    expect(written).toEqual([1])
    // What lies there now is an earlier script.
    await run(stream({ type: 'assistant', message: { content: [] } }), { onFilesWritten })
    expect(written).toEqual([1])
  })

  it('takes a refusal of the model’s service for no script', async () => {
    // The subtype says success although the call failed, so `is_error` has to be looked at as
    // well.
    const refused = { type: 'result', subtype: 'success', is_error: true, result: 'Credit balance is too low' }
    expect(await run(stream(refused))).toMatchObject({ ok: false, summary: 'Credit balance is too low' })
  })

  // The agent brings a shell of its own to Windows; tests there have none.
  it.skipIf(process.platform === 'win32')('checks itself with nothing that it wrote itself', () => {
    writeFileSync(join(dir, '나레이션_자막.txt'), '한 줄\n')
    writeFileSync(join(dir, 'plan.json'), '{}')
    // Python would load this instead of its own json module if it searched the working folder; the
    // `-I` in the command prevents that.
    writeFileSync(join(dir, 'json.py'), 'raise SystemExit("taken over")')
    expect(
      execFileSync('sh', ['-c', selfCheckCommand.replace('python', 'python3')], { cwd: dir, encoding: 'utf8' }),
    ).toBe('줄수 1 | 육성 0 | 규칙위반 없음 | 앵커문제 없음 | 한국어아닌육성 0 없음\n')
  })

  it('is told the same length everywhere', () => {
    const profile = { ...defaultLongformProfile, targetMinutes: 20 }
    const prompt = buildWriterTaskPrompt(request({ profile, note: '짧게', ffmpegPath: 'C:\\Tools\\FFMPEG.EXE' }))
    // For 20 minutes the prompt names the same range in exactly two places.
    expect(prompt.match(/166~192줄/g)).toHaveLength(2)
    expect(prompt).toContain('대표님 추가 요청: 짧게')
    // The path of ffprobe is derived from that of ffmpeg, also when that is in capitals; folder
    // and ending stay as given.
    expect(prompt).toContain('C:\\Tools\\ffprobe.EXE')
  })
})
