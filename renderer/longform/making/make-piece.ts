import type { RunnerProgress } from '../../../common/app/progress-event.ts'
import type { LongformExecuteRequest, WriterResult } from '../../../common/longform/job-records.ts'
import { type LongformProfile, longformProfileOf } from '../../../common/longform/longform-profile.ts'
import { type LongformResult, readLongformResult } from '../../../common/longform/longform-result.ts'
import type { AssemblyUnderWay, ScriptUnderWay } from '../../../common/longform/work-under-way.ts'
import { stoppedWork } from '../../kit/error-text.ts'
import { taskErrorText } from '../../kit/task-errors.ts'
import type { DeskContext } from '../../office/actions/desk-context.ts'
import type { LongformProbe } from '../../office/state/longform-piece.ts'
import { closeProjectToken } from '../../office/state/project-tokens.ts'
import { ledgerBook } from '../../production/ledger/ledger-book.ts'
import type { PdLedger } from '../../production/ledger/pd-ledger.ts'
import { scriptAfterAll, videoAfterAll } from './earlier-orders.ts'
import { enterLostScript, enterScript, enterVideo, type PieceBill } from './piece-costs.ts'
import { runWithReproduceConsent } from './reproduce-consent.ts'

/**
 * How a long piece is made, at whichever desk: a script is written, its folder is looked through, and the video is made.
 * The desk shows each step and asks the user. What was spent is entered here, whoever looks on.
 */

/** A desk while one piece is made there. */
export interface PieceDesk {
  readonly member: string
  /** Something else has taken the piece's place: the desk is shown nothing more of it. */
  readonly isStale: () => boolean
  /** The user wants no more of it: nothing that costs money begins. */
  readonly isStopped: () => boolean
  readonly show: (step: PieceStep) => void
  /** How far the runner is with the step that was shown last. */
  readonly hear: (news: RunnerProgress) => void
  /** Rules that the writer is to follow. */
  readonly rules?: () => Promise<string | null>
  /** The piece has its script: what was said for it has served its purpose. */
  readonly used: (wish: ScriptWish) => void
  /** What the video is ordered with. Null when it isn't to be made; the desk has said why. */
  readonly videoRequest: (script: WholeScript) => Promise<LongformExecuteRequest | null>
  readonly bill: () => PieceBill
}

export type PieceStep =
  | { readonly kind: 'writing'; readonly place: PiecePlace; readonly startedAt: number }
  | { readonly kind: 'written'; readonly written: WriterResult; readonly startedAt: number }
  | { readonly kind: 'making'; readonly probe: LongformProbe | null }
  | { readonly kind: 'made'; readonly result: LongformResult; readonly ledger: PdLedger }
  | PieceEnd

/** Why there is no video. */
export type PieceEnd = {
  readonly at: 'script' | 'settings' | 'folder' | 'video'
  /** The folder of a script that is there all the same. */
  readonly paidDir: string | null
} & (
  | { readonly kind: 'unwritten'; readonly why: string }
  | { readonly kind: 'incomplete' | 'stopped'; readonly probe: LongformProbe }
  /** The channel has no settings. */
  | { readonly kind: 'unset' }
  /** The user doesn't agree to what it costs. */
  | { readonly kind: 'declined' }
  | { readonly kind: 'failed'; readonly failure: unknown }
)

/** Without a link the script that lies in the folder is changed. */
export type ScriptWish = ScriptUnderWay['order']

export interface PiecePlace {
  readonly dir: string
  readonly projectId: string | null
  readonly openToken: string | null
}

export interface WholeScript {
  readonly dir: string
  readonly probe: LongformProbe
  readonly profile: LongformProfile
  /** It has just been written. */
  readonly isFresh: boolean
}

interface ScriptOrder {
  readonly wish: ScriptWish
  /** A new piece gets a project of its own. */
  readonly place?: PiecePlace
  /** It was ordered before the page was loaded. */
  readonly earlier?: Pick<ScriptUnderWay, 'run_token' | 'startedAt'>
}

/** Has a script written, and the video made from it. */
export async function makePiece(
  context: DeskContext,
  desk: PieceDesk,
  { wish, place, earlier }: ScriptOrder,
): Promise<void> {
  const { bridge, runs, now } = context
  const { member, isStale, isStopped } = desk
  const show = showAt(desk)
  const book = ledgerBook.ofThisAccount()
  const startedAt = earlier?.startedAt ?? now()
  let paidDir: string | null = null
  try {
    const project = place ?? (await newProject(context, desk))
    if (!project) return
    const { dir, projectId } = project
    show({ kind: 'writing', place: project, startedAt })
    const constitution = earlier ? null : await desk.rules?.()
    const send = () => {
      if (earlier) return bridge.longformScriptOutcome({ run_token: earlier.run_token })
      const { sourceFile, note, ...rest } = wish
      const said = { ...rest, ...(sourceFile && { sourceFile }), ...(note && { note }) }
      return bridge.longformWrite({ dir, hero: member, ...said, ...(constitution && { constitution }) })
    }
    if (isStale() || isStopped()) throw stoppedWork()
    const written = await runs.call({
      owner: member,
      job: 'longform_prepare',
      send: () => scriptAfterAll(bridge, member, send()),
      onNews: desk.hear,
    })
    enterScript(book, member, projectId, written.costUsd ?? 0)
    if (written.ok) desk.used(wish)
    if (isStale()) return
    show({ kind: 'written', written, startedAt })
    if (!written.ok) return show({ kind: 'unwritten', at: 'script', why: whyNotWritten(written.summary), paidDir })
    paidDir = dir
    const probe = await bridge.longformProbe({ dir })
    if (!probe.ok) return show({ kind: 'incomplete', at: 'script', probe, paidDir: null })
    // Pressed in the script's last moment: it still holds, and no paid video follows.
    if (isStopped()) return show({ kind: 'stopped', at: 'script', probe, paidDir })
    await finishPiece(context, desk, dir, probe)
  } catch (failure) {
    show({ kind: 'failed', at: 'script', failure, paidDir })
  }
}

