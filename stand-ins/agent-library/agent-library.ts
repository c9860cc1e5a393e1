/*
 * Plays one scripted agent turn as an async generator. It stores the prompt in the working folder,
 * runs the example command found there, and writes the files cut from a canned long answer. Each
 * tool use first passes the caller's hooks, then its message is yielded, and the real work follows
 * only when the caller asks for the next message. A refused tool, an abort, a failed command or a
 * fault file ends the generator with an error instead of a result.
 */
import { execFile } from 'node:child_process'
import { readdirSync, readFileSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { promisify } from 'node:util'
import type { Options } from '@anthropic-ai/claude-agent-sdk'
import { longformAnswer } from '../account-service/ai-answers/longform.ts'

/**
 * Plays the model vendor's agent library: an agent that works in its folder at once and costs nothing. What it says and
 * does comes as the library's own messages. A file "agent-fault.txt" in the folder makes it fail with the file's text; what
 * it was told lies in "agent-orders.txt". It does nothing but its task, so it fails when the application refuses it a tool.
 */
export async function* query({ options }: { readonly prompt: string; readonly options: Options }) {
  const dir = options.cwd ?? '.'
  // A file that cannot be read counts as empty, so a missing fault file simply means that no fault
  // is wanted.
  const read = (name: string) => {
    try {
      return readFileSync(path.join(dir, name), 'utf8')
    } catch {
      return ''
    }
  }
  const pause = () => wait(150, undefined, { signal: options.abortController?.signal })
  const say = (...content: readonly object[]) => ({ type: 'assistant', message: { content } })
  const use = async (name: string, input: { readonly [field: string]: string }) => {
    const call = {
      tool_name: name,
      tool_input: input,
      tool_use_id: 'tool',
      session_id: '',
      transcript_path: '',
      cwd: dir,
    }
    const { signal } = options.abortController ?? new AbortController()
    // Hooks run one after the other and the first denial throws, so neither the tool message nor
    // the work behind it happens. Any other decision lets the tool through.
    for (const hook of options.hooks?.PreToolUse?.flatMap(({ hooks }) => hooks) ?? []) {
      const answer = await hook({ hook_event_name: 'PreToolUse', ...call }, 'tool', { signal })
      const decision = 'hookSpecificOutput' in answer ? answer.hookSpecificOutput : undefined
      if (decision?.hookEventName === 'PreToolUse' && decision.permissionDecision === 'deny') {
        throw new Error(`${name}: ${decision.permissionDecisionReason}`)
      }
    }
    return { type: 'tool_use', name, input }
  }
  const prompt = typeof options.systemPrompt === 'string' ? options.systemPrompt : ''
  const startedAt = Date.now()
  writeFileSync(path.join(dir, 'agent-orders.txt'), prompt)

  await pause()
  yield say(
    { type: 'text', text: '자막부터 읽어 볼게요' },
    await use('Read', { file_path: path.join(dir, 'subs_clean.txt') }),
  )
  await pause()
  // Takes the back-quoted example out of the prompt and puts a 5 where the seconds belong: "-y -ss
  // 초 -i a.mp4" becomes "-y -ss 5 -i a.mp4". Without an example the command is empty and bash does
  // nothing.
  const [, example = ''] = /`(\S+ -y -ss 초 [^`]+)`/.exec(prompt) ?? []
  const command = example.replace(' 초 ', ' 5 ')
  yield say(await use('Bash', { command }))
  await promisify(execFile)('bash', ['-c', command], { cwd: dir })
  // Read only after the command has run, so a run that is made to fail still leaves its orders and
  // the command's output behind.
  const fault = read('agent-fault.txt')
  if (fault) throw new Error(fault)
  const [, least = '100'] = /나레이션 대본 \*\*(\d+)~/.exec(prompt) ?? []
  const [, persona = ''] = /너는 \*\*(.+?)\*\*/.exec(prompt) ?? []
  const [, wish = ''] = /대표님 추가 요청: (.+)/.exec(prompt) ?? []
  const answer = longformAnswer({
    persona,
    narration_min: least,
    subs_timed: read('subs_timed.txt'),
    source: 'vlog_source_h264.mp4',
  })
  // The lazy match ends each file at its own END mark; a greedy one would swallow the files
  // between the first and the last.
  for (const [, name = '', content = ''] of answer.matchAll(/===FILE:(.+?)===\n([\s\S]*?)\n===END===/g)) {
    yield say(await use('Write', { file_path: path.join(dir, name) }))
    await pause()
    writeFileSync(path.join(dir, name), content)
  }
  yield say({ type: 'text', text: wish ? `말씀하신 대로 고쳤어요: ${wish.slice(0, 80)}` : '네 파일을 모두 썼어요' })
  yield {
    type: 'result',
    subtype: 'success',
    result: `${readdirSync(dir).length}개 파일이 있는 폴더에서 대본을 마쳤어요`,
    total_cost_usd: 0.42,
    num_turns: 7,
    duration_ms: Date.now() - startedAt,
    usage: {
      input_tokens: 1_200,
      cache_creation_input_tokens: 0,
      cache_read_input_tokens: 8_000,
      output_tokens: 3_400,
    },
  }
}
