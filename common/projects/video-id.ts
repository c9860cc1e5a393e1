/** The ways in which the video platform's addresses carry a video's id, the surest first. */
const idPatterns = [/[?&]v=/, /youtu\.be\//, /\/shorts\//, /\/embed\//, /\/live\//].map(
  (lead) => new RegExp(`${lead.source}([\\w-]{11})(?![\\w-])`),
)

/** The source video of a project, as it stands in manifests and in the list of recent projects. */
export function videoIdFromUrl(address: string): string | null {
  for (const pattern of idPatterns) {
    const id = pattern.exec(address)?.[1]
    if (id !== undefined) return id
  }
  return null
}

const channelVideoPatterns = [/[?&]v=/, /youtu\.be\//, /\/shorts\//, /\/embed\//].map(
  (lead) => new RegExp(`${lead.source}([\\w-]{11})`),
)

/** The video of an address that the channel monitor is given, which may go on right behind the id. */
export function videoIdFromLink(text: string): string | null {
  for (const pattern of channelVideoPatterns) {
    const id = pattern.exec(text)?.[1]
    if (id !== undefined) return id
  }
  return null
}

export const isVideoId = (text: string): boolean => /^[\w-]{11}$/.test(text)

/** Addresses of the video platform. Ids come from outside, so they are escaped. */
const platform = 'https://www.youtube.com'

export const watchAddress = (videoId: string): string => `${platform}/watch?v=${encodeURIComponent(videoId)}`
export const channelAddress = (channelId: string): string => `${platform}/channel/${encodeURIComponent(channelId)}`

/** The host of players within other pages that leaves no cookies with people who only look. */
export const embedOrigin = 'https://www.youtube-nocookie.com'
export const embedAddress = (videoId: string): string => `${embedOrigin}/embed/${encodeURIComponent(videoId)}`

/** A picture of the video; not every video has the large ones. */
export const thumbnailAddress = (videoId: string, size: string): string =>
  `https://i.ytimg.com/vi/${encodeURIComponent(videoId)}/${size}.jpg`