/** Has the video made from the script that lies in the folder. */
export async function finishPiece(
  context: DeskContext,
  desk: PieceDesk,
  dir: string,
  fresh?: LongformProbe,
): Promise<void> {
  const { bridge } = context
  const show = showAt(desk)
  let at: 'settings' | 'folder' = 'settings'
  try {
    const profile = longformProfileOf(await bridge.getLongformProfile(desk.member))
    if (!profile) return show({ kind: 'unset', at, paidDir: dir })
    at = 'folder'
    const probe = fresh ?? (await bridge.longformProbe({ dir }))
    if (!probe.ok) return show({ kind: 'incomplete', at, probe, paidDir: null })
    const script = { dir, probe, profile, isFresh: fresh !== undefined }
    const request = desk.isStale() ? null : await desk.videoRequest(script)
    if (!request) return
    await makeVideo(context, desk, { dir, probe, order: (run) => bridge.longformExecute({ ...request, ...run }) })
  } catch (failure) {
    show({ kind: 'failed', at, failure, paidDir: dir })
  }
}

/** Goes on with what was ordered before the page was loaded. */
export function goOnWithPiece(
  context: DeskContext,
  desk: PieceDesk,
  work: ScriptUnderWay | AssemblyUnderWay,
): Promise<void> {
  const { dir, project, run_token: order } = work
  if (work.kind === 'assembly') return makeVideo(context, desk, { dir, order })
  return makePiece(context, desk, { wish: work.order, place: { dir, ...project }, earlier: work })
}

export interface VideoOrder {
  readonly dir?: string
  readonly probe?: LongformProbe
  /** Sends it. Or the token of an order that was given before the page was loaded. */
  readonly order: string | ((run: { readonly run_token: string; readonly reproduce?: true }) => Promise<LongformResult>)
  /** There is a video, whoever looks on. */
  readonly onMade?: () => void
}

/** Has a video made, from a script or from a film. */
export async function makeVideo(context: DeskContext, desk: PieceDesk, video: VideoOrder): Promise<void> {
  const { bridge, runs, choose, now } = context
  const { member, isStale, isStopped } = desk
  const { dir: paidDir = null, probe = null, order, onMade } = video
  const show = showAt(desk)
  const book = ledgerBook.ofThisAccount()
  const bill = desk.bill()
  const isEarlier = typeof order === 'string'
  const make = async (consent: { readonly reproduce?: true }) => {
    if (isStale() || isStopped()) throw stoppedWork()
    return runs.call({
      owner: member,
      job: 'longform_execute',
      send: (run_token) => {
        const answer = isEarlier ? bridge.longformVideoOutcome({ run_token }) : order({ ...consent, run_token })
        return videoAfterAll(bridge, member, run_token, answer)
      },
      onNews: desk.hear,
      ...(isEarlier && { run_token: order }),
    })
  }
  try {
    if (isStopped()) throw stoppedWork()
    show({ kind: 'making', probe })
    enterLostScript(member, bill)
    const answer = await (isEarlier ? make({}) : runWithReproduceConsent(choose, make))
    if (answer === 'declined') return show({ kind: 'declined', at: 'video', paidDir })
    const result = readLongformResult(answer)
    onMade?.()
    show({ kind: 'made', result, ledger: enterVideo(book, member, isStale() ? null : bill, result, now()) })
  } catch (failure) {
    show({ kind: 'failed', at: 'video', failure, paidDir })
  }
}

function showAt({ isStale, show }: PieceDesk): (step: PieceStep) => void {
  return (step) => {
    if (!isStale()) show(step)
  }
}

async function newProject({ bridge }: DeskContext, { member, isStale }: PieceDesk): Promise<PiecePlace | null> {
  const { dir, projectId = null, openToken = null } = await bridge.longformNewProject({ member })
  if (isStale()) {
    // Nobody will ever see the project, so it doesn't stay open.
    closeProjectToken(bridge, openToken)
    return null
  }
  ledgerBook.resetPieceCost(member)
  return { dir, projectId, openToken }
}

/** What a writer says that ended by itself without a script, as the user reads it. */
function whyNotWritten(summary: string): string {
  const [, code = summary] = /^실패\((\w+)\)$/.exec(summary) ?? []
  return code === 'error_max_turns' ? '정해진 횟수 안에 마치지 못했어요 — 다시 맡겨 주세요.' : taskErrorText(code).text
}
