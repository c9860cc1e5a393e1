import { join } from 'node:path'
import { recordOf } from '../../common/json-fields.ts'
import { SingleFlight, type Timers, withinLimit } from '../../common/races.ts'
import type { Account } from '../app-core/core.ts'
import { readJsonFile } from '../files/json-read.ts'
import type { JsonStore } from '../files/json-store.ts'
import { succeeded } from './account-service.ts'

export interface CatalogueParts {
  readonly userData: string
  readonly account: Pick<Account, 'deviceCredential' | 'service'>
  readonly json: Pick<JsonStore, 'writeJsonFile'>
  readonly timers: Timers
}

interface CatalogueForm<Payload> {
  readonly fileName: string
  /** The function of the account service that gives the list. */
  readonly fn: string
  /** Age from which a newer list is fetched behind the reader's back. */
  readonly staleMs: number
  /** The payload, from the service or the cache file. Null for an answer without the list, which is none at all. */
  readonly parse: (data: unknown) => Payload | null
}

/**
 * A list that the account service publishes and the application can work with while it is old: read at once from memory
 * or disk, refreshed in the background, and never a failure for those who ask.
 */
export interface RememberedCatalogue<Payload> {
  /** What is in memory now. */
  readonly known: Payload | null
  read(): Promise<Payload | null>
  /** Waits for one refresh. */
  refresh(): Promise<void>
  /** At start-up: loads the file and refreshes, without anybody waiting. */
  warm(): void
}

const credentialLimitMs = 5_000
const requestLimitMs = 5_000
const pauseAfterFailureMs = 60_000
const maxBytes = 8 * 1024 * 1024

export function createRememberedCatalogue<Payload>(
  { userData, account, json, timers }: CatalogueParts,
  { fileName, fn, staleMs, parse }: CatalogueForm<Payload>,
): RememberedCatalogue<Payload> {
  const path = join(userData, fileName)
  const refreshes = new SingleFlight<void>()
  let cache: { readonly fetched_at: number; readonly payload: Payload } | null = null
  const known = () => cache?.payload ?? null
  let failedAt: number | null = null
  let loading: Promise<void> | null = null

  const load = () => {
    loading ??= loadFile()
    return loading
  }

  async function loadFile(): Promise<void> {
    const file = await readJsonFile(path, { maxBytes })
    const { fetched_at, payload } = recordOf(file.kind === 'ok' ? file.value : null)
    const kept = parse(payload)
    if (typeof fetched_at === 'number' && kept) cache = { fetched_at, payload: kept }
  }

  async function fetchPayload(): Promise<Payload | null> {
    try {
      const credential = await withinLimit(account.deviceCredential(), credentialLimitMs, null, timers)
      if (credential === null) return null
      const signal = AbortSignal.timeout(requestLimitMs)
      const data = succeeded(await account.service.rpc({ credential, fn, params: {}, signal }))
      return data && parse(data)
    } catch {
      // Nobody signed in, or no connection: the older list goes on serving.
      return null
    }
  }

  const refresh = () =>
    refreshes.run(async () => {
      await load()
      const payload = await fetchPayload()
      if (!payload) {
        failedAt = timers.now()
        return
      }
      failedAt = null
      const fetched = { fetched_at: timers.now(), payload }
      cache = fetched
      // A list that can't be kept is still good for this run.
      void json.writeJsonFile(path, () => fetched, { maxBytes })
    })

  return {
    get known() {
      return known()
    },
    async read() {
      await load()
      if (cache) {
        if (timers.now() - cache.fetched_at >= staleMs) void refresh()
        return cache.payload
      }
      if (failedAt !== null && timers.now() - failedAt < pauseAfterFailureMs) return null
      await refresh()
      return known()
    },
    refresh,
    warm: () => void refresh(),
  }
}
