import { patchStore } from '../../../common/store.ts'
import type { DeskContext } from '../../office/actions/desk-context.ts'
import { closeProjectToken } from '../../office/state/project-tokens.ts'
import { setScriptOverride } from '../../production/draft/production-stores.ts'
import { referenceToScript } from '../rules/reference-script.ts'
import { clearedBoard, type LaneId } from '../rules/short-board.ts'
import { jobIdOf } from './job-id.ts'
import { dropWork, type ShortDesk } from './short-desk.ts'
import { laneStyle, type ShortKind } from './short-kind.ts'
import { workThrough } from './stage-work.ts'

/** Reading the reference behind a link, and beginning again with another one. */

export function isWebLink(text: string): boolean {
  return /^https?:\/\/\S/i.test(text.trim())
}

/** Makes a fact card and a script to work on out of the link. */
export async function prepareReference(
  context: DeskContext,
  kind: ShortKind,
  lane: LaneId,
  allowLong = false,
): Promise<void> {
  const { desk } = kind
  const { board, stages, member } = desk
  const { bridge, tokens } = context
  const url = board.get().url.trim()
  if (!isWebLink(url)) {
    patchStore(board, { error: '유튜브 링크를 넣어 주세요.' })
    return
  }
  clearBoard(context, desk)
  patchStore(board, { mode: lane, longRef: null })
  const run = stages.begin()
  const style = laneStyle(kind, lane)
  await workThrough(context, desk, run, {
    stage: 'preparing',
    work: async (call) => {
      const { dir, projectId, openToken } = await kind.newFolder(context)
      if (stages.isStale(run)) {
        closeProjectToken(bridge, openToken)
        return {}
      }
      if (projectId && openToken) {
        tokens.hold(member, openToken)
        patchStore(board, { project: { id: projectId, reopened: false, viewOnly: false } })
        kind.keepProject?.(context, { projectId, t: openToken })
      }
      const { tone, targetSec } = board.get()
      const answer = await call((sender) =>
        bridge.issuePrepare({
          ...sender,
          url,
          work_dir: dir,
          tone,
          target_sec: targetSec,
          job_id: jobIdOf(dir),
          lane,
          ...(allowLong && { allow_long_reference: true }),
        }),
      )
      if ('long_reference' in answer) {
        if (!stages.isStale(run)) tokens.releaseProjectToken(member)
        return { longRef: answer.long_reference, project: null }
      }
      const { reference, card, warnings } = answer
      return {
        workDir: dir,
        reference,
        card,
        extract: referenceToScript(reference, style),
        warnPrepare: warnings,
      }
    },
  })
}

/** Stops reading, and nothing else that the runner does. */
export function cancelPreparation(context: DeskContext, desk: ShortDesk): void {
  context.beginMemberRequest(desk.member)
  dropWork(desk)
}

/** Back to the link, which stays. */
export function startOver(context: DeskContext, desk: ShortDesk): void {
  clearBoard(context, desk)
}

/** The script again, as it was put together. */
export function backToScript({ board, side }: ShortDesk): void {
  patchStore(side, { held: null })
  patchStore(board, { confirmed: false, error: null, stall: null })
}

/** Another desk or the assistant has a link for this one. */
export function takeLink(context: DeskContext, desk: ShortDesk, link: string): void {
  const url = link.trim()
  if (!url || url === desk.board.get().url) return
  clearBoard(context, desk)
  patchStore(desk.board, { url, longRef: null })
}

function clearBoard(context: DeskContext, desk: ShortDesk): void {
  const { member, board } = desk
  // Its last save is made from the board as it still is.
  context.tokens.releaseProjectToken(member)
  context.beginMemberRequest(member)
  dropWork(desk)
  setScriptOverride(member, null)
  board.update(clearedBoard)
}
