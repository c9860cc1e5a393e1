import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import type { DesktopEventName, DesktopEvents } from '../../common/app/desktop-events.ts'
import { isRunToken } from '../../common/app/run-token.ts'
import { parseJson, recordOf } from '../../common/json-fields.ts'
import { type LeftOrder, type Order, readOrder } from '../../common/orders/orders.ts'
import { KeyedQueue, type Timers } from '../../common/races.ts'
import { isSavedKeyHandle } from '../../common/settings/saved-keys.ts'
import type { PageEvents } from '../app-core/core.ts'
import { atomicWrite, ensureDir } from '../files/atomic-write.ts'
import { readPatiently, removePatiently } from '../files/patience.ts'
import type { Call } from '../operations.ts'
import type { PageCall } from '../platform/page-link.ts'

/** A page whose connection broke asks again within a moment. */
const answerKeptMs = 60_000
/** Nobody remembers by then what was cut off, or its project is gone for good. */
const cutOffToldMs = 30 * 24 * 3_600_000

export interface OrderBookParts {
  /** Holds a file for each order. One that an earlier start has left there was cut off. */
  readonly folder: string
  /** Whose orders are given now; null while nobody is signed in. */
  readonly account: () => string | null
  readonly isQuitting: () => boolean
  readonly timers: Timers
  readonly page: PageEvents
}

/** The request of an order may hold a key that was just typed. A stored one goes by its handle. */
const withoutTypedKeys = (name: string, value: unknown): unknown =>
  name.endsWith('api_key') && !isSavedKeyHandle(value) ? undefined : value

interface OpenOrder {
  readonly account: string
  readonly order: Order
}

/**
 * What was ordered and is not done yet. Pages carry orders out and may be gone at any moment, so each call that belongs to one
 * is made once, however often it is asked for, and its answer stays until a page says that the order is over.
 */
export class OrderBook {
  readonly #parts: OrderBookParts
  readonly #orders = new Map<string, OpenOrder>()
  /** Orders that were given or ended since the start. Their files, which may still be there, are no news. */
  readonly #given = new Set<string>()
  /** By operation, and by run token or the page's own number. */
  readonly #answers = new Map<string, Promise<unknown>>()
  /** The calls that have been answered. */
  readonly #answered = new Set<string>()
  /** Says once more what calls that are under way have said last. */
  readonly #lastWords = new Map<string, () => void>()
  readonly #files = new KeyedQueue()

  constructor(parts: OrderBookParts) {
    this.#parts = parts
  }

  readonly operations = {
    /** Given once more under its id, it takes the place of what was noted before. */
    orderOpen: (_call: Call, given: Order): void => {
      const order = readOrder(given)
      if (!order || !isRunToken(order.id)) return
      // What the page still notes while another account signs in stays with whoever has ordered it.
      this.#open(order, this.#orders.get(order.id)?.account ?? this.#account)
    },
    orderEnd: async (_call: Call, id: string): Promise<void> => {
      if (isRunToken(id)) await this.#end(id)
    },
    /** The account's orders, the oldest first. The page knows which of them it carries out itself. */
    ordersLeft: (_call: Call): Promise<readonly LeftOrder[]> => this.#left(this.#account),
  }

