import type { RunnerProgress } from '../../../common/app/progress-event.ts'
import type { OrderToken } from '../../../common/app/run-token.ts'
import type { LongformExecuteRequest, WriterResult } from '../../../common/longform/job-records.ts'
import { type LongformProfile, longformProfileOf } from '../../../common/longform/longform-profile.ts'
import { type LongformResult, readLongformResult, voiceUsd } from '../../../common/longform/longform-result.ts'
import type { PiecePlace, ScriptStory, ScriptWish } from '../../../common/longform/piece-facts.ts'
import { registerAccountReset } from '../../kit/account/account-resets.ts'
import { stoppedWork } from '../../kit/texts/error-text.ts'
import { taskErrorText } from '../../kit/texts/task-errors.ts'
import type { DeskContext } from '../../office/actions/desk-context.ts'
import type { OrderTask } from '../../office/actions/orders.ts'
import type { LongformProbe } from '../../office/state/longform-piece.ts'
import { closeProjectToken } from '../../office/state/project-tokens.ts'
import { ledgerBook } from '../../production/ledger/ledger-book.ts'
import type { PdLedger } from '../../production/ledger/pd-ledger.ts'
import { runWithReproduceConsent } from './reproduce-consent.ts'

/**
 * How a long piece is made, at whichever desk: a script is written, its folder is looked through, and the video is made.
 * The desk shows each step and asks the user. What it costs is entered by the service process, whoever looks on.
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
  /** What the writer is told besides the wish, or in place of it. */
  readonly tellWriter?: (wish: ScriptWish) => Promise<{ readonly note?: string; readonly constitution?: string }>
  /** The piece has its script: what was said for it has served its purpose. */
  readonly used: (wish: ScriptWish) => void
  /** What the video is ordered with. Null when it isn't to be made; the desk has said why. */
  readonly videoRequest: (script: WholeScript) => Promise<LongformExecuteRequest | null>
  /** What the desk knows of the piece's script. */
  readonly script: () => ScriptStory
  readonly bill: () => PieceBill
}

export type PieceStep =
  | { readonly kind: 'writing'; readonly place: PiecePlace; readonly startedAt: number }
  | { readonly kind: 'written'; readonly written: WriterResult; readonly startedAt: number }
  | { readonly kind: 'making' }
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

export interface WholeScript {
  readonly dir: string
  readonly probe: LongformProbe
  readonly profile: LongformProfile
  /** It has just been written. */
  readonly isFresh: boolean
}

export interface PieceBill {
  /** What the piece's script has cost. Null where the ledger has added up the whole piece. */
  readonly scriptUsd: number | null
  /** However often the video of this folder is made, it counts as one work. */
  readonly countedAs?: string | null
}

type PieceOrder = Pick<OrderTask<'vlogPiece' | 'chatPiece'>, 'id' | 'facts' | 'startedAt'>

/** Has a script written where there is none yet, and the video made from it. */
export async function makePiece(context: DeskContext, desk: PieceDesk, order: PieceOrder): Promise<void> {
  const { bridge, runs } = context
  const { member, isStale, isStopped } = desk
  const { id, startedAt, facts } = order
  const { wish, place } = facts
  if (!wish || facts.request) return makeScriptVideo(context, desk, order)
  const show = showAt(desk)
  let paidDir: string | null = null
  try {
    const project = place ?? (await newProject(context, desk))
    if (!project) return
    const begun = { ...facts, place: project }
    if (!place) runs.note(id, { facts: begun })
    const { dir } = project
    show({ kind: 'writing', place: project, startedAt })
    const told = await desk.tellWriter?.(wish)
    const { url, note, sourceFile, skillsOnce, constitution } = { constitution: '', ...wish, ...told }
    const said = { ...(sourceFile && { sourceFile }), ...(note && { note }), ...(constitution && { constitution }) }
    if (isStale() || isStopped()) throw stoppedWork()
    const written = await runs.call({
      owner: member,
      order: id,
      job: 'longform_prepare',
      send: (run_token) => bridge.longformWrite({ dir, hero: member, url, skillsOnce, ...said, run_token }),
      onNews: desk.hear,
    })
    if (written.ok) desk.used(wish)
    if (isStale()) return
    show({ kind: 'written', written, startedAt })
    if (!written.ok) return show({ kind: 'unwritten', at: 'script', why: whyNotWritten(written.summary), paidDir })
    paidDir = dir
    const probe = await bridge.longformProbe({ dir })
    if (!probe.ok) return show({ kind: 'incomplete', at: 'script', probe, paidDir: null })
    // Pressed in the script's last moment: it still holds, and no paid video follows.
    if (isStopped()) return show({ kind: 'stopped', at: 'script', probe, paidDir })
    const request = await prepareVideo(context, desk, dir, probe)
    if (!request) return
    const scripted = { ...begun, script: desk.script(), request }
    runs.note(id, { facts: scripted })
    await makeScriptVideo(context, desk, { id, facts: scripted })
  } catch (failure) {
    show({ kind: 'failed', at: 'script', failure, paidDir })
  }
}

