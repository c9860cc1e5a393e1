/** Channels, videos and handles that stand somewhere in a text, each once and in order. */
export interface LinkScan {
  readonly channelIds: readonly string[]
  readonly videoIds: readonly string[]
  readonly handles: readonly string[]
  /** Addresses of the platform that name none of these. */
  readonly unknown: readonly string[]
}

const channelId = /\bUC[\w-]{21,23}(?![\w-])/
const video =
  /(?:youtube\.com\/(?:@[^\s/]+\/)?(?:watch\?(?:[^\s#]*&)?v=|shorts\/|embed\/|live\/)|youtu\.be\/)([\w-]{11})/i
const handle = /(?<![A-Za-z0-9_@])@([\p{L}\p{M}\p{N}._·-]{3,30})/u
const platformHost = /youtube\.com|youtu\.be/i

export function parseChannelLinks(text: string): LinkScan {
  const channelIds = new Set<string>()
  const videoIds = new Set<string>()
  const handles = new Set<string>()
  const unknown = new Set<string>()
  const tokens = text
    .replace(/\S+/g, decoded)
    .normalize('NFC')
    .split(/[\s,;"'`()[\]<>]+/)
    .map((token) => token.replace(/[.,)\]}>]+$/, ''))
  for (const token of tokens) {
    const channel = channelId.exec(token)?.[0]
    const videoId = video.exec(token)?.[1]
    const name = handle.exec(token)?.[1]?.replace(/[._-]+$/, '')
    if (channel) channelIds.add(channel)
    else if (videoId) videoIds.add(videoId)
    else if (name) handles.add(name)
    else if (platformHost.test(token)) unknown.add(token)
  }
  return { channelIds: [...channelIds], videoIds: [...videoIds], handles: [...handles], unknown: [...unknown] }
}

function decoded(text: string): string {
  try {
    return decodeURIComponent(text)
  } catch {
    // Not everything with a percent sign is escaped.
    return text
  }
}
