import type { OrderToken } from '../../../../common/app/run-token.ts'
import type { Order } from '../../../../common/orders/orders.ts'
import type { WizardOrderKind } from '../../../../common/production/wizard-orders.ts'
import { preferences } from '../../../kit/saving/preferences.ts'
import { type Desktop, ignoreFailure } from '../../../kit/service/desktop-context.ts'
import { type Completion, HistoryRecord, newestEdits, openRecordOf, type RecordParts } from './history-record.ts'

/** Has the runner do something long, in the order's name. */
export type Call = <T>(job: string, send: (run_token: OrderToken) => Promise<T>) => Promise<T>

export interface OrderParts extends RecordParts {
  readonly bridge: Desktop
  /** The address that is signed in; empty for nobody. */
  readonly owner: () => string
}

/** Long and paid work of the wizard. A page that finds it left does the same as the one that has ordered it. */
export interface WizardOrder<
  Kind extends WizardOrderKind,
  Answer,
  Filed extends HistoryRecord<unknown> | null = HistoryRecord<unknown> | null,
> {
  readonly kind: Kind
  readonly make: (bridge: Desktop, facts: Order<Kind>['facts'], call: Call) => Promise<Answer>
  /** Puts what was made into the history; null for what doesn't belong there. */
  readonly file: (parts: OrderParts, facts: Order<Kind>['facts'], answer: Answer) => Promise<Filed>
}

/** An answer without a draft is no success. */
export const noDraftText = 'CapCut 프로젝트가 만들어지지 않았어요 — 다시 만들어 주세요.'

const answerPlace = (order: string) => `kestrelby:wizard-answer:${order}`

/** What an order has brought though the disk refused it and the application has ended since; undefined when it brought nothing. */
export const rememberedAnswer = (order: string): unknown => preferences.readJson(answerPlace(order))

/** Settles once the history has what an order has brought. Until then the page remembers it. */
export async function filedFor(order: string, answer: unknown, record: HistoryRecord<unknown> | null): Promise<void> {
  if (answer && record?.isRefused) preferences.writeJson(answerPlace(order), answer)
  await record?.written()
  // Its account may have left before the disk took it.
  if (!record?.isRefused) preferences.remove(answerPlace(order))
}

/** Notes in an entry, as it is by now, what was made of it and of the film that the link leads to. */
export async function completeEntry(
  parts: OrderParts,
  { entry: id, link }: { readonly entry: string; readonly link: string },
  completion: Completion,
): Promise<HistoryRecord<unknown>> {
  reportToMonitor(parts, link)
  const record = openRecordOf(id) ?? (await storedRecord(parts, id))
  if (!record) throw new Error(`목록에서 지운 작업이에요. 만든 CapCut 프로젝트: ${completion.draft_paths.join(', ')}`)
  await record.complete(completion)
  return record
}

/** For an entry of any kind whose edits stay as they are. */
async function storedRecord(parts: OrderParts, id: string): Promise<HistoryRecord<unknown> | null> {
  const session = await parts.bridge.historyLoad(id)
  if (!session) return null
  const { entry, analysis } = session
  const edits = newestEdits(id, session)
  const entryOf = (newest: unknown) => ({ ...entry, analysis, edits: newest })
  return new HistoryRecord(parts, { entryOf }, { entry: { id, isOwn: false }, edits: edits ?? {} })
}

/** The channel monitor moves the video to what has been made. */
export function reportToMonitor({ bridge, owner }: Pick<OrderParts, 'bridge' | 'owner'>, url: string): void {
  const link = url.trim()
  if (link && owner()) ignoreFailure(bridge.monitorMarkRemade(link, owner()))
}
