import { readPartialScripts, type ScriptVariants } from '../../../common/production/remake-script.ts'
import { hasSearchMatch } from '../../../common/search/search-match.ts'
import { patchStore } from '../../../common/store.ts'
import { isStoppedByUser } from '../../kit/texts/error-text.ts'
import { taskErrorText } from '../../kit/texts/task-errors.ts'
import { giveOrder, type OrderTask, type OrderWays } from '../../office/actions/orders.ts'
import { pendingDraft, remakeSrtByMember } from '../../production/draft/production-stores.ts'
import { recordWaitSample } from '../../production/progress/wait-history.ts'
import { autoStartScripts } from '../autopilot/autopilot-rules.ts'
import { referenceScriptContext } from '../script-requests/reference-context.ts'
import { knownScriptVariants, requestScriptVariants } from '../script-requests/request-script-variants.ts'
import { scriptVariantCount } from '../script-rules.ts'
import { comingDeskScript, deskScript, type ScriptSession } from '../script-session.ts'
import type { WorkspaceHost } from '../workspace-host.ts'

/** Having scripts written from the workspace. */

/** Joins scripts that are being written already, and starts those that nobody has to ask for. */
export function resumeWriting(session: ScriptSession): void {
  const { extract, rules, draft, host } = session
  const pending = pendingDraft(extract)
  if (pending) void follow(session, pending)
  else if (!draft.get().scripts && autoStartScripts(rules.writesUnasked, host.get().rmRestoredFrom)) {
    orderScripts(session)
  }
}

const cutOffText = '앱이 꺼지면서 대본 쓰기가 멈췄어요 — 다시 생성해 주세요.'

/** Scripts for the reference that lies on the member's desk, whatever kind of desk that is. */
export const scriptsOrder: OrderWays<'scripts'> = {
  kind: 'scripts',
  isInProject: true,
  carryOut: async (_context, task) => {
    const session = deskScript(task.member) ?? (await comingDeskScript(task.member))
    if (session && !task.isStale()) await write(session, task)
  },
  cutOff: async (_context, { member }) => {
    const session = deskScript(member) ?? (await comingDeskScript(member))
    if (session) patchStore(session.writing, { error: cutOffText })
  },
}

const orderScripts = ({ context, member }: ScriptSession) => void giveOrder(context, scriptsOrder, member, {})

/** The user asks for scripts. They come later while the original is searched, and perhaps after a question. */
export function requestGeneration(session: ScriptSession, force: boolean): void {
  if (isWaitingForSubtitles(session.member, session.host.get())) {
    patchStore(session.writing, { parked: { force } })
    return
  }
  const marked = session.draft.get().refKinds.includes('na')
  if (session.rules.advisesNarration && !marked) patchStore(session.writing, { asksForNarration: true })
  else startGeneration(session, force)
}

export function answerNarrationQuestion(session: ScriptSession, goOn: boolean): void {
  patchStore(session.writing, { asksForNarration: false })
  if (goOn) startGeneration(session, true)
}

export function startGeneration(session: ScriptSession, force: boolean): void {
  session.draft.type((draft) => (draft.refDirty ? { ...draft, refDirty: false } : draft))
  const known = force ? null : knownScriptVariants(session.extract)
  if (known) void follow(session, known)
  else orderScripts(session)
}

type MatchProgress = Pick<WorkspaceHost, 'original' | 'origMatching'>

/** Whether the user's subtitle file is still being matched; scripts wait for the parts of it that the short uses. */
export function isWaitingForSubtitles(member: string, { origMatching, original }: MatchProgress): boolean {
  return Boolean(remakeSrtByMember.get(member)) && origMatching && !original?.segments.length
}

/** To be called whenever the match has moved on: scripts that waited for it are asked for now, or forgotten. */
export function settleParkedRequest(session: ScriptSession, match: MatchProgress): void {
  const { parked } = session.writing.get()
  if (!parked || isWaitingForSubtitles(session.member, match)) return
  patchStore(session.writing, { parked: null })
  if (hasSearchMatch(match.original)) requestGeneration(session, parked.force)
}

function request(session: ScriptSession, order: string): Promise<ScriptVariants> {
  const { member, extract, rules, draft, host } = session
  const { autoPilot, jobId } = host.get()
  const { refKinds, refLines } = draft.get()
  return requestScriptVariants(session, {
    extract,
    member,
    styleId: rules.styleId,
    text: rules.marksLines ? referenceScriptContext(extract, refKinds, refLines) : extract.raw,
    count: scriptVariantCount(rules, autoPilot),
    jobId,
    order,
    // What the writer has so far.
    onNews: ({ script_partial }) => {
      if (script_partial) patchStore(session.writing, { partial: readPartialScripts(script_partial).variants })
    },
  })
}

/** Has scripts written, and remembers how long that takes. */
async function write(session: ScriptSession, { id, startedAt }: OrderTask<'scripts'>): Promise<void> {
  const { timers, rules, host } = session
  if (!(await follow(session, request(session, id), startedAt))) return
  const tookSec = (timers.now() - startedAt) / 1_000
  patchStore(session.writing, { tookSec })
  // The user asks for more scripts at once, so that tells nothing of a production that runs through by itself.
  if (host.get().autoPilot && rules.onePass) recordWaitSample('script', tookSec)
}

/** The scripts come into the draft by themselves; this is what the user sees of it. False when they don't come. */
async function follow(
  session: ScriptSession,
  scripts: Promise<ScriptVariants>,
  startedAt = session.timers.now(),
): Promise<boolean> {
  const { writing, view } = session
  const run = { startedAt }
  patchStore(session.writing, { run, error: null, partial: [], partialTab: 0 })
  const failure = await scripts.then(
    () => null,
    // Scripts are written by the makers' server, never with a key of the user's.
    (reason: unknown) => ({ error: isStoppedByUser(reason) ? null : taskErrorText(reason, 'company').text }),
  )
  const { run: newest, partialTab } = writing.get()
  if (newest !== run) return false
  patchStore(session.writing, { run: null, partial: [], error: failure?.error ?? null })
  if (failure) return false
  patchStore(view, { variant: partialTab })
  return true
}
