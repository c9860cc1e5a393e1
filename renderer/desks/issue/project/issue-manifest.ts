import {
  type FactCard,
  readIssueClip,
  readIssueExport,
  readIssuePhoto,
  readIssueReference,
  readIssueScript,
  readPhotoCandidate,
} from '../../../../common/issue/issue-records.ts'
import {
  isRecord,
  type JsonRecord,
  recordOf,
  textOrNull,
  textsOf,
  trimmedText,
} from '../../../../common/json-fields.ts'
import { flag, list, number, oneOf, orNull } from '../../../../common/json-shape.ts'
import { readReferenceExtract } from '../../../../common/production/remake-script.ts'
import type { DegradedNote } from '../../../../common/projects/degraded-note.ts'
import type { IssueStage } from '../../../../common/projects/issue-state.ts'
import { serializeDraft } from '../../../production/draft/production-draft.ts'
import { namesWithOthers } from '../../../retelling/rules/materials.ts'
import { type BoardProject, emptyBoard, type ShortBoard } from '../../../retelling/short-board.ts'
import type { WorkStage } from '../../../retelling/short-desk.ts'

/** The board as a project keeps it, and back. */

function issueStageOfProject(board: ShortBoard, running: WorkStage | null, hasDraft: boolean): IssueStage {
  const { exportOutcome, result, confirmed, script } = board
  if (running === 'exporting' || exportOutcome === 'running') return 'exporting'
  if (running === 'clips' || running === 'photos') return 'researching'
  if (exportOutcome === 'failed') return 'export_failed'
  if (result) return 'made'
  if (confirmed && script) return 'ready'
  return hasDraft ? 'scripting' : 'analyzed'
}

/** Null while there is nothing to come back to. */
export function buildIssueManifest(board: ShortBoard, running: WorkStage | null): JsonRecord | null {
  const { card, extract, reference, script, result, error, exportOutcome } = board
  if (!card || !board.workDir) return null
  const compose = extract && serializeDraft(extract)
  const { url, addText, mode, tone, targetSec } = board
  const { confirmed, photos, photoQuery, photoOff, photoCands, candPath } = board
  const { clipPool, clipOn, clipSplit, clipQueries, materials, warnPrepare, warnPhotos, warnClips } = board
  return {
    kind: 'issue',
    stage: issueStageOfProject(board, running, compose !== null),
    title: script?.title || trimmedText(card.title_hint) || trimmedText(card.event_line) || reference?.title || '',
    state: {
      input: { url, addText, mode, tone, targetSec },
      board: { reference, card, extract, compose, cardShape: null },
      material: {
        confirmed,
        script,
        photos,
        photoQuery,
        photoOff,
        photoCands,
        candPath,
        clipPool,
        clipOn,
        clipSplit,
        clipQueries,
        materials,
        warnPrepare,
        warnPhotos,
        warnClips,
      },
      lastExport: { result, style: board.lastExportStyle, error: exportOutcome === 'failed' ? error : null },
    },
  }
}

export interface StoredIssue extends Pick<ShortBoard, 'extract'> {
  readonly board: ShortBoard
  readonly compose: unknown
}

interface StoredProject {
  readonly manifest: JsonRecord
  readonly dir: string
  readonly degraded: readonly DegradedNote[]
  readonly project: BoardProject
}

