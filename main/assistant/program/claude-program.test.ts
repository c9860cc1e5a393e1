/*
 * Checks how the agent program is found, downloaded, asked for its sign-in state and run, with
 * real files and real child processes. Each test works in a fresh temporary folder, where place
 * puts empty files that stand for programs. The network is a fetch function handed to the
 * installer, and the sessions run small Node scripts written on the spot. Steps within a test
 * often build on files that earlier steps left, so their order matters.
 */
import { createHash } from 'node:crypto'
import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { createHandDrivenTimers } from '../../../common/hand-driven-timers.ts'
import type { JsonRecord } from '../../../common/json-fields.ts'
import { nodeTimers } from '../../platform/node-timers.ts'
import { LineReader } from '../../runner/line-reader.ts'
import { locateClaude, pinnedClaudeVersion, scrubClaudeEnv } from './claude-program.ts'
import { type SessionExit, startClaudeSession } from './claude-session.ts'
import { macLoginScript, readAuthStatus } from './claude-sign-in.ts'
import { createClaudeInstaller, type InstallParts } from './install-claude.ts'
import { isPictureData, withoutPictures } from './tool-pictures.ts'

let dir: string
beforeEach(() => {
  dir = mkdtempSync(path.join(tmpdir(), 'claude-'))
})
// The retries help on Windows, where a file can stay locked for a moment after its process has
// ended.
afterEach(() => rmSync(dir, { recursive: true, force: true, maxRetries: 5 }))

/**
 * An empty file is enough: locating looks for presence, and a copy without a size file beside it
 * counts as whole.
 */
const place = (...parts: readonly string[]) => {
  const file = path.join(dir, ...parts)
  mkdirSync(path.dirname(file), { recursive: true })
  writeFileSync(file, '')
  return file
}

// Each step adds a program that ranks above those before it, so nothing has to be removed between
// the expectations.
it('finds the newest program that is there, and nothing else where one is named', async () => {
  // The '.' is a relative entry, which the search must pass over.
  const env = { HOME: dir, PATH: ['.', path.join(dir, 'path')].join(path.delimiter) }
  const find = (more = {}) => locateClaude({ env: { ...env, ...more }, system: 'linux', dir: path.join(dir, 'bin') })
  expect(await find()).toBeNull()
  const onPath = place('path', 'claude')
  expect(await find()).toMatchObject({ command: onPath, source: 'path' })
  place('.local', 'bin', 'claude')
  expect(await find()).toMatchObject({ source: 'official' })
  place('bin', '2.1.9', 'claude')
  // Compared as plain text, 2.1.9 would come after 2.1.10. The numeric order has to pick 2.1.10.
  const previous = place('bin', '2.1.10', 'claude')
  expect(await find()).toMatchObject({ command: previous, source: 'app-previous' })
  place('bin', pinnedClaudeVersion, 'claude')
  expect(await find()).toMatchObject({ source: 'app' })
  // Five other programs are in place by now, and still none of them may stand in for the named
  // one.
  expect(await find({ BRONTEL_CLAUDE: '/no/such/file' })).toBeNull()
  // The JSON form is split into a command and its leading arguments, and the command is not looked
  // up on the disk.
  const named = await find({ BRONTEL_CLAUDE: '["node","agent.ts"]' })
  expect(named).toMatchObject({ command: 'node', args: ['agent.ts'], source: 'environment' })
})

// The last column is null where neither output settles the question, which must stay distinct from
// signed out. A warning ahead of the JSON must not spoil the reading.
it.each([
  ['{"loggedIn":true,"email":"a@b.c"}', '', true],
  ['a warning\n{"loggedIn":false}', '', false],
  ['', 'Please run /login', false],
  ['', 'Login required', false],
  ['nonsense', 'time-out', null],
])('reads who is signed in from %j and %j', (stdout, stderr, signedIn) => {
  expect(readAuthStatus(stdout, stderr).signedIn).toBe(signedIn)
})

