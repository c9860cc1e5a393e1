import { endAll } from '../../../common/end-all.ts'
import type { Timer } from '../../../common/races.ts'
import { patchStore } from '../../../common/store.ts'
import { accountScope } from '../../kit/account/account-resets.ts'
import { useStore } from '../../kit/use-store.ts'
import { giveOrder, type OrderWays } from '../../office/actions/orders.ts'
import { isExporting } from '../../office/state/member-busy.ts'
import { rememberSrtWindows, sentReferences } from '../../production/draft/production-stores.ts'
import { peekMediaMatch, searchUnasked } from '../../production/media-match/media-match.ts'
import { onStyleSaved } from '../../style-editor/style-profile.ts'
import { takeVariant } from '../draft/slot-edits.ts'
import { prepareFrame } from '../export-stage/default-frame.ts'
import { exportTarget } from '../export-stage/export-target.ts'
import { loadVoices } from '../export-stage/narration-voice.ts'
import { hasBeenSent, startExport } from '../export-stage/start-export.ts'
import { hasFinalText } from '../final-script.ts'
import { isOriginalHeld } from '../original/proceed-without-original.ts'
import { compareSubtitles } from '../original/subtitle-scorecard.ts'
import { findPictures } from '../pictures/find-pictures.ts'
import { deskScript, type ScriptSession, useScriptSession } from '../script-session.ts'
import { isWaitingForSubtitles, resumeWriting, settleParkedRequest, startGeneration } from '../writing/write-scripts.ts'
import { nextAction, type ProductionAction } from './next-action.ts'

const voicesRetryMs = 20_000

/**
 * Lets the work on a reference go on by itself, wherever the user is, from the moment the reference lies on the desk.
 * Returns the function that ends it.
 */
export function carryOn(session: ScriptSession): () => void {
  const { host, extract, timers } = session
  // A reopened project is written only once the user changes something.
  if (!host.get().rmRestoredFrom) session.draft.keep()
  resumeWriting(session)
  // What every export needs; some desks have exports of their own.
  if (host.get().onExport) {
    prepareFrame(extract)
    void loadVoices(session)
  }
  const followMatch = matchFollower(session)
  let action: ProductionAction | null = null
  let retry: Timer | null = null
  let isAsked = false
  let hasEnded = false
  const account = accountScope()
  const goOn = () => {
    isAsked = false
    if (hasEnded || accountScope() !== account) return
    followMatch.follow()
    if (host.get().autoPilot && isAtWork(session)) orderProduction(session)
    const next = nextActionOf(session)
    if (next === action) return
    action = next
    retry?.cancel()
    retry = next === 'load-voices' ? timers.every(voicesRetryMs, () => carryOut['load-voices'](session)) : null
    if (next) carryOut[next](session)
  }
  // Several changes at once are one reason to ask.
  const ask = () => {
    if (isAsked) return
    isAsked = true
    queueMicrotask(goOn)
  }
  const leaves = [onSessionChange(session, ask), session.writing.subscribe(ask)]
  ask()
  return () => {
    hasEnded = true
    endAll(leaves)
    retry?.cancel()
    followMatch.end()
  }
}

/** Everything that decides what happens next. */
function onSessionChange({ host, draft, production }: ScriptSession, listener: () => void): () => void {
  const leaves = [host, draft, production].map((store) => store.subscribe(listener))
  const leaveStyle = onStyleSaved(listener)
  return () => {
    endAll(leaves)
    leaveStyle()
  }
}

/** What follows from the search for the original as it moves on. */
function matchFollower(session: ScriptSession) {
  let seen: { readonly original: unknown; readonly origMatching: boolean } | null = null
  let endComparison = () => {}
  return {
    follow: () => {
      const { original, origMatching } = session.host.get()
      if (seen?.original === original && seen.origMatching === origMatching) return
      seen = { original, origMatching }
      rememberSrtWindows(session.member, original)
      settleParkedRequest(session, { original, origMatching })
      endComparison()
      endComparison = compareSubtitles(session, { original, origMatching })
    },
    end: () => endComparison(),
  }
}

/** What the workspace does next by itself; null while it waits for something or somebody. */
function nextActionOf(session: ScriptSession): ProductionAction | null {
  const { member, extract, rules, draft, production } = session
  const host = session.host.get()
  const { step, voices, isStarting, capcutInTheWay } = production.get()
  const { scripts, slots } = draft.get()
  const progress = host.exp[exportTarget(member)]
  const isFresh = !progress || (progress.phase === 'idle' && !progress.error)
  const isExporting = Object.values(host.exp).some(({ phase }) => phase === 'exporting')
  return nextAction({
    ...host,
    rules,
    step,
    hasScripts: Boolean(scripts?.variants.length),
    hasText: hasFinalText(slots),
    lacksVoices: slots.some(({ line }) => line?.kind === 'na') && !voices,
    waitsForSubtitles: isWaitingForSubtitles(member, host),
    isHeld: isOriginalHeld(session),
    materials: peekMediaMatch(extract)?.status ?? 'idle',
    canExport: isFresh && !isExporting && !isStarting && !capcutInTheWay,
    hasBeenSent: hasBeenSent(session),
  })
}

