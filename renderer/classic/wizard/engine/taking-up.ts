import { recordOf } from '../../../../common/json-fields.ts'
import { list, number, shape, text } from '../../../../common/json-shape.ts'
import { readCutAnalysis } from '../../../../common/production/cut-analysis.ts'
import type { HistorySession } from '../../../../common/production/edit-history.ts'
import { readRemakeAnalysis } from '../../../../common/production/remake-variants.ts'
import type { RemakeRequest } from '../../classic-navigation.ts'
import { CutsRecord, reopenedCutsRecord } from './cuts-record.ts'
import { newestEdits, openRecordOf } from './history-record.ts'
import { initialEdits } from './history-texts.ts'
import { editsOf, RemakeRecord } from './remake-record.ts'
import { readRemakeEdits } from './stored-remake.ts'
import { abandonWork, giveUpEverything, showWork, type WizardContext } from './wizard-context.ts'
import type { CutEdits, FreeNarration, WizardMode, WizardRecord } from './wizard-record.ts'

/** Work that comes from elsewhere: a saved result, a video of the monitor, a reference of the archive. */

/** Puts the link into the first step. Nothing starts by itself. */
export function takeLink(context: WizardContext, sourceUrl: string, mode: 'B' | 'C'): void {
  abandonWork(context)
  showWork(context, { kind: 'idle' }, { tab: 'produce', step: 1, mode, sourceUrl, remakeStyleId: '' })
}

/** A video of the channel monitor. Whoever comes with one has agreed that everything else may stop. */
export function takeRequest(context: WizardContext, { url, mode }: RemakeRequest): void {
  if (url) giveUpEverything(context)
  takeLink(context, url, mode)
}

/** Opens a saved result where it was left. */
export function resumeFromHistory(context: WizardContext, session: HistorySession): void {
  const { kept } = context
  const { entry, analysis } = session
  const edits = newestEdits(entry.id, session)
  // What was typed last may not have been written when the entry was read.
  const record = openRecordOf(entry.id)
  const open = record instanceof RemakeRecord ? record : null
  const remake = readRemakeEdits(open?.latest ?? recordOf(edits).remake)
  if (entry.mode === 'C' && remake) {
    openRemakeRecord(context, entry, remake, open)
    return
  }
  const stored = recordOf(analysis)
  const isPlaceholder = !stored.source_video_path && readRemakeAnalysis(analysis).variants.length === 0
  if (entry.mode === 'C' && isPlaceholder) {
    takeLink(context, entry.source_url, 'C')
    return
  }
  abandonWork(context)
  const cuts = record instanceof CutsRecord ? record : reopenedCutsRecord(context, entry, analysis, readCutEdits(edits))
  kept.cuts = cuts.reopen()
  const place: Partial<WizardRecord> = {
    tab: 'produce',
    step: 3,
    mode: modeOf(entry.mode),
    sourceUrl: entry.source_url,
  }
  if (entry.mode === 'C') {
    showWork(context, { kind: 'modeCAnalyzed', analysis: readRemakeAnalysis(analysis) }, place)
    return
  }
  const proposed = readCutAnalysis(analysis)
  const saved = cuts.latest
  const shown = saved && saved.shorts.length > 0 ? saved : initialEdits(proposed)
  showWork(context, { kind: 'analyzed', mode: proposed.mode, analysis: proposed, edits: shown }, place)
}

const modeOf = (mode: string): WizardMode => (mode === 'A' || mode === 'C' ? mode : 'B')

const readFreeNarration = shape<Omit<FreeNarration, 'tts_duration_sec'>>({
  id: text,
  proxy_time_sec: number,
  user_text: text,
})
const readShort = shape<CutEdits['shorts'][number]>({
  shortIndex: number,
  subtitles: (value) => readCutAnalysis({ subtitles: value }).subtitles,
  freeNarrations: list(readFreeNarration),
})
const readCutEdits = shape<CutEdits>({ shorts: list(readShort) })

function openRemakeRecord(
  context: WizardContext,
  { id, status }: HistorySession['entry'],
  { extract, url, styleId, original, layout, ...script }: NonNullable<ReturnType<typeof readRemakeEdits>>,
  open: RemakeRecord | null,
): void {
  const { store } = context
  abandonWork(context)
  const isUnfinished = status === 'editing'
  const remake = { extract, url, styleId }
  const frame = { original, savedLayout: layout }
  // A finished one stays as it is; what is made of it now becomes an entry of its own.
  const entry = isUnfinished ? { id, isOwn: false } : null
  const kept = (isUnfinished && open) || new RemakeRecord(context, entry, editsOf(frame, remake, script))
  context.kept.remake = kept.reopen()
  const isForComposer = isUnfinished || script.lines.length === 0
  showWork(
    context,
    isForComposer ? { kind: 'modeCRemakeExtracted', ...remake } : { kind: 'modeCRemakeConfirmed', ...remake, script },
    {
      tab: 'produce',
      step: isForComposer ? 3 : 4,
      mode: 'C',
      sourceUrl: url,
      remakeStyleId: styleId,
      ...frame,
      composed: script,
      composeGeneration: store.get().composeGeneration + 1,
    },
  )
}
