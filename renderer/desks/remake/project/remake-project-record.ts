import type { ExportPayload } from '../../../../common/production/export-progress.ts'
import type {
  MatchStatus,
  RemakeDocument,
  RemakeExportEntry,
  RemakeState,
} from '../../../../common/projects/remake-state.ts'
import { hasSearchMatch } from '../../../../common/search/search-match.ts'
import type { MemberProductionState } from '../../../office/state/member-state.ts'
import { type ProductionDraft, serializeDraft } from '../../../production/draft/production-draft.ts'
import { mediaMatchBoard } from '../../../production/media-match/media-match.ts'
import type { ExportLog } from '../../../production/saving/project-saving.ts'
import { proceedWithoutOriginal } from '../../../script-workspace/original/without-original.ts'
import { remakeDeskOf } from '../remake-desks.ts'
import type { StoredRemake } from './stored-remake.ts'

/** What a remake desk has saved of its work: the service process knows no more of these records than that they are some. */
export type RemakeProjectRecord = Omit<RemakeDocument, 'state'> & {
  readonly state: StoredRemake<ProductionDraft | null> & Pick<RemakeState, 'originals'>
}

/**
 * The member's work with everything that is kept beside it for the reference. Null before the reference has been read:
 * there is nothing to come back to yet. The fields always come in the same order, so the same work is the same text.
 */
export function remakeProjectRecord(
  member: string,
  work: MemberProductionState,
  log: ExportLog,
): RemakeProjectRecord | null {
  const { extract } = work
  if (!extract) return null
  const usesPictures = remakeDeskOf(member).scenes === 'reference'
  return {
    kind: 'remake',
    stage: projectStage(log),
    title: extract.title || work.srcUrl || '',
    state: {
      srcUrl: work.srcUrl ?? '',
      remakeWork: work.remakeWork,
      remakeSrt: work.remakeSrt,
      extract,
      compose: serializeDraft(extract),
      match: {
        status: usesPictures ? 'skipped' : matchStatusOf(work, proceedWithoutOriginal.has(extract)),
        original: work.original,
        origPickMiss: work.origPickMiss,
        error: work.origError,
      },
      originals: { algo: null, files: [] },
      exports: log.exports,
      exportError: log.exportError,
      merrit: usesPictures ? mediaMatchBoard(extract) : null,
    },
  }
}

function projectStage({ exports, exportError }: ExportLog): RemakeProjectRecord['stage'] {
  if (exportError) return 'export_failed'
  return exports.length > 0 ? 'made' : 'compose'
}

function matchStatusOf(work: MemberProductionState, withoutOriginal: boolean): MatchStatus {
  if (work.origMatching || work.origRematch) return 'pending'
  if (hasSearchMatch(work.original)) return 'done'
  if (withoutOriginal) return 'skipped'
  return work.rmMatchStalled ? 'pending' : 'failed'
}

/** What the project remembers of how an export was made. */
export function exportStyle({ naLineIndices, tts, layout, cutMedia }: ExportPayload): RemakeExportEntry['style'] {
  const voice = naLineIndices.length > 0 ? tts : null
  return {
    ttsProvider: voice?.provider ?? null,
    ttsVoice: voice?.voice ?? null,
    ttsSpeed: voice?.speed ?? null,
    naLines: naLineIndices.length,
    hasLayout: layout !== null,
    cutMedia: cutMedia?.length ?? 0,
  }
}
