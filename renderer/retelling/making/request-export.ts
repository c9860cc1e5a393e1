import { patchStore } from '../../../common/store.ts'
import type { DeskContext } from '../../office/actions/desk-context.ts'
import { loadStyleProfile } from '../../style-editor/style-profile.ts'
import { newWorkText } from '../rules/export-result.ts'
import { exportPhotos } from '../rules/materials.ts'
import { isBusy, isChangingScene, type ShortDesk } from '../short-desk.ts'
import type { ShortKind } from '../short-kind.ts'
import { layoutOf, voiceOf, voiceParams, withoutGoneFiles } from './make-short.ts'
import { orderWork } from './short-orders.ts'

/** What has to be settled before a short is made. */

/** Makes the short. What a reopened project would pay for again is asked first. */
export async function requestExport(context: DeskContext, kind: ShortKind): Promise<void> {
  const { desk } = kind
  const { board, side } = desk
  const { script, workDir, project } = board.get()
  if (!script || !workDir || isBusy(desk) || side.get().planning || isChangingScene(side.get())) return
  const isWanted = wantedWhileAtBoard(desk)
  patchStore(side, { planning: true, held: null })
  patchStore(board, { stall: null })
  const gone = project?.reopened ? await findGoneFiles(context, desk) : []
  if (!isWanted()) return
  patchStore(side, { planning: false })
  if (gone) await exportGate(context, kind, gone)
}

/** Tells whether the user is still at the material of this board. */
function wantedWhileAtBoard({ boards, board }: ShortDesk): () => boolean {
  const current = boards.current
  return () => !boards.isStale(current) && board.get().confirmed
}

/** Files that the short will do without; null when the user would rather not pay. */
async function findGoneFiles(context: DeskContext, desk: ShortDesk): Promise<readonly string[] | null> {
  const { board } = desk
  const isWanted = wantedWhileAtBoard(desk)
  const { script, workDir } = board.get()
  const style = loadStyleProfile(desk.member)
  const voice = await voiceOf(context, style)
  const materials = board.get().materials ?? []
  const planned = await context.bridge
    .issueExportPlan({
      ...desk.sender,
      work_dir: workDir ?? '',
      script,
      photos: exportPhotos(board.get()),
      materials,
      layout: layoutOf(materials),
      sfx: style.sfxFiles,
      ...voiceParams(voice),
    })
    .catch(() => ({ plan: null, missing: [] as readonly string[] }))
  if (!isWanted()) return null
  const { missing } = planned
  patchStore(board, withoutGoneFiles(board.get(), missing))
  const body = newWorkText(planned.plan)
  const answer =
    body &&
    (await context.choose({
      title: '제작하면 새로 만드는 게 있어요',
      body,
      choices: [
        { key: 'go', label: '제작하기' },
        { key: 'cancel', label: '취소', primary: false },
      ],
    }))
  return body && answer !== 'go' ? null : missing
}

/** A running CapCut holds its drafts, so the order waits until it is closed. */
async function exportGate(context: DeskContext, kind: ShortKind, gone: readonly string[]): Promise<void> {
  const { desk } = kind
  const isWanted = wantedWhileAtBoard(desk)
  const isForCapcut = loadStyleProfile(desk.member).deliverTo !== 'premiere'
  const isHeld = isForCapcut && (await context.bridge.isCapcutRunning().catch(() => false))
  if (!isWanted()) return
  if (isHeld) patchStore(desk.side, { held: { gone } })
  else await orderExport(context, kind, gone)
}

/** The user says that CapCut is closed. */
export async function continueAfterCapcut(context: DeskContext, kind: ShortKind): Promise<void> {
  const { side } = kind.desk
  const { held } = side.get()
  if (!held || (await context.bridge.isCapcutRunning().catch(() => false)) || side.get().held !== held) return
  patchStore(side, { held: null })
  await orderExport(context, kind, held.gone)
}

async function orderExport(context: DeskContext, kind: ShortKind, gone: readonly string[]): Promise<void> {
  if (!isBusy(kind.desk)) await orderWork(context, kind, 'export', { gone })
}
