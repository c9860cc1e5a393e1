import { recordOf } from '../../../../common/json-fields.ts'
import { number, oneOf, text } from '../../../../common/json-shape.ts'
import { type RemakeSegment, readRegeneratedSegments } from '../../../../common/production/remake-variants.ts'
import { accountScope } from '../../../kit/account-resets.ts'
import { LeftNotes } from './left-notes.ts'

/** What a short's subtitles are told anew for. */
export type RetellingStage = 'rewrite' | 'translate'

/** What becomes of a long order's answer when the page that gave the order was loaded anew before it came. */
export type OrderNote =
  | { readonly kind: 'extract'; readonly url: string; readonly styleId: string }
  | { readonly kind: 'cuts'; readonly link: string }
  | { readonly kind: 'source'; readonly link: string }
  | { readonly kind: 'cut-drafts' | 'variant-drafts'; readonly entry: string; readonly link: string }
  /** An editor gets it, and the history hears nothing of it. */
  | { readonly kind: 'export' }
  | { readonly kind: 'scripts'; readonly entry: string }
  | { readonly kind: 'remake-draft'; readonly entry: string; readonly link: string; readonly cut_count: number }
  | {
      readonly kind: 'retelling'
      readonly analysis_id: string
      readonly stage: RetellingStage
      /** As they were sent. */
      readonly segments: readonly RemakeSegment[]
    }

const notes = new LeftNotes('kestrelby:wizard-orders')

/** Sends an order so that the next page takes it up, should this one be loaded anew before the answer comes. */
export const noted =
  <T>(note: OrderNote | null | undefined, send: (run_token: string) => Promise<T>) =>
  async (run_token: string): Promise<T> => {
    const account = accountScope()
    if (note) notes.keep(run_token, note, account)
    try {
      const answer = await send(run_token)
      forgetOrder(run_token)
      return answer
    } catch (failure) {
      if (accountScope() === account) forgetOrder(run_token)
      else leaveOrder(run_token)
      throw failure
    }
  }

/** Its account has gone, and hears of it on coming back. */
export const leaveOrder = (token: string): void => notes.leave(token)

export const forgetOrder = (token: string): void => notes.forget(token)

/** The account's orders that no page waits for any more, by their run tokens. From now on this one does. */
export const takeLeftOrders = (): readonly (readonly [token: string, note: OrderNote])[] =>
  notes.take().flatMap(([token, value]) => {
    const note = readNote(value)
    return note ? [[token, note]] : []
  })

function readNote(value: unknown): OrderNote | null {
  const { kind, ...facts } = recordOf(value)
  const link = text(facts.link)
  const entry = text(facts.entry)
  switch (kind) {
    case 'extract':
      return { kind, url: text(facts.url), styleId: text(facts.styleId) }
    case 'cuts':
      return { kind, link }
    case 'source':
      return { kind, link }
    case 'export':
      return { kind }
    case 'scripts':
      return { kind, entry }
    case 'cut-drafts':
    case 'variant-drafts':
      return { kind, entry, link }
    case 'remake-draft':
      return { kind, entry, link, cut_count: number(facts.cut_count) }
    case 'retelling':
      return {
        kind,
        analysis_id: text(facts.analysis_id),
        stage: oneOf('rewrite', 'translate')(facts.stage),
        segments: readRegeneratedSegments({ remake_segments: facts.segments }).remake_segments,
      }
    default:
      return null
  }
}
