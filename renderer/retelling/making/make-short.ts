import { pathBaseName } from '../../../common/path-parts.ts'
import { withinLimit } from '../../../common/races.ts'
import { patchStore } from '../../../common/store.ts'
import { openPath } from '../../kit/open-path.ts'
import { showToast } from '../../kit/toast.tsx'
import type { DeskContext } from '../../office/actions/desk-context.ts'
import { openCapcutOrFolder } from '../../production/export/open-capcut.ts'
import { recordWaitSample } from '../../production/progress/wait-history.ts'
import { styleRenderParams } from '../../style-editor/render-params.ts'
import { loadStyleProfile, type StyleProfile } from '../../style-editor/style-profile.ts'
import { loadCompanyVoiceCatalog, styleVoiceRow } from '../../voice/catalogue/company-voices.ts'
import { favoriteSpeed } from '../../voice/favorites/favorite-speed.ts'
import { exportStyleOf, newWorkText, withoutSounds } from '../rules/export-result.ts'
import { exportClips, exportPhotos, namesWithOthers } from '../rules/materials.ts'
import type { ShortBoard } from '../short-board.ts'
import { isBusy, isTakingIn, type ShortDesk } from '../short-desk.ts'
import type { ShortKind } from '../short-kind.ts'
import type { ExportOrder } from './export-order.ts'
import { jobIdOf } from './job-id.ts'
import { workThrough } from './stage-work.ts'

/** From the confirmed script and its pictures to a draft in the editor. */

/** Makes the short. What a reopened project would pay for again is asked first. */
export async function requestExport(context: DeskContext, kind: ShortKind): Promise<void> {
  const { desk } = kind
  const { board, side } = desk
  const { script, workDir, project } = board.get()
  if (!script || !workDir || isBusy(desk) || side.get().planning || isTakingIn(side.get())) return
  const isWanted = wantedHere(desk)
  patchStore(side, { planning: true, held: null })
  patchStore(board, { stall: null })
  const order = { script, workDir, gone: [] }
  const checked = project?.reopened ? await checkOrder(context, desk, order) : order
  if (!isWanted()) return
  patchStore(side, { planning: false })
  if (checked) await exportGate(context, kind, checked)
}

/** Tells whether the user is still at the material of this board. */
function wantedHere({ boards, board }: ShortDesk): () => boolean {
  const current = boards.current
  return () => !boards.isStale(current) && board.get().confirmed
}

/** Without the files that are gone, and null when the user would rather not pay. */
async function checkOrder(context: DeskContext, desk: ShortDesk, order: ExportOrder): Promise<ExportOrder | null> {
  const { board } = desk
  const isWanted = wantedHere(desk)
  const { script, workDir } = order
  const style = loadStyleProfile(desk.member)
  const voice = await voiceOf(context, style)
  const materials = board.get().materials ?? []
  const planned = await context.bridge
    .issueExportPlan({
      ...desk.sender,
      work_dir: workDir,
      script,
      photos: exportPhotos(board.get()),
      materials,
      layout: layoutOf(materials),
      sfx: style.sfxFiles,
      ...voiceParams(voice),
    })
    .catch(() => ({ plan: null, missing: [] as readonly string[] }))
  if (!isWanted()) return null
  const { missing: gone } = planned
  patchStore(board, withoutGoneFiles(board.get(), gone))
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
  if (body && answer !== 'go') return null
  return { ...order, gone }
}

/** They can be in no short any more, and the user has to know. */
function withoutGoneFiles(board: ShortBoard, gone: readonly string[]): Partial<ShortBoard> {
  if (gone.length === 0) return {}
  const isThere = ({ path }: { readonly path: string }) => !gone.includes(path)
  const notice = `없는 파일 ${gone.length}개를 빼고 만들어요 — ${namesWithOthers(gone.map(pathBaseName))}`
  return {
    photos: board.photos?.filter(isThere) ?? null,
    materials: board.materials?.filter(isThere) ?? null,
    scenes:
      board.scenes?.map((scene) => (scene.pick && !isThere(scene.pick) ? { ...scene, pick: null } : scene)) ?? null,
    warnPhotos: [...board.warnPhotos, notice],
  }
}