it('quotes every path in the script that macOS runs', () => {
  const script = macLoginScript({ command: "/it's/claude", args: [] }, { cwd: '/a b', marker: '/m' })
  // An apostrophe closes the quoted part, follows as an escaped character, and opens a new quoted
  // part. The first five lines of the script are not compared.
  expect(script.split('\n').slice(5)).toEqual(["cd '/a b'", "'/it'\\''s/claude' auth login", ''])
})

describe('the download', () => {
  const program = Buffer.from('the program')
  const digest = createHash('sha256').update(program).digest('hex')
  // Makes a fetch that answers the manifest's address with one linux-x64 entry and any other
  // address with `send`. A new Response is made for each call, as a body can be read only once.
  const release =
    (entry: JsonRecord, send: () => Response = () => new Response(program)): typeof fetch =>
    async (address) =>
      String(address).endsWith('manifest.json') ? Response.json({ platforms: { 'linux-x64': entry } }) : send()
  const install = (fetch: typeof globalThis.fetch, more: Partial<InstallParts> = {}) => {
    const parts = { system: 'linux', arch: 'x64', timers: nodeTimers, fetch, ...more } as const
    return createClaudeInstaller(parts)({ env: {}, dir })
  }
  // Gives an empty list both for an empty version folder and for one that was never made.
  const leftOver = () =>
    existsSync(path.join(dir, pinnedClaudeVersion)) ? readdirSync(path.join(dir, pinnedClaudeVersion)) : []

  it('puts the program in place once its digest is right, and clears older ones', async () => {
    place('2.1.9', 'claude')
    // An application that ended in the middle of its download.
    place(pinnedClaudeVersion, 'claude.0a1b2c3d.part')
    // The digest must match in upper case too, and the path in `binary` must not change where the
    // program is put.
    const installed = await install(release({ checksum: digest.toUpperCase(), binary: '../claude' }))
    expect(installed).toMatchObject({ installed: true, version: pinnedClaudeVersion })
    expect(readFileSync(installed.path)).toEqual(program)
    // The first list shows that 2.1.9 is gone, the second that the partial download is gone and
    // the size was noted.
    expect([readdirSync(dir), leftOver()]).toEqual([[pinnedClaudeVersion], ['claude', 'claude.size']])

    const again = release({ checksum: digest })
    expect(await install(again)).toMatchObject({ installed: false })
    // What a full disk or a scanner left of it.
    writeFileSync(installed.path, program.subarray(4))
    // The size file still says 11 bytes while only the 7 of 'program' are left, so the copy does
    // not count as whole and nothing else can be found.
    expect(await locateClaude({ env: { HOME: dir }, system: 'linux', dir })).toBeNull()
    expect(await install(again)).toMatchObject({ installed: true })
    expect(readFileSync(installed.path)).toEqual(program)
  })

  // 64 characters make a well-formed digest that does not match, 63 one that is malformed, and the
  // two must fail with different errors.
  it.each([
    ['claude_integrity_mismatch', release({ checksum: 'a'.repeat(64) }), {}],
    ['claude_manifest_invalid', release({ checksum: 'a'.repeat(63) }), {}],
    ['claude_download_failed:404', release({ checksum: digest }, () => new Response('', { status: 404 })), {}],
    ['claude_download_failed: fetch failed', () => Promise.reject(new TypeError('fetch failed')), {}],
    ['claude_manifest_unavailable:500', async () => new Response('', { status: 500 }), {}],
    ['claude_platform_unsupported', release({}), { arch: 'arm' }],
  ])('fails with %s and leaves nothing behind', async (message, fetch, more) => {
    await expect(install(fetch, more)).rejects.toThrow(message)
    expect(leftOver()).toEqual([])
  })

  it('tells a disk that refuses from a connection that fails', async () => {
    // A file stands where the version's folder has to be, so the install fails on the disk
    // although the fetch would succeed.
    writeFileSync(path.join(dir, pinnedClaudeVersion), 'a file in the way')
    await expect(install(release({ checksum: digest }))).rejects.toThrow('claude_install_failed: ')
  })

  it('gives up when nothing comes any more', async () => {
    const timers = createHandDrivenTimers()
    // Settles only when the installer aborts it, so without a limit of the installer's own this
    // test would hang.
    const stalled: typeof fetch = (_address, init) =>
      new Promise((_resolve, reject) => init?.signal?.addEventListener('abort', () => reject(new Error('aborted'))))
    // The expectation is attached before the clock moves, so that the rejection finds a handler
    // when it comes.
    const failed = expect(install(stalled, { timers })).rejects.toThrow('claude_download_failed')
    // Waits until the installer has set its timer. Advancing the clock sooner could pass before
    // there is anything to fire.
    await expect.poll(() => timers.waiting).toEqual([60_000])
    await timers.advance(60_000)
    await failed
  })
})

