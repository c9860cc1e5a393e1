import { recordOf } from '../../../common/json-fields.ts'
import { pathBaseName } from '../../../common/path-parts.ts'
import { archiveManager } from '../../../common/staff/desk-roles.ts'
import { AccountPreference } from '../../kit/account/account-preference.ts'
import { isStoppedByUser } from '../../kit/texts/error-text.ts'
import { taskErrorText } from '../../kit/texts/task-errors.ts'
import type { DeskContext } from '../../office/actions/desk-context.ts'
import { runMemberTask } from '../../office/actions/member-task.ts'
import { giveOrder, type OrderWays } from '../../office/actions/orders.ts'
import { signInFirst } from '../../office/actions/sign-in-first.ts'
import { typedAt } from '../../office/state/typed-link.ts'
import { searchAudioThenVisual } from '../../production/matching/clip-search.ts'
import { workNews } from '../../production/progress/work-news.ts'

/** Finds which film of the library a picked clip or a typed link was cut from. */
export async function searchClip(context: DeskContext, member: string): Promise<void> {
  const { bridge } = context
  const file = context.member(member).searchFile
  const link = typedAt(member).trim()
  context.simulated.stop(member)
  if (!file && !link) return
  await runMemberTask(context, member, async (task) => {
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
    const look = (search: (run: { readonly run_token: string }) => ReturnType<typeof bridge.searchByFile>) =>
      task.call('library_search', (run_token) => search({ run_token }), workNews)
    try {
      const { result, foundBy } = await searchAudioThenVisual(
        () => look((run) => (file ? bridge.searchByFile(file, run) : bridge.searchByUrl(link, run))),
        () => look((run) => (file ? bridge.searchVisualByFile(file, run) : bridge.searchVisualByUrl(link, run))),
        (searchPhase) => task.patch({ searchPhase, pct: 0 }),
      )
      task.patch({ stage: 'result', pct: 100, searchResult: result, searchFoundBy: foundBy })
    } catch (failure) {
      const isStopped = isStoppedByUser(failure)
      const searchError = isStopped ? null : taskErrorText(failure).text
      task.patch({ stage: isStopped ? 'input' : 'result', pct: 0, searchPhase: null, searchError })
    }
  })
}

/** The last answer by its link: asking again takes minutes, and is paid for. */
const lastAnswer = new AccountPreference('kestrelby:traced-clip')

/** After the page was loaded anew the answer still stands beside its link, unless the user has taken that away. */
export function showLastAnswer({ member, patch }: Pick<DeskContext, 'member' | 'patch'>): void {
  const { url, answer } = recordOf(lastAnswer.readJson())
  const isAsked = typeof url === 'string' && url === typedAt(archiveManager).trim()
  if (!isAsked || typeof answer !== 'string' || member(archiveManager).findPhase !== 'idle') return
  patch(archiveManager, { findUrl: url, findPhase: 'done', findResult: answer })
}

/** Asks which work, episode and broadcast a clip is from, going by its link and its script. */
export async function findWork(context: DeskContext, url: string, script: string): Promise<void> {
  const signedOut = signInFirst(context)
  if (signedOut) {
    context.patch(archiveManager, { findDraft: url, findUrl: url, findPhase: 'error', findError: signedOut })
    return
  }
  await giveOrder(context, clipSourceOrder, archiveManager, { url, script })
}

export const clipSourceOrder: OrderWays<'clipSource'> = {
  kind: 'clipSource',
  carryOut: async ({ bridge, member }, task) => {
    const { url, script } = task.facts
    const wasSearching = member(archiveManager).stage === 'searching'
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
      const { text } = await task.call('mode_c_find_original', (run_token) =>
        bridge.modeCFindOriginal({ url, script, agent_id: archiveManager, run_token }),
      )
      if (text.trim()) {
        lastAnswer.writeJson({ url, answer: text })
        task.patch({ findPhase: 'done', findResult: text })
      } else task.patch({ findPhase: 'error', findError: '결과가 비어 있어요 — 잠시 후 다시 시도해 주세요.' })
    } catch (failure) {
      task.patch({ findPhase: 'error', findError: taskErrorText(failure).text })
    }
  },
  cutOff: ({ patch }, { facts }) => {
    const { url } = facts
    patch(archiveManager, { findDraft: url, findUrl: url, findPhase: 'error', findError: searchCutOff })
  },
}

const searchCutOff = '앱이 꺼지면서 원본 찾기가 멈췄어요 — 다시 맡겨 주세요.'