/** Something is under way, or follows by itself. */
function isAtWork(session: ScriptSession): boolean {
  const { host, extract, production, writing } = session
  const { exp, origMatching, origRematch } = host.get()
  return (
    origMatching ||
    origRematch ||
    isExporting({ exp }) ||
    production.get().isStarting ||
    writing.get().run !== null ||
    peekMediaMatch(extract)?.status === 'running' ||
    nextActionOf(session) !== null
  )
}

/** Settles once nothing is under way any more, and nothing follows by itself. */
export function untilIdle(session: ScriptSession, isGivenUp: () => boolean): Promise<void> {
  const { writing, timers, context } = session
  const { promise, resolve } = Promise.withResolvers<void>()
  const look = () => {
    if (isGivenUp() || !isAtWork(session)) resolve()
  }
  // One step hands over to the next within a moment.
  const soon = () => void timers.after(0, look)
  const leaves = [onSessionChange(session, soon), writing.subscribe(soon), context.subscribe(soon)]
  soon()
  return promise.finally(() => endAll(leaves))
}

/**
 * Calls back once as soon as the user has a say in a production that was to need nobody: they want one, its script did not
 * come, or its original is missing. Returns the function that calls it off.
 */
export function onUsersTurn(session: ScriptSession, callBack: () => void): () => void {
  const { context, host, draft, writing, production } = session
  const look = () => {
    const isStopped = production.get().step !== 'write' && !writing.get().run && !draft.get().scripts?.variants.length
    if (host.get().autoPilot && !isStopped && !isOriginalHeld(session)) return
    leave()
    callBack()
  }
  const leaves = [context.subscribe(look), writing.subscribe(look)]
  const leave = () => endAll(leaves)
  return leave
}

/** A production that needs nobody waits where it needs the user after all. What they have helped on is ordered again. */
function orderProduction({ context, member }: ScriptSession): void {
  const { runs } = context
  if (!runs.mainOrder(member) && !runs.hasOrder(member, 'production')) {
    void giveOrder(context, productionOrder, member, {})
  }
}

/** Keeps a production without the user, whose parts are orders of their own, for the page that finds them. */
export const productionOrder: OrderWays<'production'> = {
  kind: 'production',
  isInProject: true,
  carryOut: async (context, { member, startedAt, isStale }) => {
    // Until all parts go on that were under way.
    await context.runs.asked
    const session = deskScript(member)
    const isGivenUp = () => isStale() || !context.member(member).autoPilot
    if (!session || isStale()) return
    if (isGivenUp()) takeUpProduction(session, startedAt)
    await untilIdle(session, isGivenUp)
  },
  // Its parts say so.
  cutOff: () => undefined,
}

/** Its script lies on the desk like one that the user goes on with by hand. */
function takeUpProduction({ context, member, extract, draft, production, rules }: ScriptSession, since: number): void {
  const { exp, rmLastResult } = context.member(member)
  if (!isExporting({ exp })) {
    // It was done just before the page was gone.
    if (rmLastResult && Date.parse(rmLastResult.at) > since) return
    sentReferences.delete(extract)
  }
  searchUnasked(extract)
  const { scripts, slots } = draft.get()
  const isAdopted = Boolean(scripts?.variants.length) && hasFinalText(slots)
  patchStore(production, { step: isAdopted ? 'export' : 'adopt' })
  context.patch(member, {
    autoPilot: true,
    rmRestoredFrom: null,
    ...(rules.onePass && isAdopted && { stage: 'export' }),
  })
}

export function useNextAction(): ProductionAction | null {
  const session = useScriptSession()
  return useStore({ get: () => nextActionOf(session), subscribe: (listener) => onSessionChange(session, listener) })
}

const carryOut: Readonly<Record<ProductionAction, (session: ScriptSession) => void>> = {
  write: (session) => {
    patchStore(session.production, { step: 'adopt' })
    // Some desks have begun on their own.
    if (!session.writing.get().run) startGeneration(session, false)
  },
  adopt: (session) => {
    const { draft, rules, host } = session
    const { scripts, slots } = draft.get()
    const [first] = scripts?.variants ?? []
    // What the user has put together stays.
    if (first && !hasFinalText(slots)) draft.edit(takeVariant(first))
    patchStore(session.production, { step: 'export' })
    if (rules.onePass) host.get().onTo('export')
  },
  'find-pictures': (session) => void findPictures(session),
  'load-voices': (session) => void loadVoices(session),
  export: (session) => void startExport(session),
}

/** After a failure or a stop, from where it came to. */
export function resumeProduction(session: ScriptSession): void {
  const { scripts, slots } = session.draft.get()
  if (!scripts?.variants.length) startGeneration(session, true)
  else if (hasFinalText(slots)) void startExport(session)
  else patchStore(session.production, { step: 'adopt' })
}