describe('a session', () => {
  // Runs the script with the same Node that runs the tests. The .mjs ending allows import and
  // top-level await in it.
  const start = (script: string) => {
    const file = path.join(dir, 'agent.mjs')
    writeFileSync(file, script)
    const messages: JsonRecord[] = []
    const exits: SessionExit[] = []
    const session = startClaudeSession({
      claude: { command: process.execPath, args: [file], path: file, source: 'environment' },
      env: process.env,
      cwd: dir,
      timers: nodeTimers,
      // Throws after noting each message: a failing reader must not keep later messages or answers
      // from arriving.
      onMessage: (message) => {
        messages.push(message)
        throw new Error('a reader that fails')
      },
      onExit: (exit) => exits.push(exit),
    })
    return { session, messages, exits }
  }

  it('reads lines however they arrive, and answers by their id', async () => {
    // The first 20 bytes of the line are ASCII, so the cut at 22 falls inside the three bytes of
    // '한'. Decoding each chunk by itself would garble it.
    const { session, messages, exits } = start(`
      const line = Buffer.from(JSON.stringify({ type: 'a', text: '한글' }) + '\\nno json\\n{"type":"b"}\\n')
      process.stdout.write(line.subarray(0, 22))
      await new Promise((resolve) => setTimeout(resolve, 20))
      process.stdout.write(line.subarray(22))
      process.stdin.on('data', (chunk) => {
        for (const text of String(chunk).trim().split('\\n')) {
          const { request_id, request } = JSON.parse(text)
          const response = { subtype: 'success', request_id, response: { echo: request.subtype } }
          console.log(JSON.stringify({ type: 'control_response', response }))
        }
      })
      process.stdin.on('end', () => { console.error('bye'); process.exit(3) })`)
    // Both requests are under way at once and may reach the script in one chunk, so it splits by
    // line and returns each request_id.
    const answers = await Promise.all(['one', 'two'].map((subtype) => session.control({ subtype })))
    expect(answers).toEqual([
      { ok: true, response: { echo: 'one' } },
      { ok: true, response: { echo: 'two' } },
    ])
    // The line that is no JSON is skipped, and the control responses do not show up among the
    // messages.
    await expect.poll(() => messages).toEqual([{ type: 'a', text: '한글' }, { type: 'b' }])
    await session.close()
    // The script ends by itself once its stdin is closed, so its own exit code and last words come
    // through, and only once.
    expect(exits).toEqual([{ code: 3, stderrTail: 'bye\n' }])
    // After the end, send reports false and control resolves with an error, so neither throws nor
    // waits.
    expect(session.send({})).toBe(false)
    expect(await session.control({ subtype: 'late' })).toEqual({ ok: false, error: 'session_closed' })
  })

  // Skipped on Windows, where a program cannot catch SIGTERM and so cannot refuse it.
  it.skipIf(process.platform === 'win32')(
    'ends a program that does not want to end, with what it started',
    async () => {
      // Parent and child both ignore SIGTERM, so a polite request ends neither of them.
      const { session, messages, exits } = start(`
      import { spawn } from 'node:child_process'
      process.on('SIGTERM', () => {})
      const child = spawn(process.execPath, ['-e', 'process.on("SIGTERM", () => {}); setInterval(() => {}, 1000)'])
      child.once('spawn', () => console.log(JSON.stringify({ child: child.pid })))
      setInterval(() => {}, 1000)`)
      // The message carries the child's pid, so stopping before it arrived would leave nothing to
      // check.
      await expect.poll(() => messages.length).toBe(1)
      await session.stop()
      expect(exits).toHaveLength(1)
      // Polled, as the child may vanish slightly later than the parent whose exit was reported.
      await expect.poll(() => isAlive(Number(messages[0]?.child))).toBe(false)
    },
  )

  it('tells a program that is not there like one that ended', async () => {
    const exits: SessionExit[] = []
    const claude = { command: path.join(dir, 'none'), args: [], path: '', source: 'path' } as const
    const onExit = (exit: SessionExit) => exits.push(exit)
    const session = startClaudeSession({ claude, env: {}, cwd: dir, timers: nodeTimers, onMessage: () => {}, onExit })
    // The failed start shows up as a closed session and one exit with code null, so callers need
    // no separate path for it.
    expect(await session.control({ subtype: 'initialize' })).toEqual({ ok: false, error: 'session_closed' })
    expect(exits).toEqual([{ code: null, stderrTail: '' }])
  })
})

