import { thumbnailAddress } from '../projects/video-id.ts'

/** Links of archived videos. They are old and pasted, so more is taken for one than where a video is to be made from. */

interface LinkParts {
  readonly scheme: string
  readonly host: string
  readonly path: string
  readonly query: string
}

const absoluteLink = /^([a-z][a-z\d+.-]*):\/\/(?:[^/?#\s]*@)?([^/?#\s:]+)(?::\d*)?([^?#\s]*)(?:\?([^#]*))?/i

function linkParts(text: string): LinkParts | null {
  const [whole, scheme = '', host = '', path = '', query = ''] = absoluteLink.exec(text.trim()) ?? []
  return whole === undefined ? null : { scheme: scheme.toLowerCase(), host: host.toLowerCase(), path, query }
}

/** The video that the link names; empty when it names none. */
export function linkVideoId(link: string | null | undefined): string {
  const text = link ?? ''
  const parts = linkParts(text)
  if (parts?.host.includes('youtu.be')) return parts.path.slice(1).trim()
  if (parts?.path.startsWith('/shorts/')) return parts.path.split('/')[2] ?? ''
  const named = /(?:^|&)v=([^&]+)/.exec(parts?.query ?? '')?.[1]
  return named ?? /shorts\/([\w-]{6,})/.exec(text)?.[1] ?? /[?&]v=([\w-]{6,})/.exec(text)?.[1] ?? ''
}

export function isYoutubeLink(text: string): boolean {
  const parts = linkParts(text)
  return Boolean(parts?.scheme.startsWith('http') && /youtube\.com|youtu\.be/.test(parts.host))
}

/** Links of shorts say so. */
export const typeOfLink = (link: string): '롱폼' | '쇼츠' => (link.includes('/shorts/') ? '쇼츠' : '롱폼')

const placeholderThumbnailSvg =
  '<svg xmlns="http://www.w3.org/2000/svg" width="640" height="360"><rect width="100%" height="100%" fill="#0c1430"/>' +
  '<text x="50%" y="50%" dominant-baseline="middle" text-anchor="middle" fill="#c9d8ff" font-family="Arial" font-size="24">' +
  'No Thumbnail</text></svg>'

/** The video's picture, or one that says that there is none. */
export function referenceThumbnailUrl(link = ''): string {
  const id = linkVideoId(link)
  return id
    ? thumbnailAddress(id, 'hqdefault')
    : `data:image/svg+xml;utf8,${encodeURIComponent(placeholderThumbnailSvg)}`
}
