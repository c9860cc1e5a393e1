/** What tells this computer and its user apart from others, as it turns up in paths, addresses and messages. */
export interface RedactionEnv {
  readonly home: string | null
  readonly user: string | null
  readonly host: string | null
  /** The home folder in the short form that old Windows programs use, such as C:\Users\KIMJIN~1. */
  readonly shortHomes: readonly string[]
}

/** Returns a function that replaces the home folder, the user's name and the computer's name in every written form. */
export function machineNameFilter(env: RedactionEnv): (text: string) => string {
  const rules: (readonly [RegExp, string])[] = []
  const homes = [env.home, ...env.shortHomes].flatMap((home) => (home === null ? [] : (buildHomePattern(home) ?? [])))
  if (homes.length > 0) rules.push([new RegExp(`(?:${homes.join('|')})${notInName}`, 'gi'), '<HOME>'])
  rules.push([anyShortHome, '<HOME>'])
  if (env.user !== null && env.user.length >= 2) {
    const forms = [...nameVariants(env.user).map(escaped), ...shortNamePattern(env.user)]
    rules.push([wholeWord(forms), '<user>'])
  }
  const hosts = [env.host, env.host?.split('.')[0]].filter((host): host is string => (host?.length ?? 0) >= 2)
  if (hosts.length > 0) rules.push([wholeWord([...new Set(hosts)].sort(longestFirst).map(escaped)), '<host>'])
  return (text) => rules.reduce((result, [pattern, replacement]) => result.replace(pattern, replacement), text)
}

const separator = '(?:\\\\{1,4}|/|%5C|%2F)'
const notInName = '(?![\\w.-])'
/** Caught even when this computer's own short home is not known. */
const anyShortHome = new RegExp(
  `(?:(?:[a-z](?::|%3A)|/[a-z])${separator})?(?<!\\w)Users${separator}[\\w$#!&@^{}()'-]{1,7}~\\d{1,3}${notInName}`,
  'gi',
)

function buildHomePattern(home: string): string | null {
  if (home.trim().length <= 1) return null
  const segments = home.trim().split(/[\\/]+/)
  if (segments.at(-1) === '') segments.pop()
  if (!segments.some((segment) => segment !== '')) return null
  return segments
    .map((segment, index) => {
      const drive = index === 0 ? /^([a-z]):$/i.exec(segment)?.[1] : undefined
      if (drive !== undefined) return `(?:${drive}(?::|%3A)|/${drive})`
      return segment === '' ? '' : `(?:${nameVariants(segment).map(escaped).join('|')})`
    })
    .join(separator)
}

/** The name as it stands, in an address, and escaped inside JSON; Korean also in the split form that macOS gives. */
function nameVariants(name: string): readonly string[] {
  const variants = [name.normalize('NFC'), name.normalize('NFD'), name].flatMap((form) => [
    form,
    urlEncoded(form),
    form.replace(/[^\x00-\x7f]/g, (unit) => `\\u${unit.charCodeAt(0).toString(16).padStart(4, '0')}`),
  ])
  return [...new Set(variants)].sort(longestFirst)
}

function urlEncoded(name: string): string {
  try {
    return encodeURIComponent(name)
  } catch {
    return name
  }
}

/** What Windows makes of a long name for old programs: up to six letters, a wave and a number. */
function shortNamePattern(name: string): readonly string[] {
  const letters = name.toUpperCase().replace(/[^A-Z\d]/g, '')
  return letters === '' ? [] : [`${letters.slice(0, 6)}~\\d{1,3}`]
}

/** The names as words of their own. A user called "home" must not break up an earlier "<HOME>". */
function wholeWord(patterns: readonly string[]): RegExp {
  return new RegExp(`(?<!\\w)(?!(?<=<)(?:HOME|user|host|email)>)(?:${patterns.join('|')})(?!\\w)`, 'gi')
}

function longestFirst(one: string, other: string): number {
  return other.length - one.length
}

export function escaped(text: string): string {
  return text.replace(/[\\^$.*+?()[\]{}|/-]/g, '\\$&')
}
