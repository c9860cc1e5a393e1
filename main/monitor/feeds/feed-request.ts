import { type JsonRecord, parseJson, recordOf, textOrNull } from '../../../common/json-fields.ts'
import type { Timers } from '../../../common/races.ts'
import { refusalText } from '../../account/account-service.ts'

/** Sends JSON to the maker's server. `fetch`, or what stands for it in a test. */
export type FeedRequest = (
  address: string,
  options: Pick<RequestInit, 'method' | 'headers' | 'body' | 'signal' | 'redirect'>,
) => Promise<Pick<Response, 'ok' | 'status' | 'text'>>

export interface FeedQuestion {
  readonly address: string
  readonly body: JsonRecord
  readonly limitMs: number
  /** Names the feed in a failure that has no words of its own. */
  readonly name: string
  /** Told when no answer came in time. */
  readonly lateText: string
  /** Told when there is no connection; without it the failure's own words. */
  readonly offlineText?: string
}

/**
 * A list that belongs into every answer. Without it the answer is something else, such as the page that stands in while
 * the server is mended, and must not pass for an empty list.
 */
export function requiredList(answer: JsonRecord, field: string): readonly unknown[] {
  const list = answer[field]
  if (Array.isArray(list)) return list
  // What a database makes of no rows at all.
  if (list === null) return []
  throw new FeedRefusal(`the answer could not be parsed: it has no list of ${field}`)
}

/** The `data` of the answer, which holds the list that was asked for. */
export async function askFeed(question: FeedQuestion, request: FeedRequest, timers: Timers): Promise<JsonRecord> {
  const { address, body, limitMs, name, lateText, offlineText } = question
  const limit = new AbortController()
  const timer = timers.after(limitMs, () => limit.abort())
  try {
    const answer = await request(address, {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify(body),
      // The credential in the body is meant for this address alone.
      redirect: 'error',
      signal: limit.signal,
    })
    const reply = recordOf(parseJson((await answer.text()).normalize('NFC')))
    if (answer.ok) {
      const data = recordOf(reply.data)
      requiredList(data, 'videos')
      return data
    }
    const refusal = { status: answer.status, reason: textOrNull(reply.reason), message: textOrNull(reply.message) }
    throw new FeedRefusal(refusalText(refusal, name))
  } catch (error) {
    if (error instanceof FeedRefusal) throw error
    if (limit.signal.aborted) throw new Error(lateText)
    throw offlineText === undefined ? error : new Error(offlineText)
  } finally {
    timer.cancel()
  }
}

class FeedRefusal extends Error {}
