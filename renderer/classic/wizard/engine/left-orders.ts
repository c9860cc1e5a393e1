import { recordOf } from '../../../../common/json-fields.ts'
import { text as readText } from '../../../../common/json-shape.ts'
import { readCutAnalysis, readFinishedCuts } from '../../../../common/production/cut-analysis.ts'
import type { HistorySession } from '../../../../common/production/edit-history.ts'
import { readRemakeExport } from '../../../../common/production/remake-export.ts'
import {
  readReferenceExtract,
  readScriptVariants,
  type ScriptVariants,
} from '../../../../common/production/remake-script.ts'
import { readRegeneratedSegments, readVariantDrafts } from '../../../../common/production/remake-variants.ts'
import { accountScope } from '../../../kit/account-resets.ts'
import { failureSentence } from '../../../kit/task-errors.ts'
import { showToast } from '../../../kit/toast.tsx'
import { subtitleRemakeOf, takeRetelling } from '../variants/subtitle-remake.ts'
import { findClipSource } from './clip-sources.ts'
import { completionOfCuts, proposedEdits, reportToMonitor } from './cut-run.ts'
import { CutsRecord, newCutsRecord } from './cuts-record.ts'
import { type Completion, HistoryRecord, openRecordOf } from './history-record.ts'
import { forgetOrder, leaveOrder, type OrderNote, takeLeftOrders } from './order-notes.ts'
import { RemakeRecord } from './remake-record.ts'
import {
  completionOfRemake,
  editsOf,
  exportEnded,
  firstEdits,
  movieDramaStyle,
  originalOf,
  readRemake,
} from './remake-run.ts'
import { readRemakeEdits } from './stored-remake.ts'
import { readCutEdits } from './taking-up.ts'
import { type FoundWork, forgetUnwritten, takeUnwritten } from './unwritten-work.ts'
import { completionOfVariants, madeVariants } from './variants-run.ts'
import { giveBackLink, type WizardContext } from './wizard-context.ts'
import type { CutEdits } from './wizard-record.ts'

type OrderParts = Pick<WizardContext, 'bridge' | 'timers' | 'owner' | 'account'>

/**
 * Long work that was ordered before the page was loaded anew goes on without it. Whatever comes of it is put into the
 * history, and what was lost with the application is said to be.
 */
export function takeUpLeftOrders(ordering: Omit<OrderParts, 'account'>): void {
  const parts = { ...ordering, account: accountScope() }
  for (const [token, note] of takeLeftOrders()) void takeUp(parts, token, note)
  for (const unwritten of takeUnwritten()) void writeAgain(parts, unwritten)
}

async function takeUp(parts: OrderParts, token: string, note: OrderNote): Promise<void> {
  const { account } = parts
  const answer = async (): Promise<unknown> => {
    const order = await parts.bridge.wizardOrderAnswer(token)
    if (!order) throw new Error('앱이 꺼지면서 맡긴 작업이 멈췄어요 — 다시 맡겨 주세요.')
    return order.answer
  }
  try {
    if (note.kind === 'source') {
      await findClipSource(note.link, async () => ({ text: readText(recordOf(await answer()).text) }))
    } else if (note.kind === 'retelling') {
      const remake = subtitleRemakeOf(note.analysis_id, note.segments)
      await takeRetelling(remake, note, async () => readRegeneratedSegments(await answer()))
    } else {
      const record = await file(parts, note, await answer())
      // The disk may still refuse it; then it is kept with other such work.
      forgetOrder(token)
      await record?.written()
      // The next account has ordered nothing, and this one finds it in the history.
      if (accountScope() !== account) return
      const text = note.kind === 'export' ? exportEnded : '전에 맡긴 쇼츠 작업이 끝났어요 — ‘내 결과물’에 있어요.'
      showToast({ kind: 'success', text, hold: true })
    }
  } catch (failure) {
    if (accountScope() !== account) return leaveOrder(token)
    const sentence = failureSentence(failure)
    if (sentence) {
      showToast({ kind: 'error', text: `쇼츠 작업 실패: ${sentence}`, hold: true })
      if (note.kind === 'extract') giveBackLink(note.url)
      if (note.kind === 'cuts') giveBackLink(note.link)
    }
  }
  forgetOrder(token)
}

