/*
 * Runs the two requests of the archive's desk: a search for the original of a picked file or typed
 * link, and a question about which work a link is from. Both run through runMemberTask and report
 * by patching the member's state, which the screen reads. The search belongs to the member it is
 * called for, while the question goes to the one fixed archivist. Failures end up as text in that
 * state instead of being thrown on to the caller.
 */
import { pathBaseName } from '../../common/path-parts.ts'
import { cleanInvokeError, mentionsCancel } from '../kit/error-text.ts'
import type { SearchActions } from '../office/actions/desk-actions.ts'
import type { DeskContext } from '../office/actions/desk-context.ts'
import { ifWanted, runMemberTask } from '../office/actions/member-task.ts'
import { librarySearchJobs } from '../office/progress/job-routes.ts'
import { taskErrorText } from '../production/failures/task-errors.ts'
import { searchAudioThenVisual } from './clip-search.ts'

const archivist = 'nolwen'

export function searchActions(context: DeskContext): SearchActions {
  return {
    runSearch: (member) => searchClip(context, member),
    runFindOriginal: (url, script) => findWork(context, url, script),
  }
}

/** Finds which film of the library a picked clip or a typed link was cut from. */
async function searchClip(context: DeskContext, member: string): Promise<void> {
  const { bridge } = context
  // File and link are read once, before the task starts, so both search passes and the shown query
  // use the same values even if the draft is edited meanwhile.
  const file = context.member(member).searchFile
  const link = context.state().draft.trim()
  context.simulated.stop(member)
  // A picked file wins over a typed link; with neither, no task starts and the earlier result
  // stays.
  if (!file && !link) return
  await runMemberTask(context, member, librarySearchJobs, async (task) => {
    // Clears what the last search and the last question left behind, so that an old match can't
    // stand beside the new query.
    task.patch({
      stage: 'searching',
      pct: 0,
      searchQuery: file ? { name: pathBaseName(file), kind: 'file' } : { name: link, kind: 'url' },
      searchPhase: 'audio',
      searchResult: null,
      searchError: null,
      findPhase: 'idle',
      findResult: null,
      findError: null,
      findUrl: null,
    })
    try {
      // Both passes are handed over as functions, so the visual one needn't start with the audio
      // one, and ifWanted guards it by the task. A change of phase puts the percentage back to 0.
      const { result, foundBy } = await searchAudioThenVisual(
        () => (file ? bridge.searchByFile(file) : bridge.searchByUrl(link)),
        () => ifWanted(task, () => (file ? bridge.searchVisualByFile(file) : bridge.searchVisualByUrl(link))),
        (searchPhase) => task.patch({ searchPhase, pct: 0 }),
      )
      task.patch({ stage: 'result', pct: 100, searchResult: result, searchFoundBy: foundBy })
    } catch (failure) {
      // A cancelled search returns to the input without an error; another failure goes to the
      // result stage with its text.
      const isStopped = mentionsCancel(cleanInvokeError(failure))
      const searchError = isStopped ? null : taskErrorText(failure).text
      task.patch({ stage: isStopped ? 'input' : 'result', pct: 0, searchPhase: null, searchError })
    }
  })
}

/** Asks which work, episode and broadcast a clip is from, going by its link and its script. */
async function findWork(context: DeskContext, url: string, script: string): Promise<void> {
  // Taken before the new task starts, because the first patch resets stage and percentage only if
  // a search was under way; otherwise a finished result stays on screen.
  const wasSearching = context.member(archivist).stage === 'searching'
  await runMemberTask(context, archivist, [], async (task) => {
    task.patch({
      findDraft: url,
      findUrl: url,
      findPhase: 'finding',
      findError: null,
      findResult: null,
      // The search is given up with this.
      ...(wasSearching && { stage: 'input', pct: 0 }),
    })
    try {
      const { text } = await context.bridge.modeCFindOriginal({ url, script })
      // An answer of nothing but white space counts as a failure, so the done phase has text to
      // show.
      if (text.trim()) task.patch({ findPhase: 'done', findResult: text })
      else task.patch({ findPhase: 'error', findError: '결과가 비어 있어요 — 잠시 후 다시 시도해 주세요.' })
    } catch (failure) {
      task.patch({ findPhase: 'error', findError: taskErrorText(failure).text })
    }
  })
}
