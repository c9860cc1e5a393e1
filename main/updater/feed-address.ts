import type { AccountSession } from '../../common/account/account-session.ts'

/** The public folder that holds the installers. Packaged builds know no other host. */
export const builtInUpdateFeed = 'https://files.tallowin.example/storage/v1/object/public/installers/updates'

export type FeedAddress =
  | { readonly url: string; readonly source: 'server' }
  | { readonly url: string; readonly source: 'default'; readonly rejected?: string }

/** The feed that the account service names, while its word counts. */
export function sessionUpdateFeed({ status, update_feed_url }: AccountSession): string | null {
  return status === 'valid' || status === 'update_required' ? update_feed_url : null
}

/** An installer runs with the user's rights, so a feed must lie inside an allowed one, spelled plainly. */
export function checkFeedUrl(value: unknown, allowed: readonly string[] = [builtInUpdateFeed]): FeedAddress {
  const fallback = { url: allowed[0] ?? builtInUpdateFeed, source: 'default' } as const
  if (typeof value !== 'string' || !value.trim()) return fallback
  const text = value.trim()
  if (!URL.canParse(text)) return { ...fallback, rejected: 'not a URL' }
  const address = new URL(text)
  const rejected = feedProblem(address, allowed)
  return rejected === null ? { url: address.href, source: 'server' } : { ...fallback, rejected }
}

function feedProblem(address: URL, allowed: readonly string[]): string | null {
  if (address.protocol !== 'https:') return 'not https'
  if (address.username || address.password) return 'credentials in URL'
  // An empty query leaves no trace in `search`, but one in the address.
  if (/[?#]/.test(address.href)) return 'query/hash not allowed'
  const feeds = allowed.map((feed) => new URL(feed)).filter((feed) => feed.origin === address.origin)
  if (feeds.length === 0) return `host not allowed: ${address.host}`
  const path = address.pathname
  if (path.includes('%')) return 'encoded path not allowed'
  const isInside = feeds.some((feed) => {
    const folder = feed.pathname.replace(/\/$/, '')
    return path === folder || path.startsWith(`${folder}/`)
  })
  return isInside ? null : `path not allowed: ${path}`
}
