/*
 * Keeps one answer per topic name and decides whether a caller gets the kept one, joins a request
 * under way or starts a new one. Every await is followed by a check of the epoch taken at the
 * start, so an answer that arrives after a reset is thrown away instead of stored. The account key
 * is stored beside the list, the failure and the request, as a second guard. A failed request
 * rejects unless the same account has a kept list that isn't empty.
 */
import { messageOf } from '../../../common/error-message.ts'
import { isFresh } from '../../../common/freshness.ts'
import { Generation, type Timers } from '../../../common/races.ts'
import type { FeedAccount } from './account-key.ts'

export interface KeptFeedParts<Feed> {
  readonly timers: Pick<Timers, 'now'>
  readonly account: () => Promise<FeedAccount>
  /** For so long a list is shown again without asking. */
  readonly freshMs: number
  readonly fetch: (account: FeedAccount, topic: string) => Promise<Feed>
  /** Nothing to show in place of a failure. */
  readonly isEmpty: (feed: Feed) => boolean
  readonly onFailure: (topic: string, message: string) => void
}

export interface KeptFeedView<Feed> {
  readonly feed: Feed
  /** The last failure, until the next success. */
  readonly lastError: string | null
}

/**
 * The three parts carry their own account keys because they can stem from different accounts.
 */
interface Topic<Feed> {
  kept: { readonly accountKey: string; readonly at: number; readonly feed: Feed } | null
  failure: { readonly accountKey: string; readonly message: string } | null
  asking: { readonly accountKey: string; readonly answer: Promise<KeptFeedView<Feed>> } | null
}

const feedAccountChanged = '계정이 변경되어 요청을 취소했어요.'

/**
 * A list that the maker's server prepares: shown again for a while, asked for once however many ask, and the last good
 * one stands in when the server fails. Nothing of one account is ever shown to another.
 */
export class KeptFeed<Feed> {
  readonly #parts: KeptFeedParts<Feed>
  readonly #epochs = new Generation()
  #topics = new Map<string, Topic<Feed>>()

  constructor(parts: KeptFeedParts<Feed>) {
    this.#parts = parts
  }

  /** The account changes. */
  reset(): void {
    this.#epochs.begin()
    // Requests under way still hold the old topic objects, so their late cleanup can't touch the
    // new map.
    this.#topics = new Map()
  }

  async get(force: boolean, name = ''): Promise<KeptFeedView<Feed>> {
    const epoch = this.#epochs.current
    const account = await this.#parts.account()
    this.#check(epoch)
    const { accountKey } = account
    const topic = this.#topics.get(name) ?? { kept: null, failure: null, asking: null }
    this.#topics.set(name, topic)
    // Even a forced call joins a request that is already running for this account.
    if (topic.asking?.accountKey === accountKey) return topic.asking.answer
    const { kept } = topic
    const { timers, freshMs } = this.#parts
    const isStillFresh = kept?.accountKey === accountKey && isFresh(kept.at, timers.now(), freshMs)
    // The view may still carry an error: a list from 12:00 that is fresh for five minutes, with a
    // forced request failing at 12:03, is shown at 12:04 with that failure and without asking
    // again.
    if (!force && kept && isStillFresh) return this.#view(kept.feed, topic, accountKey)
    const answer = this.#ask(topic, account, name, epoch).finally(() => {
      // A request for another account may have taken the place meanwhile, so a request clears just
      // its own entry.
      if (topic.asking?.answer === answer) topic.asking = null
    })
    topic.asking = { accountKey, answer }
    return answer
  }

  async #ask(topic: Topic<Feed>, account: FeedAccount, name: string, epoch: number): Promise<KeptFeedView<Feed>> {
    const { accountKey } = account
    const { fetch, timers, isEmpty, onFailure } = this.#parts
    try {
      const feed = await fetch(account, name)
      this.#check(epoch)
      // Freshness counts from the arrival of the answer, not from the question.
      topic.kept = { accountKey, at: timers.now(), feed }
      topic.failure = null
      return this.#view(feed, topic, accountKey)
    } catch (error) {
      // After a reset the failure belongs to the former account, so it is neither recorded nor
      // reported.
      if (this.#epochs.isStale(epoch)) throw error
      const message = messageOf(error)
      topic.failure = { accountKey, message }
      onFailure(name, message)
      const { kept } = topic
      // The kept time stays as it was, so once the list has expired the next call asks the server
      // again.
      if (kept?.accountKey !== accountKey || isEmpty(kept.feed)) throw error
      return this.#view(kept.feed, topic, accountKey)
    }
  }

  #view(feed: Feed, { failure }: Topic<Feed>, accountKey: string): KeptFeedView<Feed> {
    return { feed, lastError: failure?.accountKey === accountKey ? failure.message : null }
  }

  #check(epoch: number): void {
    if (this.#epochs.isStale(epoch)) throw new Error(feedAccountChanged)
  }
}