/** Null for a project that can't be read as one. */
export function readStoredIssue({ manifest, dir, degraded, project }: StoredProject): StoredIssue | null {
  const { input, board, material, lastExport } = recordOf(manifest.state)
  if (!isRecord(input) || !isRecord(board) || !isRecord(material) || !isRecord(lastExport)) return null
  const result = orNull(readIssueExport)(lastExport.result)
  const interrupted = restoredStall(manifest.stage, result !== null, textOrNull(lastExport.error))
  const candPath = Object.entries(recordOf(material.candPath)).flatMap(([key, path]) =>
    typeof path === 'string' ? [[key, path] as const] : [],
  )
  const extract = orNull(readReferenceExtract)(board.extract)
  return {
    extract,
    compose: board.compose ?? null,
    board: {
      ...emptyBoard,
      ...interrupted,
      url: trimmedText(input.url),
      addText: textOrNull(input.addText) ?? '',
      mode: oneOf('arlith', 'reference')(input.mode),
      tone: oneOf('story', 'news')(input.tone),
      targetSec: number(input.targetSec) || emptyBoard.targetSec,
      workDir: dir,
      reference: orNull(readIssueReference)(board.reference),
      card: orNull<FactCard>(recordOf)(board.card),
      extract,
      confirmed: flag(material.confirmed),
      script: orNull(readIssueScript)(material.script),
      photos: orNull(list(readIssuePhoto))(material.photos),
      photoQuery: textOrNull(material.photoQuery) ?? '',
      photoOff: textsOf(material.photoOff),
      photoCands: list(readPhotoCandidate)(material.photoCands),
      candPath: Object.fromEntries(candPath),
      clipPool: orNull(list(readIssueClip))(material.clipPool),
      clipOn: textsOf(material.clipOn),
      clipSplit: number(material.clipSplit),
      clipQueries: textsOf(material.clipQueries),
      materials: orNull(list(readMaterial))(material.materials),
      warnReopened: issueRestoreWarnings(degraded),
      warnPrepare: textsOf(material.warnPrepare),
      warnPhotos: textsOf(material.warnPhotos),
      warnClips: textsOf(material.warnClips),
      result: interrupted.exportOutcome === 'done' ? result : null,
      isDelivered: result !== null || manifest.stage === 'made',
      lastExportStyle: readExportStyle(lastExport.style),
      project,
    },
  }
}

const readMaterial = (value: unknown) => ({ ...recordOf(value), path: textOrNull(recordOf(value).path) ?? '' })

/** The service process has checked each field; here it only comes back. */
function readExportStyle(value: unknown): ShortBoard['lastExportStyle'] {
  if (!isRecord(value)) return null
  const sfx = list((effect: unknown) => {
    const { gainDb, ref } = recordOf(effect)
    const { builtin, file } = recordOf(ref)
    const named = typeof builtin === 'string' ? { builtin } : { file: textOrNull(file) ?? '' }
    return { gainDb: number(gainDb), ref: named }
  })
  return {
    ttsProvider: textOrNull(value.ttsProvider),
    ttsVoice: textOrNull(value.ttsVoice),
    ttsSpeed: orNull(number)(value.ttsSpeed),
    sfx: orNull(sfx)(value.sfx),
    hasLogo: flag(value.hasLogo),
  }
}

/** What the project was in the middle of when it was saved last. */
function restoredStall(
  stage: unknown,
  hasResult: boolean,
  error: string | null,
): Pick<ShortBoard, 'stall' | 'exportOutcome'> {
  if (stage === 'researching') return { stall: { kind: 'research', detail: null }, exportOutcome: 'none' }
  if (stage === 'exporting' || stage === 'export_failed') {
    return { stall: { kind: 'export', detail: error }, exportOutcome: 'failed' }
  }
  return { stall: null, exportOutcome: stage === 'made' && hasResult ? 'done' : 'none' }
}

const missingFile = '없는 파일 뺌: '

/** What the user hears of files that are gone. */
function issueRestoreWarnings(degraded: readonly DegradedNote[]): readonly string[] {
  const files = degraded
    .filter(({ field }) => field === 'material.photos' || field === 'material.materials')
    .map(({ note }) => note.replace(missingFile, ''))
  return [
    ...(files.length > 0 ? [`넣어 둔 파일 ${files.length}개가 없어서 뺐어요 — ${namesWithOthers(files)}`] : []),
    ...(degraded.some(({ field }) => field === 'lastExport.result')
      ? ['지난번에 만든 결과 파일이 없어요 — 다시 제작할 수 있어요.']
      : []),
  ]
}