/** A running CapCut holds its drafts, so the order waits until it is closed. */
async function exportGate(context: DeskContext, kind: ShortKind, order: ExportOrder): Promise<void> {
  const { desk } = kind
  const isWanted = wantedHere(desk)
  const isForCapcut = loadStyleProfile(desk.member).deliverTo !== 'premiere'
  const isHeld = isForCapcut && (await context.bridge.isCapcutRunning().catch(() => false))
  if (!isWanted()) return
  if (isHeld) patchStore(desk.side, { held: order })
  else await runExport(context, kind, order)
}

/** The user says that CapCut is closed. */
export async function continueAfterCapcut(context: DeskContext, kind: ShortKind): Promise<void> {
  const { side } = kind.desk
  const { held } = side.get()
  if (!held || (await context.bridge.isCapcutRunning().catch(() => false)) || side.get().held !== held) return
  patchStore(side, { held: null })
  await runExport(context, kind, held)
}

async function runExport(context: DeskContext, kind: ShortKind, order: ExportOrder): Promise<void> {
  const { desk, exportExtras, learnsWait } = kind
  const { board, side, stages, live } = desk
  if (isBusy(desk)) return
  const { script, workDir } = order
  const run = stages.begin()
  const startedAt = context.now()
  const saved = loadStyleProfile(desk.member)
  const style = withoutSounds(saved, order.gone)
  const extra = exportExtras?.(style)
  patchStore(board, { exportOutcome: 'running', scenesChanged: false })
  patchStore(side, { showsScenes: false })
  const isMade = await workThrough(context, desk, run, {
    stage: 'exporting',
    work: async (call) => {
      const voice = await voiceOf(context, style)
      if (!stages.isStale(run)) patchStore(board, { lastExportStyle: exportStyleOf(style, voice) })
      // As it lies on the desk now: the order may have waited for CapCut, or for an answer.
      const { reference, url, materials } = board.get()
      const result = await call((sender) =>
        context.bridge.issueExport({
          ...sender,
          work_dir: workDir,
          script,
          materials: materials ?? [],
          target: style.deliverTo,
          job_id: jobIdOf(workDir),
          layout: layoutOf(materials ?? []),
          photos: exportPhotos(board.get()),
          clips: exportClips(board.get()),
          reference_url: reference?.url || url,
          sfx: style.sfxFiles.map((path, index) => ({ path, gain_db: style.sfxGainDb[index] ?? 0 })),
          ...voiceParams(voice),
          // These shorts always have their bands.
          style: { ...styleRenderParams({ ...style, letterbox: true }), ...extra?.style },
          ...extra?.request,
        }),
      )
      return { ...withoutGoneFiles(board.get(), result.left_out), result, exportOutcome: 'done', warnReopened: [] }
    },
    onFailure: () => ({ exportOutcome: 'failed' }),
  })
  if (!isMade) return
  if (learnsWait) recordWaitSample('shopExport', (context.now() - startedAt) / 1_000)
  patchStore(live, { lastDoneAt: context.now() })
}

const layoutOf = (materials: readonly unknown[]) => (materials.length > 0 ? 'materials' : 'reference')

type Voice = NonNullable<Parameters<typeof exportStyleOf>[1]>

const voicesLimitMs = 10_000

/** The voice of the member's style. Where the catalogue can't be had, the one that the user chose goes by its name. */
async function voiceOf({ bridge, timers }: DeskContext, style: StyleProfile): Promise<Voice | null> {
  const catalogue = await withinLimit(
    loadCompanyVoiceCatalog(bridge).catch(() => null),
    voicesLimitMs,
    null,
    timers,
  )
  const row = catalogue ? styleVoiceRow(catalogue, style) : null
  const provider = catalogue ? row?.provider : style.ttsProvider
  const id = catalogue ? row?.id : style.ttsVoice
  return provider && id ? { provider, id, speed: favoriteSpeed(provider, id) } : null
}

const voiceParams = (voice: Voice | null) =>
  voice && { tts_provider: voice.provider, tts_voice: voice.id, tts_speed: voice.speed }

/** Shows the user what was made. */
export function openResult({ bridge }: DeskContext, { board }: ShortDesk): void {
  const { result } = board.get()
  if (!result) return
  const { target, installed, installed_path, draft_path, project_path, zip_path } = result
  if (target === 'capcut' && installed) {
    const { launchCapcut, shellOpenPath } = bridge
    void openCapcutOrFolder(installed_path || draft_path, { launchCapcut, shellOpenPath, showToast })
  } else {
    void openPath(bridge, project_path || zip_path || draft_path)
  }
}