  /** Does once what a page sends again after its connection broke, and what is asked by several pages under a run token. */
  once({ id, operation, args }: Omit<PageCall, 'sender'>, work: () => Promise<unknown>): Promise<unknown> {
    const run_token = args.map((arg) => recordOf(arg).run_token).find(isRunToken) ?? String(id)
    const call = `${run_token} ${operation}`
    const known = this.#answers.get(call)
    // Whoever asks again has missed what was told meanwhile, and reads the ledger with the answer.
    if (known) {
      this.#lastWords.get(run_token)?.()
      return known.finally(() => this.#tellCosts(run_token))
    }
    const answer = this.#noted(run_token)?.then(work) ?? work()
    this.#answers.set(call, answer)
    const forget = () => {
      if (!this.isOrdered(run_token)) this.#forget(call)
    }
    const settled = () => {
      this.#answered.add(call)
      this.#lastWords.delete(run_token)
      this.#parts.timers.after(answerKeptMs, forget)
    }
    answer.then(settled, settled)
    return answer
  }

  /**
   * Settles once the disk has the order that the token belongs to: what is under way before that, and may be paid for, would end
   * with the application without a word. Null when there is nothing to wait for.
   */
  #noted(run_token: string): Promise<void> | null {
    const id = [...this.#orders.keys()].find((order) => run_token.startsWith(order) && this.#files.isBusy(order))
    return id === undefined ? null : this.#files.run(id, () => {})
  }

  /** Sends what the call under this token says of itself. It may be minutes until its next word. */
  tell<Name extends DesktopEventName>(run_token: string, event: Name, payload: DesktopEvents[Name]): void {
    const say = () => this.#parts.page.send(event, payload)
    this.#lastWords.set(run_token, say)
    say()
  }

  /** The call under this token belongs to an order that isn't over yet. */
  isOrdered(run_token: string): boolean {
    return [...this.#orders.keys()].some((id) => run_token.startsWith(id))
  }

  /** The user wants no more of the order that the call under this token belongs to. */
  stopped(run_token: string): void {
    for (const id of [...this.#orders.keys()]) if (run_token.startsWith(id)) void this.#end(id)
  }

  /**
   * Notes what the call under this token has cost so far, for whoever is signed in when this is called. The ledger's page may be
   * gone by the time that the sum is known.
   */
  costsOf(member: string, run_token: string): (costs: { readonly script?: number; readonly voices?: number }) => void {
    const account = this.#account
    const startedAt = this.#parts.timers.now()
    return (costs) => {
      for (const part of ['script', 'voices'] as const) {
        const usd = costs[part] ?? 0
        if (!(usd > 0)) continue
        const order = { id: `${run_token}-${part}`, kind: 'cost', member, startedAt, facts: { usd, of: part } } as const
        this.#open(order, account)
      }
      this.#tellCosts(run_token)
    }
  }

  #tellCosts(run_token: string): void {
    for (const { account, order } of this.#orders.values()) {
      const isCost = order.kind === 'cost' && order.id.startsWith(run_token)
      if (isCost && account === this.#account) this.#parts.page.send('onOrderLeft', { order, isCutOff: false })
    }
  }

  get #account(): string {
    return this.#parts.account() ?? 'nobody'
  }

  #open(order: Order, account: string): void {
    this.#orders.set(order.id, { account, order })
    this.#given.add(order.id)
    const content = JSON.stringify({ ...order, account }, withoutTypedKeys)
    void this.#files.run(order.id, () =>
      ensureDir(this.#parts.folder)
        .then(() => atomicWrite(this.#fileOf(order.id), content))
        .catch(() => {
          // The work goes on; only the next start has nothing to say of it.
        }),
    )
  }

  async #end(id: string): Promise<void> {
    // A page that sees its work broken off by the application's end has not brought it to its own.
    if (this.#parts.isQuitting()) return
    this.#orders.delete(id)
    this.#given.add(id)
    // One that is still under way can't always be stopped, and a page whose connection breaks now sends it again.
    for (const call of this.#answered) if (call.startsWith(id)) this.#forget(call)
    await this.#files.run(id, () => removePatiently(this.#fileOf(id)).catch(() => {}))
  }

  #forget(call: string): void {
    this.#answers.delete(call)
    this.#answered.delete(call)
  }

  async #left(account: string): Promise<readonly LeftOrder[]> {
    const { folder } = this.#parts
    const names = await readdir(folder).catch(() => [])
    const isOwn = (name: string) => this.#given.has(name.replace(/\.json$/, ''))
    const stored = await Promise.all(
      names
        .filter((name) => name.endsWith('.json') && !isOwn(name))
        .map(async (name) => recordOf(parseJson(await readPatiently(join(folder, name), 'utf8').catch(() => '')))),
    )
    const isOld = ({ kind, startedAt }: Order) => kind !== 'cost' && startedAt < this.#parts.timers.now() - cutOffToldMs
    const own = stored.filter((record) => record.account === account).flatMap((record) => readOrder(record) ?? [])
    for (const { id } of own.filter(isOld)) void this.#end(id)
    const cutOff = own.filter((order) => !isOld(order))
    const open = [...this.#orders.values()].filter((order) => order.account === account)
    return [
      ...cutOff.map((order) => ({ order, isCutOff: true })),
      ...open.map(({ order }) => ({ order, isCutOff: false })),
    ].toSorted((one, other) => one.order.startedAt - other.order.startedAt)
  }

  #fileOf(id: string): string {
    return join(this.#parts.folder, `${id}.json`)
  }
}