function isAlive(pid: number): boolean {
  try {
    // Signal 0 delivers nothing and only tests whether the process exists; kill throws if it does
    // not.
    return process.kill(pid, 0)
  } catch {
    return false
  }
}

it('leaves out pictures that a tool shows, and nothing that goes back to the agent', () => {
  const data = 'QUJD'.repeat(100_000)
  const image = { type: 'image', source: { type: 'base64', data } }
  // Two pictures must be emptied, while the text that resembles a data field and the same long
  // string under `more` must stay.
  const shown = { type: 'user', message: { content: [image, { type: 'text', text: '"data":"x' }, image] }, more: data }
  const read = JSON.parse(withoutPictures(JSON.stringify(shown)))
  const empty = { type: 'image', source: { type: 'base64', data: '' } }
  expect(read).toEqual({ ...shown, message: { content: [empty, shown.message.content[1], empty] } })
  // Equally long data in a control request has to come through character for character.
  const asked = JSON.stringify({ type: 'control_request', request: { input: { data } } })
  expect(withoutPictures(asked)).toBe(asked)

  // Already while they arrive, so that nothing waits for tens of megabytes to be joined.
  const lines: string[] = []
  const reader = new LineReader((line) => lines.push(line), undefined, undefined, isPictureData)
  const bytes = Buffer.from(`${JSON.stringify(shown)}\n${asked}\n`)
  // At 10,000 bytes a piece, each picture of 400,000 characters is spread over about 40 pieces, so
  // it has to be recognised across their borders.
  for (let at = 0; at < bytes.length; at += 10_000) reader.push(bytes.subarray(at, at + 10_000))
  const arrived = JSON.parse(lines[0] ?? '')
  // The string under `more` alone takes 400,000 characters. With both pictures the line would
  // exceed 1,200,000, so a limit of 500,000 proves that they were dropped.
  expect(lines[0]?.length).toBeLessThan(data.length + 100_000)
  expect(arrived.message.content[1]).toEqual(shown.message.content[1])
  expect(lines[1]).toBe(asked)
})

it('keeps this runtime’s own settings from the program', () => {
  const env = scrubClaudeEnv({ NODE_OPTIONS: '--inspect', CLAUDECODE: '1', HOME: '/h' })
  // HOME passes through, the two runtime names are gone, and the two fixed settings are added
  // although the input had neither.
  expect(env).toEqual({ HOME: '/h', DISABLE_AUTOUPDATER: '1', CLAUDE_CODE_DISABLE_BACKGROUND_TASKS: '1' })
})
