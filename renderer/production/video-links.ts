/** Links to videos, as people type and paste them. */

const shortLinkHosts = ['youtu.be', 'www.youtu.be']
const videoLinkHosts: ReadonlySet<string> = new Set([
  'youtube.com',
  'www.youtube.com',
  'm.youtube.com',
  'music.youtube.com',
  ...shortLinkHosts,
])
const videoPathPrefixes = ['/shorts/', '/live/', '/embed/', '/v/']
const videoIdPattern = /^[A-Za-z0-9_-]{11}$/

/** What an address goes on with: only what addresses hold, and no punctuation of the sentence around it. */
export const restOfAddress = String.raw`[\w\-.~:/?#[\]@!$&'()*+,;=%]*[\w\-~/#@$&*+=%]`
const linkPattern = new RegExp(`(?:https?://|(?:www\\.)?(?:youtube\\.com|youtu\\.be))${restOfAddress}`, 'gi')

export function withSecureScheme(text: string): string {
  const link = text.trim()
  return /^https?:\/\//i.test(link) ? link : `https://${link}`
}

function parseLinkUrl(text: string): URL | null {
  return text.trim() ? URL.parse(withSecureScheme(text)) : null
}

/** The video that a link names, or null for every other text. */
export function youtubeVideoId(text: string): string | null {
  const url = parseLinkUrl(text)
  const id = url && videoLinkHosts.has(url.hostname) ? idIn(url) : null
  return id && videoIdPattern.test(id) ? id : null
}

function idIn(url: URL): string | null | undefined {
  if (shortLinkHosts.includes(url.hostname)) return url.pathname.replace(/^\/+/, '').split('/')[0]
  if (url.pathname === '/watch') return url.searchParams.get('v')
  const prefix = videoPathPrefixes.find((start) => url.pathname.startsWith(start))
  return prefix && url.pathname.slice(prefix.length).split('/')[0]
}

/** The link in a field of its own; a video's without the particle or comma that was copied along. Null for other texts. */
export function pastedLink(text: string): string | null {
  const pasted = text.trim()
  if (!/^https?:\/\/\S/i.test(pasted)) return null
  const [link = ''] = pasted.match(linkPattern) ?? []
  // Further words would be lost without a word.
  return !/\s/.test(pasted) && youtubeVideoId(link) ? link : pasted
}

/** What is wrong with a text that should be the link of one video; null when nothing is. */
export function videoLinkProblem(text: string): string | null {
  if (youtubeVideoId(text)) return null
  const host = parseLinkUrl(text)?.hostname
  return host && videoLinkHosts.has(host)
    ? '영상 하나의 링크가 아니에요 — 채널이나 재생목록 주소 같아요. 유튜브에서 영상을 열고 주소창의 주소(youtube.com/watch?v=… 또는 youtu.be/…)를 넣어 주세요.'
    : '유튜브 영상 링크만 받아요 — 유튜브에서 영상을 열고 주소창의 주소를 넣어 주세요.'
}

/** The first link of a video within a message. */
export function findVideoLink(text: string): string | null {
  const links = text.match(linkPattern) ?? []
  return links.map(withSecureScheme).find((link) => youtubeVideoId(link) !== null) ?? null
}
