import { recordOf, textOrNull } from '../../../../common/json-fields.ts'
import type { OpenedProject } from '../../../../common/projects/open-result.ts'
import { hasSearchMatch } from '../../../../common/search/search-match.ts'
import type { DeskContext } from '../../../office/actions/desk-context.ts'
import { type MemberProductionState, resetMemberState } from '../../../office/state/member-state.ts'
import { parseDraft, restoreDraft } from '../../../production/draft/production-draft.ts'
import { resetRemakeSrt, sentReferences } from '../../../production/draft/production-stores.ts'
import { matchedClips } from '../../../production/matching/matched-clips.ts'
import { restoreMediaMatch } from '../../../production/media-match/media-match.ts'
import { registerProjectSave } from '../../../production/saving/project-saving.ts'
import { proceedWithoutOriginal } from '../../../script-workspace/original/without-original.ts'
import { remakeDeskOf } from '../remake-desks.ts'
import { remakeProjectRecord } from './remake-project-record.ts'
import { remakeProjects } from './remake-projects.ts'
import type { StoredRemake } from './stored-remake.ts'

/** The member's record with the project on the desk. Its script comes back with the reference that it was written for. */
function restoredRemakeState(
  member: string,
  current: MemberProductionState,
  stored: StoredRemake,
  project: Pick<OpenedProject, 'projectId' | 'openToken' | 'mode'> & { readonly jobId: string },
): MemberProductionState {
  const { match, exports, exportError } = stored
  const original = hasSearchMatch(match.original) ? match.original : null
  return {
    ...resetMemberState(member, current),
    stage: 'compose',
    pct: 100,
    srcUrl: stored.srcUrl,
    extract: stored.extract,
    remakeWork: stored.remakeWork,
    remakeSrt: stored.remakeSrt,
    original,
    origClips: matchedClips(original),
    origPickMiss: match.origPickMiss,
    origError: match.error,
    prodError: null,
    prodTimes: null,
    autoPilot: false,
    jobId: project.jobId,
    rmProjectId: project.projectId,
    rmOpenToken: project.openToken,
    rmRestoredFrom: project.projectId,
    rmViewOnly: project.mode === 'view',
    rmMatchStalled: match.status === 'pending' && remakeDeskOf(member).scenes === 'original',
    rmLastResult: lastExportResult(exports),
    rmExportError: exportError,
  }
}

function lastExportResult(exports: StoredRemake['exports']): MemberProductionState['rmLastResult'] {
  const last = exports.findLast(({ dest }) => dest)
  return last?.dest ? { target: last.target, dest: last.dest, at: last.at } : null
}

/** Puts a saved remake on its member's desk, with everything that is kept beside it. */
export function restoreRemakeProject(
  context: Pick<DeskContext, 'bridge' | 'timers' | 'member' | 'patch' | 'tokens' | 'runs'>,
  { member, mode, manifest, projectId, openToken, isUnwritten }: OpenedProject,
  stored: StoredRemake,
  newJobId: string,
): void {
  const { extract, match, exports, exportError } = stored
  const draft = parseDraft(stored.compose)
  if (draft) restoreDraft(extract, draft)
  // A reopened project never exports by itself.
  sentReferences.add(extract)
  if (remakeDeskOf(member).scenes === 'reference') restoreMediaMatch(extract, stored.merrit)
  else if (match.status === 'skipped') proceedWithoutOriginal.add(extract)
  resetRemakeSrt(member, stored.remakeSrt)
  const jobId = textOrNull(recordOf(manifest.ledger).runJobId) || newJobId
  const restored = restoredRemakeState(member, context.member(member), stored, { projectId, openToken, mode, jobId })
  context.patch(member, restored)
  if (mode === 'view') return
  // Nothing is written back before the user changes something.
  const record = isUnwritten ? null : remakeProjectRecord(member, restored, { exports, exportError })
  const log = { exports, exportError }
  registerProjectSave(context, remakeProjects, member, { projectId, t: openToken }, record, log)
}