/**
 * What the video of the script in the folder is ordered with, after everything that only the user can answer. Null when it
 * isn't to be made; the desk has shown why.
 */
export async function prepareVideo(
  { bridge }: DeskContext,
  desk: PieceDesk,
  dir: string,
  fresh?: LongformProbe,
): Promise<LongformExecuteRequest | null> {
  const show = showAt(desk)
  let at: 'settings' | 'folder' = 'settings'
  try {
    const profile = longformProfileOf(await bridge.getLongformProfile(desk.member))
    if (!profile) {
      show({ kind: 'unset', at, paidDir: dir })
      return null
    }
    at = 'folder'
    const probe = fresh ?? (await bridge.longformProbe({ dir }))
    if (!probe.ok) show({ kind: 'incomplete', at, probe, paidDir: null })
    else if (!desk.isStale()) return await desk.videoRequest({ dir, probe, profile, isFresh: Boolean(fresh) })
  } catch (failure) {
    show({ kind: 'failed', at, failure, paidDir: dir })
  }
  return null
}

async function makeScriptVideo(
  context: DeskContext,
  desk: PieceDesk,
  { id, facts }: Pick<PieceOrder, 'id' | 'facts'>,
): Promise<void> {
  const { bridge, runs, choose } = context
  const { place, request, isAgreed } = facts
  if (!place || !request) return
  await makeVideo(context, desk, {
    dir: place.dir,
    id,
    send: (run) => bridge.longformExecute({ ...request, ...run }),
    // The page that finds the order doesn't ask again.
    choose: async (question) => {
      const answer = isAgreed ? 'yes' : await choose(question)
      if (answer === 'yes') runs.note(id, { facts: { ...facts, isAgreed: true } })
      return answer
    },
  })
}

export interface VideoOrder extends Partial<Pick<DeskContext, 'choose'>> {
  /** Where its script lies. */
  readonly dir?: string
  /** The order that the video belongs to. */
  readonly id: string
  readonly send: (run: { readonly run_token: OrderToken; readonly reproduce?: true }) => Promise<LongformResult>
  /** There is a video, whoever looks on. */
  readonly onMade?: () => void
}

/** Has a video made, from a script or from a film. */
export async function makeVideo(context: DeskContext, desk: PieceDesk, video: VideoOrder): Promise<void> {
  const { runs, now } = context
  const { member, isStale, isStopped } = desk
  const { id: order, dir: paidDir = null, onMade, choose = context.choose } = video
  const show = showAt(desk)
  const bill = desk.bill()
  const make = async (consent: { readonly reproduce?: true }) => {
    if (isStale() || isStopped()) throw stoppedWork()
    const send = (run_token: OrderToken) => video.send({ ...consent, run_token })
    return runs.call({ owner: member, order, job: 'longform_execute', send, onNews: desk.hear })
  }
  try {
    if (isStopped()) throw stoppedWork()
    show({ kind: 'making' })
    const answer = await runWithReproduceConsent(choose, make)
    if (answer === 'declined') return show({ kind: 'declined', at: 'video', paidDir })
    const result = readLongformResult(answer)
    onMade?.()
    if (!isStale()) show({ kind: 'made', result, ledger: countWork(member, bill, result, now()) })
  } catch (failure) {
    show({ kind: 'failed', at: 'video', failure, paidDir })
  }
}

/** Folders whose finished video stands in a ledger already. */
const counted = new Set<string>()
registerAccountReset('counted-pieces', () => counted.clear())

/** Enters the video among the member's works, with what the whole piece has cost. */
function countWork(
  member: string,
  { scriptUsd, countedAs }: PieceBill,
  { titles, draftName, durationSec, draftPath, invoice, ...result }: LongformResult,
  at: number,
): PdLedger {
  const ledger = ledgerBook.readLedger(member)
  if (countedAs && counted.has(countedAs)) return ledger
  if (countedAs) counted.add(countedAs)
  const { pieceUsd, pieceTtsUsd } = ledger
  const usd = scriptUsd === null ? pieceUsd + pieceTtsUsd : scriptUsd + (result.scriptUsd ?? 0) + voiceUsd(invoice)
  const title = titles[0]?.trim() || draftName
  return ledgerBook.recordFinishedWork(member, { title, durationSec, draftPath, at, usd })
}

function showAt({ isStale, show }: PieceDesk): (step: PieceStep) => void {
  return (step) => {
    if (!isStale()) show(step)
  }
}

async function newProject({ bridge, runs }: DeskContext, { member, isStale }: PieceDesk): Promise<PiecePlace | null> {
  const send = (run_token: string) => bridge.longformNewProject({ member, run_token })
  const made = await runs.call({ owner: member, job: 'longform_project', send })
  const { dir, projectId = null, openToken = null } = made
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
