import type { SystemFacts } from '../platform/platform.ts'
import { powerShell } from '../platform/run-program.ts'
import { machineNameFilter, type RedactionEnv } from './machine-names.ts'
import { filtered, filterSecretPairs, isSecretKeyName } from './secret-pairs.ts'
import { bearerForm, keyForm, webTokenForm } from './token-forms.ts'

/**
 * Keeps secrets and the user's identity out of what people read: logs on the disk, reports, support messages. One
 * redactor serves the process, because it knows every key that was ever stored or typed.
 */
export interface Redactor {
  /** A copy of the value without secrets, e-mail addresses, and the names of the home folder, user and computer. */
  redact(value: string, options?: RedactOptions): string
  redact(value: unknown, options?: RedactOptions): unknown
  /** From now on this key never shows anywhere. */
  registerSecret(text: string): void
  /** Only hides the registered keys, and leaves the last characters so that a reader can tell which one was meant. */
  maskSecrets(text: string): string
  /** Learns the home folder's short form on Windows. Runs once; never fails. */
  windowsShortHomes(): Promise<void>
}

export interface RedactOptions {
  /** More texts to treat as secrets. */
  readonly secrets?: readonly string[]
}

export type RedactorFacts = Pick<SystemFacts, 'id' | 'hostName' | 'userName' | 'environment'> & {
  readonly folders: Pick<SystemFacts['folders'], 'home'>
}

const shortestRegisteredSecret = 12
const shortestSecret = 8
const deepest = 20

export function createRedactor(facts: RedactorFacts, askShortPath = shortPathOf): Redactor {
  /** Longest first: a key that begins like a longer one must not leave the longer one's rest. */
  let registered: readonly string[] = []
  const env = currentRedactionEnv(facts)
  let filterMachineNames = machineNameFilter(env)
  let shortHomeLookup: Promise<void> | null = null

  const redactString = (text: string, secrets: readonly string[]): string => {
    if (text === '') return text
    let result = text
    for (const secret of secrets) result = result.replaceAll(secret, filtered)
    result = result
      .replace(cookieFileLine, `$1${filtered}`)
      .replace(headerLine, `$1${filtered}`)
      .replace(bearerForm, `$1 ${filtered}`)
    result = filterSecretPairs(result)
      .replace(webTokenForm, filtered)
      .replace(keyForm, filtered)
      .replace(emailAddress, '<email>')
    return filterMachineNames(result)
  }

  const redactValue = (value: unknown, secrets: readonly string[], depth: number, path: Set<object>): unknown => {
    if (typeof value === 'string') return redactString(value, secrets)
    if (typeof value !== 'object' || value === null) return value
    if (depth > deepest) return '[depth]'
    if (path.has(value)) return '[circular]'
    path.add(value)
    const result = redactObject(value, secrets, depth, path)
    path.delete(value)
    return result
  }

  const redactObject = (value: object, secrets: readonly string[], depth: number, path: Set<object>): unknown => {
    if (Array.isArray(value)) return value.map((item) => redactValue(item, secrets, depth + 1, path))
    if (value instanceof Error) {
      const { name, message, stack } = value
      return redactValue({ name, message, stack }, secrets, depth + 1, path)
    }
    if (!isPlainRecord(value)) return redactString(plainText(value), secrets)
    return Object.fromEntries(
      Object.entries(value).map(([key, member]) => {
        const secret = isSecretKeyName(key) && (typeof member === 'string' ? member !== '' : isObject(member))
        return [redactString(key, secrets), secret ? filtered : redactValue(member, secrets, depth + 1, path)]
      }),
    )
  }

  function redact(value: string, options?: RedactOptions): string
  function redact(value: unknown, options?: RedactOptions): unknown
  function redact(value: unknown, options: RedactOptions = {}): unknown {
    const secrets = [...(options.secrets ?? []), ...registered].filter((secret) => secret.length >= shortestSecret)
    const written = new Set(secrets.flatMap((secret) => [secret, encodeURIComponent(secret.toWellFormed())]))
    return redactValue(value, [...written].sort(longestFirst), 0, new Set())
  }

  return {
    redact,
    registerSecret: (text) => {
      if (text.length < shortestRegisteredSecret || registered.includes(text)) return
      registered = [...registered, text].sort(longestFirst)
    },
    maskSecrets: (text) => {
      let result = text
      for (const secret of registered) {
        if (result.includes(secret)) result = result.replaceAll(secret, () => `…${secret.slice(-4)}`)
      }
      return result
    },
    windowsShortHomes: () => {
      shortHomeLookup ??= lookUpShortHome(facts, askShortPath).then((shortHome) => {
        if (shortHome !== null) filterMachineNames = machineNameFilter({ ...env, shortHomes: [shortHome] })
      })
      return shortHomeLookup
    },
  }
}

/** A line of a browser's cookie file: domain, whether subdomains count, path, whether it needs https, expiry. */
const cookieFileLine = /^((?:#HttpOnly_)?[^\t\r\n]+\t(?:TRUE|FALSE)\t[^\t\r\n]*\t(?:TRUE|FALSE)\t-?\d+\t)[^\r\n]*/gm
const headerLine = /((?<![\w.-])(?:(?:proxy-)?authorization|(?:set-)?cookies?)[ \t]*:[ \t]*)[^\s][^\r\n]*/gi
const emailAddress = /(?<![\w.%+-])[\w.%+-]+(?:@|%40)(?:[a-z\d-]+\.)+[a-z]{2,}/gi

function currentRedactionEnv({ folders, hostName, userName, environment }: RedactorFacts): RedactionEnv {
  return {
    home: folders.home || null,
    user: userName ?? environment.USERNAME ?? environment.USER ?? null,
    host: hostName || null,
    shortHomes: [],
  }
}

async function lookUpShortHome(
  { id, folders: { home } }: RedactorFacts,
  askShortPath: (path: string) => Promise<string>,
): Promise<string | null> {
  if (id !== 'win32' || home === '' || /["%]/.test(home)) return null
  try {
    const short = (await askShortPath(home)).trim().split('\n').at(-1)?.trim() ?? ''
    return short.includes('~') && short.toLowerCase() !== home.toLowerCase() ? short : null
  } catch {
    // The general form of short home folders is caught without it.
    return null
  }
}

async function shortPathOf(path: string): Promise<string> {
  const script = '(New-Object -ComObject Scripting.FileSystemObject).GetFolder($env:TLW_FOLDER).ShortPath'
  return (await powerShell(script, { TLW_FOLDER: path }, 3_000)).stdout
}

function isObject(value: unknown): value is object {
  return typeof value === 'object' && value !== null
}

function isPlainRecord(value: object): boolean {
  const prototype: unknown = Object.getPrototypeOf(value)
  return prototype === null || prototype === Object.prototype
}

function plainText(value: object): string {
  try {
    return String(value)
  } catch {
    return '[object]'
  }
}

function longestFirst(one: string, other: string): number {
  return other.length - one.length
}
