import { isRecord, type JsonRecord, listOf, parseJson, recordOf, textOrNull } from '../../../common/json-fields.ts'
import { sleep, type Timers } from '../../../common/races.ts'
import { PlatformApiError } from './platform-errors.ts'

/** `fetch`, or what stands for it in a test. */
export type PlatformRequest = (
  address: string,
  options: Pick<RequestInit, 'method' | 'redirect' | 'signal'>,
) => Promise<Pick<Response, 'ok' | 'status' | 'text'>>

export type PlatformResource = 'videos' | 'channels' | 'playlistItems'

/** Asks the platform's data service with the user's own key. */
export type AskDataApi = (
  resource: PlatformResource,
  params: Readonly<Record<string, string>>,
  key: string,
) => Promise<JsonRecord>

const answerLimitMs = 30_000

/** The service takes no more ids at once. */
export const idsPerQuestion = 50

export function dataApi(address: string, request: PlatformRequest): AskDataApi {
  return async (resource, params, key) => {
    const query = new URLSearchParams({ ...params, key })
    const answer = await request(`${address}/youtube/v3/${resource}?${query}`, {
      signal: AbortSignal.timeout(answerLimitMs),
    })
    const text = (await answer.text()).normalize('NFC')
    if (answer.ok) return answerOf(JSON.parse(text), resource)
    const refusal = recordOf(recordOf(parseJson(text)).error)
    const reason = textOrNull(recordOf(listOf(refusal.errors)[0]).reason) ?? ''
    // The message may hold links, as markup.
    const message = (textOrNull(refusal.message) ?? '').replace(/<[^>]*>/g, '')
    throw new PlatformApiError(resource, answer.status, reason, message)
  }
}

/** The service always says what it answers; only a list without entries may be missing. */
function answerOf(reply: unknown, resource: PlatformResource): JsonRecord {
  if (isRecord(reply) && (Array.isArray(reply.items) || reply.kind !== undefined)) return reply
  throw new Error(`the answer of youtube ${resource} could not be parsed`)
}

export function slicesOf<T>(items: readonly T[], size: number): readonly (readonly T[])[] {
  return Array.from({ length: Math.ceil(items.length / size) }, (_, index) =>
    items.slice(index * size, (index + 1) * size),
  )
}

export const itemsOf = (answer: JsonRecord): readonly JsonRecord[] => listOf(answer.items).map(recordOf)

const batchWindowMs = 250

/** Returns the platform's records of videos. Calls that come close together share their questions. */
export function videoDetailsBatcher(ask: AskDataApi, key: string, timers: Timers) {
  let batch: { readonly ids: Set<string>; readonly answer: Promise<ReadonlyMap<string, JsonRecord>> } | null = null

  const begin = () => {
    const ids = new Set<string>()
    const answer = sleep(batchWindowMs, timers).then(async () => {
      batch = null
      const found = new Map<string, JsonRecord>()
      for (const slice of slicesOf([...ids], idsPerQuestion)) {
        const params = { part: 'snippet,statistics,contentDetails', id: slice.join(',') }
        for (const video of itemsOf(await ask('videos', params, key))) found.set(String(video.id), video)
      }
      return found
    })
    return { ids, answer }
  }

  return async (ids: readonly string[]): Promise<readonly JsonRecord[]> => {
    batch ??= begin()
    for (const id of ids) batch.ids.add(id)
    const found = await batch.answer
    return ids.flatMap((id) => {
      const video = found.get(id)
      return video ? [video] : []
    })
  }
}
