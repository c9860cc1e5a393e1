import type { OrderToken } from '../../../../common/app/run-token.ts'
import type { PlotEpisode } from '../../../../common/plot/plot-records.ts'
import type { Store } from '../../../../common/store.ts'
import { type Desktop, ignoreFailure } from '../../../kit/service/desktop-context.ts'
import {
  earlierOrders,
  type GivenOrder,
  giveOrderBeside,
  type OrderRoom,
  type WaysBeside,
} from '../../../kit/service/order-beside.ts'
import { failureSentence } from '../../../kit/texts/task-errors.ts'
import { narrationRequest } from './order-requests.ts'
import { type NarrationSlot, narrationTextOf, type PlotPlannerState } from './plot-state.ts'

/** Whose orders the planner's are. */
export const plotPlanner = 'plotpd'

/** The planner's state, as those see it who work on a part of it. */
export interface PlannerDesk {
  readonly state: Pick<Store<PlotPlannerState>, 'get'>
  readonly update: (patch: Partial<PlotPlannerState>) => void
  /** Has the account's planner on the desk. */
  readonly enterAccount: () => void
  /** The job that everything for the work on the desk belongs to. */
  readonly jobId: () => string
}

const atOnce = 3

interface Waiting {
  readonly id: string
  readonly no: number
  readonly begin: () => void
}

/**
 * The narrations of the planned shorts. Each is an order of its own, so a later page goes on with those that are missing,
 * and writes over none that the user has.
 */
export class Narrations {
  readonly #desk: PlannerDesk
  /** The order whose text each short waits for, and how it ends. */
  readonly #wanted = new Map<number, { readonly id: string; readonly end: () => void }>()
  readonly #writing = new Set<string>()
  #waiting: Waiting[] = []

  constructor(desk: PlannerDesk) {
    this.#desk = desk
  }

  readonly ways: WaysBeside<'plotNarration'> = {
    kind: 'plotNarration',
    isBeside: true,
    carryOut: (room, order) => this.#carryOut(room, order),
    cutOff: (_room, { facts: { no } }) => {
      this.#desk.enterAccount()
      const narration = this.#textOf(no)
      // A short without any text says itself that it was stopped.
      if (narration) this.#show(no, { kind: 'done', narration, error: cutOffText })
    },
  }

  /** Writes the narrations of these shorts, or writes them anew. Settles once all are ordered. */
  async order(bridge: Desktop, numbers: readonly number[]): Promise<void> {
    const earlier = earlierOrders(bridge)
    if (earlier) await earlier
    for (const no of numbers) {
      if (!this.#wanted.has(no)) ignoreFailure(giveOrderBeside(bridge, this.ways, plotPlanner, { no }))
    }
  }

  /** Something else begins: those that nobody writes yet are left. */
  stopWaiting(): void {
    for (const { no, begin } of this.#waiting.splice(0)) {
      const narration = this.#textOf(no)
      this.#wanted.delete(no)
      this.#show(no, narration ? { kind: 'done', narration } : { kind: 'stopped' })
      begin()
    }
  }

  /** Their plan is gone. Nobody can stop those that are being written, but they change nothing any more. */
  drop(): void {
    for (const { end } of this.#wanted.values()) end()
    this.#wanted.clear()
    for (const { begin } of this.#waiting.splice(0)) begin()
  }

  /** The account leaves, and finds its orders when it comes back. */
  leave(): void {
    this.#wanted.clear()
    this.#writing.clear()
    this.#waiting = []
  }

  async #carryOut({ bridge, runs }: OrderRoom, order: GivenOrder<'plotNarration'>): Promise<void> {
    const { id, member, facts } = order
    const { no } = facts
    this.#desk.enterAccount()
    if (!this.#episodeOf(no)) return
    const isWanted = () => this.#wanted.get(no)?.id === id
    this.#wanted.set(no, { id, end: () => runs.end(id) })
    this.#open(no, 'queued')
    await this.#turn(id, no)
    const episode = this.#episodeOf(no)
    if (isWanted() && episode) {
      const job_id = this.#desk.jobId()
      const request = { ...narrationRequest(this.#desk.state.get(), episode), job_id }
      const send = (run_token: OrderToken) => bridge.plotpdNarration({ ...request, run_token })
      this.#open(no, 'writing')
      const slot = await runs.call({ owner: member, order: id, job: 'narration', send }).then(
        ({ narration }): NarrationSlot => ({ kind: 'done', narration }),
        (error: unknown) => this.#failed(no, failureSentence(error, 'company')),
      )
      if (isWanted()) {
        this.#wanted.delete(no)
        this.#show(no, slot)
      }
    }
    this.#writing.delete(id)
    this.#begin()
  }

  /** Settles when the short may be written, or when nobody wants that any more. */
  #turn(id: string, no: number): Promise<void> {
    // This page may have found its own order again.
    this.#writing.delete(id)
    const others = this.#waiting.filter((one) => one.id !== id)
    const { promise, resolve: begin } = Promise.withResolvers<void>()
    this.#waiting = [...others, { id, no, begin }]
    this.#begin()
    return promise
  }

  #begin(): void {
    for (const { id, begin } of this.#waiting.splice(0, Math.max(0, atOnce - this.#writing.size))) {
      this.#writing.add(id)
      begin()
    }
  }

  #failed(no: number, message: string): NarrationSlot {
    const narration = this.#textOf(no)
    return narration ? { kind: 'done', narration, error: message } : { kind: 'error', message }
  }

  #episodeOf(no: number): PlotEpisode | undefined {
    return this.#desk.state.get().episodes?.find((episode) => episode.no === no)
  }

  #textOf(no: number) {
    return narrationTextOf(this.#desk.state.get().narrations[no])
  }

  /** Keeps the text that is there on show. */
  #open(no: number, kind: 'queued' | 'writing'): void {
    const prev = this.#textOf(no)
    this.#show(no, { kind, ...(prev && { prev }) })
  }

  #show(no: number, slot: NarrationSlot): void {
    this.#desk.update({ narrations: { ...this.#desk.state.get().narrations, [no]: slot } })
  }
}

const cutOffText = '앱이 꺼지면서 멈췄어요.'
