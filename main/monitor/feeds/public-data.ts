import { type JsonRecord, recordOf } from '../../../common/json-fields.ts'
import type { Timers } from '../../../common/races.ts'
import type { Account } from '../../app-core/core.ts'
import type { FeedRequest } from './feed-request.ts'

/** Where the maker's public data service is, unless a development build is told another place. */
const builtInAddress = 'https://data.tallowin.example'

export interface PublicDataQuestion {
  readonly path: string
  readonly query: Readonly<Record<string, string>>
  readonly limitMs: number
  /** Told before the status when the service refuses. */
  readonly refusalText: string
}

/** Reads of the maker's public data service: lists that are the same for every account. */
export type AskPublicData = (question: PublicDataQuestion) => Promise<JsonRecord>

export interface PublicDataParts {
  readonly account: Pick<Account, 'deviceCredential' | 'session'>
  readonly version: string
  readonly address: string | undefined
  readonly request: FeedRequest
  readonly timers: Timers
}

export function publicData({ account, version, address, request, timers }: PublicDataParts): AskPublicData {
  const base = (address ?? builtInAddress).replace(/\/$/, '')
  return async ({ path, query, limitMs, refusalText }) => {
    const headers = {
      authorization: `Bearer ${await account.deviceCredential()}`,
      'x-device-id': account.session().device_id,
      'x-app-version': version,
    }
    const limit = new AbortController()
    const timer = timers.after(limitMs, () => limit.abort(new Error(`${refusalText} 없음`)))
    try {
      const address = `${base}${path}?${new URLSearchParams(query)}`
      const answer = await request(address, { headers, signal: limit.signal, redirect: 'error' })
      if (!answer.ok) throw new Error(`${refusalText} ${answer.status}`)
      return recordOf(JSON.parse((await answer.text()).normalize('NFC')))
    } finally {
      timer.cancel()
    }
  }
}
