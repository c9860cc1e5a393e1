import { fork } from 'node:child_process'
import os from 'node:os'
import path from 'node:path'
import { projectRoot } from './build.ts'

type Environment = Readonly<Record<string, string | undefined>>

export interface RunningStandIns {
  /** Settings that lead the application to them. */
  readonly env: Readonly<Record<string, string>>
  stop(): void
}

/**
 * The programs and services outside the system, played by small ones on this computer, so that a development build is
 * signed in and works offline. A setting that already names a real one stays; packaged builds know their own.
 */
export async function startStandIns(
  environment: Environment,
  accountFile = path.join(os.tmpdir(), `tallowin-accounts-${os.userInfo().username}.json`),
): Promise<RunningStandIns> {
  if (environment.KESTRELBY_PACKAGED === '1') return { env: {}, stop: () => {} }
  const runner = environment.KESTRELBY_PYTHON
    ? {}
    : {
        KESTRELBY_PYTHON: path.join(projectRoot, 'stand-ins', 'runner', 'start.mjs'),
        KESTRELBY_AGENT_LIBRARY: path.join(projectRoot, 'stand-ins', 'agent-library', 'agent-library.ts'),
      }
  if (environment.KESTRELBY_ACCOUNT_URL) return { env: runner, stop: () => {} }
  const program = path.join(projectRoot, 'stand-ins', 'account-service', 'start.ts')
  const child = fork(program, ['--file', accountFile], {
    env: { ...environment },
    stdio: ['ignore', 'inherit', 'inherit', 'ipc'],
  })
  const address = await new Promise<string>((resolve, reject) => {
    child.once('message', (message) => resolve(String(message)))
    child.once('exit', () => reject(new Error('the stand-in account service did not start')))
  })
  const services = ['ACCOUNT', 'SUPPORT', 'DELETION_API', 'KEY_CHECK', 'WIKI', 'VIDEO_PLATFORM']
  const releases = `${address}/claude-code-releases`
  // Set to nothing, it leaves the real agent program to whoever wants to try that one.
  const isRealAgent = process.platform === 'win32' || environment.KESTRELBY_CLAUDE_RELEASES_URL !== undefined
  const agent = isRealAgent ? {} : { KESTRELBY_CLAUDE_RELEASES_URL: releases }
  const env = { ...runner, ...agent, ...Object.fromEntries(services.map((name) => [`KESTRELBY_${name}_URL`, address])) }
  return { env, stop: () => child.kill() }
}
