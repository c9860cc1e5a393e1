import { recordOf } from '../../../../common/json-fields.ts'
import type {
  PremiereExportResult,
  RemakeExportResult,
  RemakeInstallResult,
} from '../../../../common/production/remake-export.ts'
import type { ReferenceExtract, ScriptVariants } from '../../../../common/production/remake-script.ts'
import type { RegeneratedSegments } from '../../../../common/production/remake-variants.ts'
import { hasSearchMatch } from '../../../../common/search/search-match.ts'
import type { SearchResult } from '../../../../common/search/search-result.ts'
import type { Desktop } from '../../../kit/service/desktop-context.ts'
import { isStoppedByUser } from '../../../kit/texts/error-text.ts'
import { taskErrorText } from '../../../kit/texts/task-errors.ts'
import { searchAudioThenVisual } from '../../../production/matching/clip-search.ts'
import { newestEdits, openRecordOf } from './history-record.ts'
import { editsOf, firstEdits, RemakeRecord } from './remake-record.ts'
import { readRemakeEdits } from './stored-remake.ts'
import {
  type Call,
  completeEntry,
  noDraftText,
  type OrderParts,
  reportToMonitor,
  type WizardOrder,
} from './wizard-order.ts'
import type { ExtractedRemake } from './wizard-record.ts'

/** The style that is retold out of a film, so the film is looked for. */
export const movieDramaStyle = 'movie_drama'

interface ReadShort {
  readonly remake: ExtractedRemake
  /** The film that it is from, as far as it is found. */
  readonly original: Promise<SearchResult | null>
}

export const extractOrder: WizardOrder<'wizardExtract', ReadShort, RemakeRecord> = {
  kind: 'wizardExtract',
  make: async (bridge, { request }, call) => {
    const { url, style_id: styleId } = request
    await refuseLong(bridge, url, call)
    const original = styleId === movieDramaStyle ? findOriginal(bridge, url, call) : Promise.resolve(null)
    const extract = await call('mode_c_extract', (run_token) => bridge.modeCExtractSubtitles({ ...request, run_token }))
    return { remake: { extract: readable(extract), url, styleId }, original }
  },
  // It was paid for, so it is kept before the film has been found.
  file: async (parts, _facts, { remake, original }) => {
    const record = new RemakeRecord(parts)
    await record.save(firstEdits(remake))
    void original.then((found) => {
      // Out of the history somebody may have gone on with it already.
      if (found && record.latest) void record.save({ ...record.latest, original: found })
    })
    return record
  },
}

/** What the video platform refuses is neither a busy AI nor a wrong key. */
function refusedByPlatform(failure: unknown): never {
  throw isStoppedByUser(failure) ? failure : new Error(taskErrorText(failure, 'video').text)
}

async function refuseLong(bridge: Desktop, source_url: string, call: Call): Promise<void> {
  const probe = await call('mode_c_probe', (run_token) => bridge.modeCProbeSource({ source_url, run_token })).catch(
    refusedByPlatform,
  )
  if (!probe.is_too_long) return
  const most = Math.round(probe.max_duration_sec / 60)
  throw new Error(`영상이 ${Math.round(probe.duration_sec)}초예요. 리메이크는 ${most}분 이하 영상만 지원해요.`)
}

/** A short in which nothing could be read has failed, whatever the answer says. */
function readable(extract: ReferenceExtract): ReferenceExtract {
  if (extract.raw || extract.segments.length > 0) return extract
  throw new Error('영상에서 글자를 읽지 못했어요 — 자막이나 말이 있는 영상으로 해 보세요.')
}

async function findOriginal(bridge: Desktop, url: string, call: Call): Promise<SearchResult | null> {
  const search = (find: Desktop['searchByUrl']) => () => call('search', (run_token) => find(url, { run_token }))
  const outcome = await searchAudioThenVisual(search(bridge.searchByUrl), search(bridge.searchVisualByUrl)).catch(
    () => null,
  )
  return hasSearchMatch(outcome?.result) ? (outcome?.result ?? null) : null
}

/** Which work and broadcast a short is from. */
export const sourceOrder: WizardOrder<'wizardSource', { readonly text: string }, null> = {
  kind: 'wizardSource',
  make: (bridge, { request }, call) =>
    call('mode_c_find_original', (run_token) => bridge.modeCFindOriginal({ ...request, run_token })),
  file: async () => null,
}

export const scriptsOrder: WizardOrder<'wizardScripts', ScriptVariants> = {
  kind: 'wizardScripts',
  make: (bridge, { request }, call) =>
    call('mode_c_scripts', (run_token) => bridge.modeCGenerateScripts({ ...request, run_token })),
  // To the remake as it is by then.
  file: async (parts, { entry }, scripts) => {
    const record = openRecordOf(entry) ?? (await storedRemake(parts, entry))
    if (!(record instanceof RemakeRecord)) throw new Error('대본을 넣을 작업이 목록에 없어요.')
    await record.addLateScripts(scripts)
    return record
  },
}

async function storedRemake(parts: OrderParts, id: string): Promise<RemakeRecord | null> {
  const session = await parts.bridge.historyLoad(id)
  const stored = readRemakeEdits(recordOf(newestEdits(id, session)).remake)
  if (!stored) return null
  const frame = { original: stored.original, savedLayout: stored.layout }
  return new RemakeRecord(parts, { id, isOwn: false }, editsOf(frame, stored, stored))
}

export const remakeDraftOrder: WizardOrder<'wizardRemakeDraft', RemakeExportResult> = {
  kind: 'wizardRemakeDraft',
  make: (bridge, { request }, call) =>
    call('mode_c_remake_export', (run_token) => bridge.modeCRemakeExport({ ...request, run_token })),
  file: async (parts, { entry, request }, { draft_path, zip_path }) => {
    if (!draft_path) throw new Error(noDraftText)
    const made = { draft_paths: [draft_path], zip_paths: zip_path ? [zip_path] : [], cut_count: request.lines.length }
    return completeEntry(parts, { entry, link: request.url }, made)
  },
}

/** Right into an editor. */
export const editorExportOrder: WizardOrder<'wizardExport', RemakeInstallResult | PremiereExportResult, null> = {
  kind: 'wizardExport',
  make: (bridge, { request, target }, call) =>
    target === 'premiere'
      ? call('mode_c_remake_export_premiere', (run_token) =>
          bridge.modeCRemakePremiereExport({ ...request, run_token }),
        )
      : call('mode_c_remake_install', (run_token) => bridge.modeCRemakeInstall({ ...request, run_token })),
  file: async (parts, { request }, made) => {
    if ('installed' in made) {
      if (made.installed) reportToMonitor(parts, request.url)
    } else if (!made.project_path) throw new Error('Premiere 프로젝트가 만들어지지 않았어요 — 다시 내보내 주세요.')
    return null
  },
}

/** Only to be copied. */
export const retellingOrder: WizardOrder<'wizardRetelling', RegeneratedSegments, null> = {
  kind: 'wizardRetelling',
  make: (bridge, { request }, call) =>
    call('mode_c_remake_regen', (run_token) => bridge.modeCRemakeRegen({ ...request, run_token })),
  file: async () => null,
}