async function file(parts: OrderParts, note: OrderNote, answer: unknown): Promise<HistoryRecord<unknown> | null> {
  const { bridge } = parts
  switch (note.kind) {
    case 'extract': {
      const { url, styleId } = note
      const remake = readRemake(readReferenceExtract(answer), url, styleId)
      const original = styleId === movieDramaStyle ? await originalOf(bridge, (find) => find(url)) : null
      const record = new RemakeRecord(parts)
      await record.save(firstEdits({ original, savedLayout: null }, remake))
      return record
    }
    case 'cuts': {
      const analysis = readCutAnalysis(answer)
      const record = newCutsRecord(parts, analysis, note.link)
      await record.save(proposedEdits(analysis))
      return record
    }
    case 'scripts':
      return addScripts(parts, note.entry, readScriptVariants(answer))
    case 'cut-drafts':
      return complete(parts, note, completionOfCuts(readFinishedCuts(answer)))
    case 'variant-drafts':
      return complete(parts, note, completionOfVariants([madeVariants(readVariantDrafts(answer))]))
    case 'remake-draft':
      return complete(parts, note, completionOfRemake(readRemakeExport(answer), note.cut_count))
    default:
      // The others leave nothing in the history.
      return null
  }
}

/** To the remake as it is now, which may be open again. */
async function addScripts(parts: OrderParts, id: string, scripts: ScriptVariants): Promise<HistoryRecord<unknown>> {
  const session = await parts.bridge.historyLoad(id)
  const open = openRecordOf(parts.bridge, id)
  const record = open instanceof RemakeRecord ? open : session && recordOfRemake(parts, session)
  if (!record) throw new Error('대본을 넣을 작업이 목록에 없어요.')
  await record.addLateScripts(scripts)
  return record
}

async function complete(
  parts: OrderParts,
  { entry, link }: { readonly entry: string; readonly link: string },
  completion: Completion,
): Promise<HistoryRecord<unknown>> {
  reportToMonitor(parts, link)
  const session = await parts.bridge.historyLoad(entry)
  const record = openRecordOf(parts.bridge, entry) ?? (session && recordOfEntry(parts, session))
  if (!record) throw new Error(`목록에서 지운 작업이에요. 만든 CapCut 프로젝트: ${completion.draft_paths.join(', ')}`)
  await record.complete(completion)
  return record
}

function recordOfRemake(parts: OrderParts, { entry, edits }: HistorySession): RemakeRecord | null {
  const stored = readRemakeEdits(recordOf(edits).remake)
  if (!stored) return null
  const frame = { original: stored.original, savedLayout: stored.layout }
  return new RemakeRecord(parts, { id: entry.id, isOwn: false }, editsOf(frame, stored, stored))
}

/** For an entry of any kind whose edits stay as they are. */
function recordOfEntry(parts: OrderParts, { entry, analysis, edits: stored }: HistorySession): HistoryRecord<unknown> {
  const entryOf = (edits: unknown) => ({ ...entry, analysis, edits })
  return new HistoryRecord(parts, { entryOf }, { entry: { id: entry.id, isOwn: false }, edits: stored ?? {} })
}

/** What the disk refused the page before. Should its entry be newer by now, this becomes one beside it. */
async function writeAgain(parts: OrderParts, unwritten: FoundWork): Promise<void> {
  const { bridge } = parts
  const { name, at, entry: id, facts, analysis, edits, completion } = unwritten
  const isNewest = async (entry: string) => {
    const session = await bridge.historyLoad(entry).catch(() => null)
    return !session || session.entry.updated_at <= at
  }
  const entry = id !== null && (await isNewest(id)) ? { id, isOwn: false } : null
  const write = async <Edits>(record: HistoryRecord<Edits>, newest: Edits) => {
    record.hold(newest)
    await (completion ? record.complete(completion) : record.save(newest))
  }
  const remake = readRemakeEdits(recordOf(edits).remake)
  if (remake) {
    const frame = { original: remake.original, savedLayout: remake.layout }
    await write(new RemakeRecord(parts, entry), editsOf(frame, remake, remake))
  } else {
    const entryOf = (newest: CutEdits) => ({ ...facts, analysis, edits: newest })
    await write(new CutsRecord(parts, { entryOf }, { entry, edits: null }), readCutEdits(edits))
  }
  // Refused once more, it is kept under its new writer's name.
  forgetUnwritten(name)
}
