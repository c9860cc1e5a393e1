import { randomBytes } from 'node:crypto'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { readPatiently, removePatiently } from '../files/patience.ts'
import { type ProgramResult, runProgram } from './run-program.ts'

/**
 * Windows' registry. What its tool prints comes in the code page of the system, in which Korean paths can't be told from
 * each other; what it exports into a file is UTF-16.
 */

type RunProgram = (
  program: string,
  args: readonly string[],
  options?: { readonly timeoutMs?: number },
) => Promise<ProgramResult>

/** The text values of a key, by name; empty when the computer has no such key. The key's own value is named "". */
export async function readRegistryValues(
  key: string,
  { timeoutMs = 3_000, folder = tmpdir(), run = runProgram as RunProgram } = {},
): Promise<ReadonlyMap<string, string>> {
  const file = join(folder, `tallowin-${randomBytes(6).toString('hex')}.reg`)
  try {
    await run('reg', ['export', key, file, '/y'], { timeoutMs })
    return exportedRegistryValues(await readPatiently(file))
  } catch {
    return new Map()
  } finally {
    await removePatiently(file).catch(() => {
      // The system clears its temporary folder.
    })
  }
}

/** The text values of an exported key, by name. */
export function exportedRegistryValues(file: Uint8Array): ReadonlyMap<string, string> {
  const isUtf16 = file[0] === 0xff && file[1] === 0xfe
  const text = new TextDecoder(isUtf16 ? 'utf-16le' : 'utf-8').decode(file)
  const values = new Map<string, string>()
  // Long values go on in the next line.
  for (const line of text.replace(/\\\r?\n\s*/g, '').split(/\r?\n/)) {
    const [, named, plain, bytes] =
      /^(@|"(?:[^"\\]|\\.)*")=(?:"((?:[^"\\]|\\.)*)"|hex\(2\):([0-9a-f,]+))$/i.exec(line.trim()) ?? []
    const value = plain === undefined ? expandableText(bytes) : unescaped(plain)
    if (named !== undefined && value !== null) values.set(named === '@' ? '' : unescaped(named.slice(1, -1)), value)
  }
  return values
}

export function withoutQuotes(text: string): string {
  return text.replace(/^"(.*)"$/, '$1')
}

/** Texts with variables in them are exported byte by byte. */
function expandableText(bytes: string | undefined): string | null {
  if (bytes === undefined) return null
  return Buffer.from(bytes.replaceAll(',', ''), 'hex').toString('utf16le').replace(/\0+$/, '')
}

function unescaped(text: string): string {
  return text.replace(/\\(.)/g, '$1')
}
