import { pathBaseName } from '../../../common/path-parts.ts'
import { withinLimit } from '../../../common/races.ts'
import { patchStore } from '../../../common/store.ts'
import { showToast } from '../../kit/notices/toast.tsx'
import { openPath } from '../../kit/service/open-path.ts'
import type { DeskContext } from '../../office/actions/desk-context.ts'
import type { OrderTask } from '../../office/actions/orders.ts'
import { openCapcutOrFolder } from '../../production/export/open-capcut.ts'
import { recordWaitSample } from '../../production/progress/wait-history.ts'
import { styleRenderParams } from '../../style-editor/render-params.ts'
import { loadStyleProfile, type StyleProfile } from '../../style-editor/style-profile.ts'
import { loadCompanyVoiceCatalog, styleVoiceRow } from '../../voice/catalogue/company-voices.ts'
import { favoriteSpeed } from '../../voice/favorites/favorite-speed.ts'
import { shortTaken } from '../link/typed-for-short.ts'
import { exportStyleOf, withoutSounds } from '../rules/export-result.ts'
import { exportClips, exportPhotos, namesWithOthers } from '../rules/materials.ts'
import type { ShortBoard } from '../short-board.ts'
import type { ShortDesk } from '../short-desk.ts'
import type { ShortKind } from '../short-kind.ts'
import { jobIdOf } from './job-id.ts'
import { beginRun, workThrough } from './stage-work.ts'

/** Makes a draft in the editor out of the confirmed script and its pictures. */
export async function makeShort(context: DeskContext, kind: ShortKind, task: OrderTask<'shortWork'>): Promise<void> {
  const { desk, exportExtras, learnsWait } = kind
  const { board, side, live, member } = desk
  const { script, workDir } = board.get()
  if (!script || !workDir) return
  const run = beginRun(desk, task)
  const { startedAt, facts } = task
  const style = withoutSounds(loadStyleProfile(member), facts.gone)
  const extra = exportExtras?.(style)
  patchStore(board, { exportOutcome: 'running', scenesChanged: false })
  patchStore(side, { showsScenes: false })
  const isMade = await workThrough(context, desk, run, {
    stage: 'exporting',
    startedAt,
    work: async (call) => {
      const voice = await voiceOf(context, style)
      if (!run.isStale()) patchStore(board, { lastExportStyle: exportStyleOf(style, voice) })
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
      return {
        ...withoutGoneFiles(board.get(), result.left_out),
        result,
        exportOutcome: 'done',
        isDelivered: true,
        warnReopened: [],
      }
    },
    onFailure: () => ({ exportOutcome: 'failed' }),
  })
  if (!isMade) return
  shortTaken(member, board.get())
  if (learnsWait) recordWaitSample('shopExport', (context.now() - startedAt) / 1_000)
  patchStore(live, { lastDoneAt: context.now() })
}

/** They can be in no short any more, and the user has to know. */
export function withoutGoneFiles(board: ShortBoard, gone: readonly string[]): Partial<ShortBoard> {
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

export const layoutOf = (materials: readonly unknown[]) => (materials.length > 0 ? 'materials' : 'reference')

type Voice = NonNullable<Parameters<typeof exportStyleOf>[1]>

const voicesLimitMs = 10_000

/** The voice of the member's style. Where the catalogue can't be had, the one that the user chose goes by its name. */
export async function voiceOf({ bridge, timers }: DeskContext, style: StyleProfile): Promise<Voice | null> {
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

export const voiceParams = (voice: Voice | null) =>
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
