/*
 * Ties server calls and cache access to the account that was current when a request began. begin()
 * notes the epoch, fetches the credential and hands out functions that compare the epoch again
 * after their waits; once reset() has started a new one, they throw. Cache changes and pruning
 * share one serial queue, so one read-change-write can't overwrite the result of another.
 */
import { type JsonRecord, recordOf } from '../../../../common/json-fields.ts'
import { Generation, SerialQueue, type Timers } from '../../../../common/races.ts'
import { refusalText } from '../../../account/account-service.ts'
import type { Account } from '../../../app-core/core.ts'
import { type FeedAccount, feedAccount } from '../account-key.ts'
import type { PoolCache, PoolFile } from './pool-file.ts'

/** One request for one account. After every wait it asks whether the account is still the same. */
export interface HotclipRequest extends FeedAccount {
  /** Fails once the account has changed. */
  check(): void
  /**
   * Rejects when the service refuses, when no answer comes within the limit, or when the account
   * changed during the wait.
   */
  ask(fn: string, params?: JsonRecord): Promise<JsonRecord>
  readCache(): Promise<PoolCache>
  /** Reads, changes and writes the cache as one step; returns what the change makes of it. */
  changeCache(change: (cache: PoolCache) => PoolCache): Promise<PoolCache>
}

const answerLimitMs = 15_000

/** The pool's ways to the server and to its file, for one account after the other. */
export class HotclipAccounts {
  readonly #account: Pick<Account, 'requireAccountCredential' | 'session' | 'service'>
  readonly #timers: Timers
  readonly #file: PoolFile
  readonly #epochs = new Generation()
  readonly #changes = new SerialQueue()

  constructor(
    account: Pick<Account, 'requireAccountCredential' | 'session' | 'service'>,
    timers: Timers,
    file: PoolFile,
  ) {
    this.#account = account
    this.#timers = timers
    this.#file = file
  }

  /**
   * Requests already begun turn stale: their next check throws, even if their server call
   * succeeds.
   */
  reset(): void {
    this.#epochs.begin()
  }

  prune(): Promise<void> {
    return this.#changes.run(() => this.#file.prune())
  }

  async begin(): Promise<HotclipRequest> {
    // Taken before the credential is awaited, so that a change of account during that wait is
    // caught by the check right after it.
    const epoch = this.#epochs.current
    const check = () => {
      if (this.#epochs.isStale(epoch)) throw new Error('계정이 변경되어 핫클립 요청을 취소했어요.')
    }
    const account = await feedAccount(this.#account)
    check()
    const { accountKey, credential } = account
    const readCache = async () => {
      const cache = await this.#file.read(accountKey)
      check()
      return cache
    }
    return {
      ...account,
      check,
      readCache,
      ask: async (fn, params = {}) => {
        const data = await this.#ask(credential, fn, params)
        check()
        return data
      },
      changeCache: (change) =>
        this.#changes.run(async () => {
          // The account may have changed while this step stood in the queue.
          check()
          const cache = change(await readCache())
          await this.#file.write(accountKey, cache)
          check()
          return cache
        }),
    }
  }

  async #ask(credential: string, fn: string, params: JsonRecord): Promise<JsonRecord> {
    const limit = new AbortController()
    const timer = this.#timers.after(answerLimitMs, () => limit.abort())
    try {
      const reply = await this.#account.service.rpc({ credential, fn, params, signal: limit.signal })
      if (!reply.ok) throw new Error(refusalText(reply, `hotclip ${fn}`))
      return recordOf(reply.data)
    } catch (error) {
      // Once the limit has fired, whatever error surfaces is replaced by the timeout message, a
      // refusal thrown above included. Other errors pass unchanged.
      throw limit.signal.aborted ? new Error('서버 응답이 없어요(15초). 네트워크를 확인해 주세요.') : error
    } finally {
      timer.cancel()
    }
  }
}
