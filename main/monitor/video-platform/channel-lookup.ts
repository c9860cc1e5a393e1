/*
 * Turns what a user types for a channel into questions to the data service, and the answer into a
 * `ChannelProfile`. The input is decoded and sorted by its shape into one or two lookups, which
 * are asked in turn until one gives a usable profile. Two narrower ways stand beside this: an
 * uploads list is derived from a channel id without a question, and a list of handles is looked up
 * one by one, passing over failures.
 */
import { type JsonRecord, recordOf, textOrNull, trimmedText } from '../../../common/json-fields.ts'
import type { ChannelProfile } from '../../../common/monitor/monitor-records.ts'
import { videoIdFromLink } from '../../../common/projects/video-id.ts'
import { type AskDataApi, itemsOf } from './data-api.ts'
import { MonitorUserError } from './platform-errors.ts'
import { channelStatistics, countryLanguage, pickThumbnail } from './platform-values.ts'

/** Finds the channel that a user means by an address, a handle, an id or one of its videos. */
export async function resolveChannel(input: string, key: string, ask: AskDataApi): Promise<ChannelProfile> {
  const text = decoded(input.trim()).normalize('NFC')
  if (!text) throw new MonitorUserError('채널 입력이 비어 있습니다.')
  let failure: unknown = null
  // The lookups are prepared outside the `try`, so a failed question about a video ends the call
  // at once.
  for (const lookup of await lookupsFor(text, key, ask)) {
    try {
      const params = { part: 'snippet,contentDetails,statistics', ...lookup }
      const channel = itemsOf(await ask('channels', params, key))[0]
      const profile = channel && channelProfile(channel)
      if (profile) return profile
    } catch (error) {
      failure = error
    }
  }
  // A kept failure goes before "not found": if the handle question fails and the username question
  // finds nothing, the caller learns of the failure.
  throw failure ?? new MonitorUserError(`채널을 찾지 못했습니다: ${text} (URL 또는 @핸들을 확인하세요)`)
}

/** Handles have letters of any script. */
const handleLetters = String.raw`[\p{L}\p{M}\p{N}_.·-]`
const handleInAddress = new RegExp(String.raw`youtube\.com/@(${handleLetters}+)`, 'iu')
const wholeHandle = new RegExp(`^@(${handleLetters}+)$`, 'u')

type Lookup = { readonly id: string } | { readonly forHandle: string } | { readonly forUsername: string }

async function lookupsFor(text: string, key: string, ask: AskDataApi): Promise<readonly Lookup[]> {
  const videoId = videoIdFromLink(text)
  if (videoId !== null) {
    const video = itemsOf(await ask('videos', { part: 'snippet', id: videoId }, key))[0]
    const channelId = trimmedText(recordOf(video?.snippet).channelId)
    if (!channelId) throw new MonitorUserError(`영상에서 채널 정보를 찾지 못했습니다: ${text}`)
    return [{ id: channelId }]
  }
  const id = channelIdIn(text)
  if (id !== null) return [{ id }]
  const handle = handleInAddress.exec(text) ?? wholeHandle.exec(text)
  if (handle) return byName(handle[1])
  const user = /youtube\.com\/user\/([\w-]+)/i.exec(text)?.[1]
  if (user !== undefined) return [{ forUsername: user }]
  // "youtube.com/c/Name/about" gives "Name"; any other text is tried whole, without a leading @.
  return byName(/youtube\.com\/c\/([^/?#\s]+)/i.exec(text)?.[1] ?? text.replace(/^@/, ''))
}

/**
 * The text doesn't tell which kind of name it is, so both are asked, the handle first.
 */
const byName = (name = ''): readonly Lookup[] => [{ forHandle: name }, { forUsername: name }]

const channelIdIn = (text: string): string | null =>
  /youtube\.com\/channel\/(UC[\w-]{20,})/i.exec(text)?.[1] ?? (isChannelId(text) ? text : null)

export const isChannelId = (text: string): boolean => /^UC[\w-]{20,}$/.test(text)

/** Null for a channel whose uploads have no list: there is nothing to watch. */
function channelProfile(channel: JsonRecord): ChannelProfile | null {
  const id = trimmedText(channel.id)
  const snippet = recordOf(channel.snippet)
  const uploadsPlaylistId = trimmedText(recordOf(recordOf(channel.contentDetails).relatedPlaylists).uploads)
  if (!id || !uploadsPlaylistId) return null
  const handle = trimmedText(snippet.customUrl)
  const country = countryLanguage(snippet.country)
  // An empty handle or a null country spreads to nothing, so the field is absent instead of empty.
  return {
    id,
    title: textOrNull(snippet.title) ?? id,
    thumbnailUrl: pickThumbnail(snippet.thumbnails),
    uploadsPlaylistId,
    ...(handle && { handle }),
    ...(country && { country }),
    ...channelStatistics(channel),
  }
}

/** The uploads list of a channel, without a question where the id tells it. */
export async function uploadsPlaylistOf(input: string, key: string, ask: AskDataApi): Promise<string> {
  const text = decoded(input.trim())
  const id = isChannelId(text) ? text : /\/channel\/(UC[\w-]{20,})/.exec(text)?.[1]
  // An id of "UC" and a tail gives "UU" and the same tail. Otherwise the input goes on as it came,
  // for `resolveChannel` decodes it itself and a second decoding could change it.
  return id === undefined ? (await resolveChannel(input, key, ask)).uploadsPlaylistId : `UU${id.slice(2)}`
}

export interface HandleChannel {
  readonly id: string
  readonly title: string
  readonly subscriberCount: number | null
  readonly thumbnailUrl: string
}

/** The channels of the handles that have one, by the handle as it was given. */
export async function lookupHandles(
  handles: readonly string[],
  key: string,
  ask: AskDataApi,
): Promise<ReadonlyMap<string, HandleChannel>> {
  const found = new Map<string, HandleChannel>()
  for (const handle of handles) {
    const forHandle = handle.trim().replace(/^@/, '')
    if (!forHandle) continue
    // A failed question counts as an empty answer, so one handle can't stop the rest. A handle
    // absent from the map may have no channel or may have got no answer.
    const answer = await ask('channels', { part: 'snippet,statistics', forHandle }, key).catch(() => ({}))
    const channel = itemsOf(answer)[0]
    const id = trimmedText(channel?.id)
    if (!channel || !id) continue
    const snippet = recordOf(channel.snippet)
    found.set(handle, {
      id,
      title: textOrNull(snippet.title) ?? id,
      subscriberCount: shownSubscribers(channel),
      thumbnailUrl: pickThumbnail(snippet.thumbnails),
    })
  }
  return found
}

/** Null when the channel hides them, 0 when nobody counted. */
export const shownSubscribers = (channel: JsonRecord): number | null =>
  recordOf(channel.statistics).hiddenSubscriberCount === true ? null : (channelStatistics(channel).subscriberCount ?? 0)

function decoded(text: string): string {
  try {
    return decodeURIComponent(text)
  } catch {
    // A lone percent sign is no escape; the text is read as it stands.
    return text
  }
}
