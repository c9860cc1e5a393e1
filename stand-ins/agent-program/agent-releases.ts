import { createHash } from 'node:crypto'
import path from 'node:path'
import { type Exchange, Refusal, sendJson } from '../account-service/exchange.ts'

/**
 * The release downloads of the agent program's double: a small script that starts it with this Node. Windows starts no
 * scripts in place of programs, so there the vendor's own releases stay in use.
 */
const quote = (text: string) => `'${text.replaceAll("'", "'\\''")}'`
const program = path.join(import.meta.dirname, 'agent-program.ts')
const launcher = `#!/bin/sh\nexec ${quote(process.execPath)} ${quote(program)} "$@"\n`

/** The manifest or the program, by the end of the address. */
export function sendAgentRelease({ url, response }: Exchange): void {
  if (url.pathname.endsWith('/claude')) response.end(launcher)
  else if (url.pathname.endsWith('/manifest.json')) sendJson(response, 200, manifest())
  else throw new Refusal(404, 'not_found')
}

function manifest() {
  const entry = {
    checksum: createHash('sha256').update(launcher).digest('hex'),
    binary: 'claude',
    size: launcher.length,
  }
  const keys = ['linux', 'darwin'].flatMap((system) => ['x64', 'arm64'].map((arch) => `${system}-${arch}`))
  return { platforms: Object.fromEntries(keys.map((key) => [key, entry])) }
}
