/*
 * Turns the words of a user message into scripted work. The first matching pattern picks a task,
 * which speaks and uses tools through the session and returns the closing text for the turn's
 * result. Some tasks touch real things: they run a command, write files into the working folder,
 * or call the application's own tool server over HTTP. An error thrown by a task is left to the
 * session, which reports it as a failed or stopped turn.
 */
import { execFile } from 'node:child_process'
import { readFileSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { promisify } from 'node:util'
import { appToolIds } from '../../common/assistant/app-tools.ts'
import { type JsonRecord, listOf, parseJson, recordOf, textOrNull, textsOf } from '../../common/json-fields.ts'
import { longformAnswer } from '../account-service/ai-answers/longform.ts'
import { sessionId } from './agent-messages.ts'
import type { AgentSession, ToolOutcome } from './agent-session.ts'
import { forget } from './conversations.ts'

/** What the agent does by words of the user's message, first match. Each gives the closing words of its turn. */
type Task = (session: AgentSession, found: RegExpExecArray) => Promise<string>

/**
 * The order decides where a message fits several patterns. "대본 만들어" holds both 대본 and 만들어 and only
 * writes the script, because that entry comes before the one for the video.
 */
const tasks: readonly (readonly [word: RegExp, task: Task])[] = [
  // Fails with the words after the colon.
  [/오류: *(.+)/, async (_session, [, message]) => Promise.reject(new Error(message))],
  // Ends the program, with those words in its error output.
  [
    /꺼져: *(.+)/,
    async (_session, [, message]) => {
      console.error(message)
      process.exit(1)
    },
  ],
  // No later run of the program can go on with this conversation.
  [
    /잊어/,
    async (session) => {
      forget(sessionId)
      return sayAll(session, '네, 대표님. 다 잊었어요.')
    },
  ],
  // Goes on whatever it is told.
  [
    /고집/,
    async (session) => {
      // Set before the long speech begins, so an interrupt during it no longer aborts the turn.
      session.isStubborn = true
      // The text has 18,000 characters and goes out as 20 pieces of 900. Each waits 15 ms times
      // 2,000, which is 30 seconds, so the speech lasts about ten minutes.
      return sayAll(session, '끝까지 갈게요. '.repeat(2_000), 2_000)
    },
  ],
  [/천천히/, (session) => sayAll(session, '하나씩 차근차근 살펴보고 있어요. '.repeat(60), 60)],
  [/명령/, runCommand],
  [/그림/, showPicture],
  [
    /다른 이름: *(.+)/,
    async (session, [, name]) =>
      sayAll(session, await callApp(session, 'save_production_settings', { mode: 'new', name })),
  ],
  [/대본/, writeScript],
  [/기억/, rememberPassage],
  [/만들어|제작/, makeVideo],
  [/프리셋|설정/, async (session) => sayAll(session, await callApp(session, 'production_settings'))],
]

/**
 * The whole match goes to the task, so it can use the captured words as well as the full message
 * in the match's input.
 */
export async function workOn(text: string, session: AgentSession): Promise<string> {
  await session.think('대표님 말씀을 살펴볼게요.')
  for (const [word, task] of tasks) {
    const found = word.exec(text)
    if (found) return task(session, found)
  }
  return sayAll(session, `네, 대표님. 「${text.trim().slice(0, 60)}」라고 하셨죠? 바로 살펴볼게요.`)
}

/**
 * Returns what it has just said, so the result of the turn repeats its last spoken message word
 * for word.
 */
async function sayAll(session: AgentSession, text: string, slowness = 1): Promise<string> {
  await session.say(text, slowness)
  return text
}

/**
 * Always asks first, whatever the settings allow. A refusal comes back as null and changes only
 * the closing words; the command is then never run.
 */
async function runCommand(session: AgentSession): Promise<string> {
  const command = 'ls'
  const run = async () => {
    const { stdout } = await promisify(execFile)(command)
    return { content: stdout, structured: { stdout, stderr: '' } }
  }
  await session.say('폴더에 무엇이 있는지 볼게요.')
  const outcome = await session.use('Bash', { command, description: '폴더 보기' }, run, { ask: true })
  return sayAll(session, outcome ? '폴더를 살펴봤어요, 대표님.' : '알겠어요, 그 명령은 쓰지 않을게요.')
}

/** As large as a photo of a camera. */
async function showPicture(session: AgentSession): Promise<string> {
  // No file is read. The 10,485,760 characters are valid base64 and decode to 7,864,320 bytes, and
  // they appear twice in the tool's result.
  const data = 'A'.repeat(10 * 1024 ** 2)
  await session.use('Read', { file_path: path.resolve('thumbnail.png') }, () => ({
    content: [{ type: 'image', source: { type: 'base64', media_type: 'image/png', data } }],
    structured: { type: 'image', file: { base64: data, type: 'image/png' } },
  }))
  return sayAll(session, '그림을 봤어요, 대표님.')
}

/** A film of the runner's double, and how long it is there. */
const film = { url: 'https://www.youtube.com/watch?v=dQw4w9WgXcQ', seconds: 36 }

const subtitles = Array.from({ length: 200 }, (_, line) => {
  const clock = `00:${String(Math.floor((line * (film.seconds - 4)) / 200)).padStart(2, '0')}`
  return `${clock} wow this is amazing number ${line}`
}).join('\n')

async function writeScript(session: AgentSession): Promise<string> {
  const { url } = film
  const meta = { durationSec: film.seconds, title: 'First days in Seoul', channel: 'Sample Travels', url }
  const facts = { persona: '포빈', narration_min: 60, source: url, source_channel: meta.channel, url }
  const script = longformAnswer({ ...facts, subs_timed: subtitles })
  // Cuts the canned answer into pairs of name and text at its FILE and END marks.
  const files = [...script.matchAll(/===FILE:(.+?)===\n([\s\S]*?)\n===END===/g)].map(([, name = '', text = '']) => [
    name,
    text,
  ])
  await session.say('자막부터 정리하고 대본을 쓸게요.')
  for (const [name = '', content = ''] of [
    ['subs_timed.txt', subtitles],
    ['meta.json', JSON.stringify(meta)],
    ...files,
  ]) {
    const file_path = path.resolve(name)
    // Handed to the session and run only after the call has been announced, so a turn stopped
    // before that leaves this file unwritten.
    const write = () => {
      writeFileSync(file_path, content)
      return {
        content: `${name} 저장`,
        structured: { type: 'create', filePath: file_path, content, structuredPatch: [] },
      }
    }
    await session.use('Write', { file_path, content }, write)
  }
  return sayAll(session, '네 파일을 모두 썼어요, 대표님. 이대로 영상을 만들까요?')
}

async function rememberPassage(session: AgentSession, { input }: RegExpExecArray): Promise<string> {
  const guideline = readFileSync('CLAUDE.md', 'utf8')
  // Looks for the first line of more than 20 characters that occurs exactly once: splitting the
  // text by it must give two parts. A repeated line would not tell which place the change means.
  const passage = guideline.split('\n').find((line) => line.length > 20 && guideline.split(line).length === 2) ?? ''
  const changes = [{ old: passage, new: `${passage} (${input.trim().slice(0, 40)})` }]
  return sayAll(session, await callApp(session, 'edit_guideline', { mode: 'overwrite', why: input.trim(), changes }))
}

async function makeVideo(session: AgentSession): Promise<string> {
  // Asks for the settings first but uses nothing of the answer, and goes on to the video even when
  // that first call was refused.
  await callApp(session, 'production_settings')
  return sayAll(session, await callApp(session, 'make_video'))
}

/** Calls a tool of the application the way the agent does: by its server's address, and only after asking where it must. */
async function callApp(session: AgentSession, tool: string, args: JsonRecord = {}): Promise<string> {
  // Permission goes by the full id, which ends in two underscores and the tool's name, while the
  // server is called with the short name.
  const id = appToolIds.find((known) => known.endsWith(`__${tool}`)) ?? tool
  const outcome = await session.use(id, args, (stop) => callServer({ program: session.args, stop }, tool, args), {
    ask: !isAllowed(id),
  })
  return typeof outcome?.content === 'string' ? outcome.content : '알겠어요, 하지 않을게요.'
}

/**
 * The settings are read again at each call, so a permission granted meanwhile counts at once. A
 * missing or unreadable file means not allowed, and the agent asks.
 */
function isAllowed(id: string): boolean {
  try {
    const { permissions } = recordOf(JSON.parse(readFileSync('.claude/settings.local.json', 'utf8')))
    return textsOf(recordOf(permissions).allow).includes(id)
  } catch {
    return false
  }
}

interface Caller {
  /** The arguments with which the program was started. */
  readonly program: readonly string[]
  /** Who is stopped waits no longer, which the application takes for a withdrawal. */
  readonly stop: AbortSignal
}

async function callServer({ program, stop }: Caller, name: string, input: JsonRecord): Promise<ToolOutcome> {
  // The argument after --mcp-config is taken as the path of a JSON file, and the first server
  // named in it receives the call.
  const config = recordOf(JSON.parse(readFileSync(program[program.indexOf('--mcp-config') + 1] ?? '', 'utf8')))
  const server = Object.values(recordOf(config.mcpServers)).map(recordOf)[0]
  const response = await fetch(textOrNull(server?.url) ?? '', {
    method: 'POST',
    signal: stop,
    headers: { 'content-type': 'application/json', accept: 'application/json, text/event-stream' },
    body: JSON.stringify({ jsonrpc: '2.0', id: 1, method: 'tools/call', params: { name, arguments: input } }),
  })
  // The reply is read as an event stream: the first line starting with "data: " holds the JSON-RPC
  // answer.
  const [, data = ''] = /^data: (.+)$/m.exec(await response.text()) ?? []
  const result = recordOf(recordOf(parseJson(data)).result)
  const text = listOf(result.content).map((block) => textOrNull(recordOf(block).text) ?? '')
  // A reply without any text still gives a sentence, so the turn has something to say.
  return { content: text.join('\n') || '답이 없어요.', isError: result.isError === true }
}
