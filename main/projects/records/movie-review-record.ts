/*
 * Runs a movie review through the runner and, once it has finished, records it in the work
 * folder's manifest and in the owner's recent list. A rerun starts from an open token, which is
 * checked against the list, the disk and the manifest before the runner is called; a first run has
 * no token and passes its request on. After the runner answers, the record step checks the
 * result's folder, finds or creates its manifest, gathers facts about the original, patches the
 * manifest and then updates the list. The class holds nothing but its parts, so what it knows of a
 * project is read anew for each call.
 */
import { randomUUID } from 'node:crypto'
import { basename, parse, resolve } from 'node:path'
import { messageOf } from '../../../common/error-message.ts'
import {
  isRecord,
  type JsonRecord,
  listOf,
  recordOf,
  textOrNull,
  textsOf,
  trimmedText,
} from '../../../common/json-fields.ts'
import { numberOrNull, wholeNumberOrNull } from '../../../common/json-shape.ts'
import type { LongformRun } from '../../../common/projects/longform-state.ts'
import {
  defaultMovieReviewState,
  type MovieReviewRerunPlan,
  type MovieReviewState,
} from '../../../common/projects/movie-review-state.ts'
import type { ProjectsChangedEvent } from '../../../common/projects/recent-card.ts'
import type { Logger } from '../../app-core/core.ts'
import { exists } from '../../files/file-presence.ts'
import { canonicalPathKey } from '../../files/local-paths.ts'
import { runnerErrorCode } from '../../runner/runner-errors.ts'
import type { ManifestStore } from '../manifest/manifest-store.ts'
import type { OpenTokens } from '../opening/open-tokens.ts'
import { projectRefusalMessage } from '../opening/refusals.ts'
import { recentEntryFromManifest } from '../recent/recent-entry.ts'
import type { RecentIndexes } from '../recent/recent-index.ts'
import { editorOf } from './longform-changes.ts'
import { machineLocalOf } from './machine-local.ts'
import {
  findReviewSource,
  isReviewFolderPath,
  isReviewWorkDir,
  runnerArtifactVersions,
  sourceFingerprint,
} from './movie-review-folder.ts'
import { runsOf, shapeRunResult, withNewRun } from './run-results.ts'

export interface MovieReviewParts {
  readonly manifests: ManifestStore
  readonly tokens: Pick<OpenTokens, 'lookupOpenToken'>
  readonly recent: Pick<RecentIndexes, 'findRecentEntry' | 'upsertRecentEntry'>
  readonly owner: () => string | null
  readonly deviceId: () => string
  readonly log: Pick<Logger, 'info'>
  readonly now: () => number
  readonly onChanged: (event: ProjectsChangedEvent) => void
}

/** The runner refuses a work folder that a newer version of it made. */
const newerFolderErrorCode = -32017

const messages = {
  newer: '새 버전에서 만든 작업 폴더예요 — 보기만 할 수 있어요. 다시 만들려면 앱을 업데이트해 주세요.',
  notWorkFolder: 'Teodin 작업 폴더가 아니에요 — 원본 드라이브의 「Teodin_작업」 안 폴더만 다시 만들 수 있어요.',
  noSource: '원본 영상을 찾을 수 없어요 — Nolwen 창고의 원본을 옮기거나 지우셨는지 확인해 주세요.',
  reopen: '프로젝트를 다시 열어 주세요 — 열어 둔 사이 목록이 바뀌었어요.',
  unknownMode: '만드는 방식을 알 수 없어요 — 프로젝트를 다시 열어 주세요.',
} as const

/**
 * What a checked open token leads to. The original is looked for anew each time, so a video that
 * was moved is noticed before the runner starts.
 */
interface ReviewProject {
  readonly workDir: string
  readonly sourcePath: string
  readonly projectId: string
}

/** Finished movie reviews become projects, and can be made again from their own folder. */
export class MovieReviews {
  readonly #parts: MovieReviewParts

  constructor(parts: MovieReviewParts) {
    this.#parts = parts
  }

  /**
   * Runs a production and records it. With an open token the project's own folder and original are used, whatever else the
   * request names. Fails with a message for the user before anything is produced; a failing record never reaches the caller.
   */
  async withMovieReviewRecord<Result extends JsonRecord>(
    request: JsonRecord,
    produce: (params: JsonRecord) => Promise<Result>,
  ): Promise<Result> {
    // The caller's workDir is dropped even without a token, which leaves the choice to the runner
    // on a first run. The token stays out of params too.
    const { openToken, workDir: _chosenByTheRunner, ...rest } = request
    // Read once, before a production that may take long, so the record goes to the account that
    // started it even if another one signs in meanwhile.
    const owner = this.#parts.owner()
    const project = openToken ? await this.#resolveReviewProject(openToken, owner) : null
    // The project's paths come after the spread and so win over a sourcePath in the request.
    const params = project ? { ...rest, sourcePath: project.sourcePath, workDir: project.workDir } : rest
    const startedAt = this.#parts.now()
    // Awaited outside the try below: a failed production must reach the caller, while a failed
    // record must not.
    const result = await explainingNewerFolder(produce(params))
    try {
      await this.#recordMovieReview({ owner, projectId: project?.projectId ?? null, params, result, startedAt })
    } catch (error) {
      const message = messageOf(error)
      this.#log('[recent] Teodin 표식 기록 실패', { message })
    }
    return result
  }

  /** What making the project again would redo, by the runner's answer. */
  async movieReviewRerunPlan(
    request: JsonRecord,
    plan: (params: JsonRecord) => Promise<unknown>,
  ): Promise<MovieReviewRerunPlan> {
    // There is no branch for a missing token as in withMovieReviewRecord, because a plan is about
    // a project that exists already.
    const { workDir, sourcePath } = await this.#resolveReviewProject(request.openToken, this.#parts.owner())
    const { remakeMode } = request
    // Matched exactly, so "COPY" is refused here, although the record step lowers the case and
    // takes everything but "copy" for "vary".
    if (remakeMode !== 'copy' && remakeMode !== 'vary') throw new Error(messages.unknownMode)
    const referenceUrl = trimmedText(request.referenceUrl)
    const reviewStyle = textOrNull(request.reviewStyle) ?? ''
    return shapeRerunPlan(
      await explainingNewerFolder(plan({ workDir, sourcePath, referenceUrl, reviewStyle, remakeMode })),
    )
  }

  /** The open project's folder and original. Fails with a message for the user. */
  async #resolveReviewProject(openToken: unknown, owner: string | null): Promise<ReviewProject> {
    // The checks run from memory to disk, and each gives its own message, so their order decides
    // what the user is told when several would fail.
    const { tokens, recent, manifests } = this.#parts
    if (owner === null) throw new Error(projectRefusalMessage('signed_out'))
    const token = tokens.lookupOpenToken(openToken, owner)
    if (token?.kind !== 'teodin') throw new Error(messages.reopen)
    if (token.mode === 'view') throw new Error(messages.newer)
    const entry = await recent.findRecentEntry(owner, token.projectId)
    // A project that is not listed gives undefined here and is refused together with one whose
    // location is not absolute.
    if (entry?.loc.root !== 'abs') throw new Error(projectRefusalMessage('gone'))
    const workDir = entry.loc.path
    if (!isReviewFolderPath(workDir)) throw new Error(messages.notWorkFolder)
    // The root is tried before the folder. For D:\Teodin_작업\film that is D:\, so an unplugged
    // drive is reported as offline and not as a deleted project.
    if (!(await exists(parse(workDir).root))) throw new Error(projectRefusalMessage('offline'))
    if (!(await isReviewWorkDir(workDir))) throw new Error(projectRefusalMessage('gone'))
    // The list may have come to name another folder since the token was given out. Both must
    // agree, as the manifest is read by the token's key but the runner works in the listed folder.
    if (canonicalPathKey(workDir) !== token.dirKey) throw new Error(messages.reopen)
    const read = await manifests.readManifest(token.dirKey)
    if (read.kind === 'unreadable') throw new Error(projectRefusalMessage('unreadable', { code: read.code }))
    // The id must match as well, since another project may lie at the same path by now.
    if (read.kind !== 'read' || read.manifest.projectId !== token.projectId) {
      throw new Error(projectRefusalMessage('gone'))
    }
    const sourcePath = await findReviewSource(workDir)
    if (sourcePath === null) throw new Error(messages.noSource)
    return { workDir, sourcePath, projectId: token.projectId }
  }

  async #recordMovieReview({ owner, projectId, params, result, startedAt }: FinishedReview): Promise<void> {
    const { manifests, now } = this.#parts
    const workDir = textOrNull(result.workDir)
    // The folder comes from the result and not from the request, because on a first run the runner
    // chose it. Without the noted source path in it, nothing is recorded.
    if (workDir === null || !(await isReviewWorkDir(workDir))) {
      this.#log('[recent] Teodin 결과 폴더가 작업 폴더 모양이 아님 — 기록 안 함', {})
      return
    }
    const dir = resolve(workDir)
    const dirKey = canonicalPathKey(dir)
    // The first title that is not blank, trimmed: [" ", " A "] gives "A", and an empty list gives
    // the folder's name.
    const title =
      textsOf(result.titles)
        .find((text) => text.trim() !== '')
        ?.trim() ?? basename(dir)
    // Settled before the original is hashed, so a production that is not to be recorded costs no
    // further reading.
    const manifest = await this.#manifestFor(dirKey, title, projectId)
    if (manifest === null) return
    const { projectId: id } = manifest

    const sourcePath = textOrNull(params.sourcePath)
    // The three don't depend on each other and run side by side. A missing or unreadable original
    // leaves its size and fingerprint null, and the record is still made.
    const [source, runnerArtifacts, machineLocal] = await Promise.all([
      sourcePath ? sourceFingerprint(sourcePath) : null,
      runnerArtifactVersions(dir),
      machineLocalOf(result, this.#parts.deviceId()),
    ])
    const endedAt = now()
    const run = this.#runOf(params, result, { startedAt, endedAt })
    // The runs are left out because they build on the manifest as it stands when the patch is
    // applied, not on the one read above.
    const changes: Omit<MovieReviewState, 'runs'> = {
      source: {
        name: sourcePath && basename(sourcePath),
        sizeBytes: source?.sizeBytes ?? null,
        fingerprint: source?.fingerprint ?? null,
      },
      referenceUrl: trimmedText(params.referenceUrl),
      remakeMode: trimmedText(params.remakeMode).toLowerCase() === 'copy' ? 'copy' : 'vary',
      reviewStyle: textOrNull(params.reviewStyle) ?? '',
      style: isRecord(params.style) ? params.style : null,
      voiceId: run.voiceId,
      channelName: textOrNull(recordOf(params.profile).channelName) ?? '',
      ttsSpeed: run.ttsSpeed,
      runnerArtifacts,
    }
    // The change works on the current manifest, so fields that it doesn't name survive, in the
    // state as well. The machine's paths are replaced as a whole, so a draft path from an earlier
    // run doesn't linger.
    const patch = await manifests.patchProjectManifest(
      dirKey,
      (current) => ({
        ...current,
        title,
        stage: 'made',
        status: 'done',
        state: { ...recordOf(current.state), ...changes, runs: withNewRun(run, runsOf(current)) },
        machineLocal,
      }),
      { projectId: id },
    )
    // A refused patch ends the record here, so the list doesn't announce what the manifest lacks.
    // A failed write, below, still brings a manifest, and the listing goes on with it.
    if (!patch.ok) {
      this.#log('[recent] Teodin 표식 쓰기 거절', { reason: patch.reason, path: patch.path })
      return
    }
    if (!patch.write.ok) this.#log('[recent] Teodin 표식 쓰기 실패 — 다시 써요', { code: patch.write.code })
    // Without a signed-in owner the manifest alone is written, as the list belongs to an account.
    if (owner !== null) await this.#list(owner, id, dir, { ...patch.manifest, title })
  }

  /** The folder's manifest; a new one after the first production. Null when this production is not to be recorded. */
  async #manifestFor(
    dirKey: string,
    title: string,
    rerunOf: string | null,
  ): Promise<(JsonRecord & { readonly projectId: string }) | null> {
    const { manifests } = this.#parts
    let read = await manifests.readManifest(dirKey)
    if (read.kind === 'missing' || read.kind === 'corrupt') {
      // A folder that lost its manifest must not come back as another project.
      if (rerunOf !== null) return null
      const creation = await manifests.createProjectManifest(dirKey, 'teodin', {
        title,
        state: defaultMovieReviewState(),
      })
      if (creation.ok) return creation.manifest
      // "exists" means that a manifest appeared between the read and the creation. It is read and
      // then checked like any other.
      if (creation.reason !== 'exists') {
        this.#log('[recent] Teodin 표식을 못 만듦', { reason: creation.reason, code: creation.code })
        return null
      }
      read = await manifests.readManifest(dirKey)
    }
    if (read.kind !== 'read') {
      this.#log('[recent] Teodin 표식을 못 읽음 — 기록 안 함', {})
      return null
    }
    const { member, projectId } = read.manifest
    // A folder that belongs to another member's project is left as it is.
    if (member !== 'teodin' || typeof projectId !== 'string' || projectId === '') {
      this.#log('[recent] Teodin 폴더의 표식 담당자가 다름 — 기록 안 함', {})
      return null
    }
    // A first run into a folder that already has a manifest continues that project. A rerun must
    // find the id it started from.
    return rerunOf === null || rerunOf === projectId ? { ...read.manifest, projectId } : null
  }

  #runOf(
    params: JsonRecord,
    result: JsonRecord,
    { startedAt, endedAt }: { readonly startedAt: number; readonly endedAt: number },
  ): Omit<LongformRun, 'result'> & { readonly result: JsonRecord } {
    // Built after a successful production, hence the fixed status and the null error. An empty
    // voice provider becomes null, while an empty voice id stays "". If the clock is set back from
    // 5000 to 4200 during the run, the duration is 0 and not -800.
    return {
      runId: randomUUID(),
      status: 'ok',
      startedAt: new Date(startedAt).toISOString(),
      endedAt: new Date(endedAt).toISOString(),
      bootId: this.#parts.manifests.currentBootId,
      draftName: textOrNull(result.draftName) ?? '',
      editor: editorOf(result.editor),
      voiceId: textOrNull(recordOf(params.profile).voiceId) ?? '',
      voiceProvider: textOrNull(params.ttsProvider) || null,
      ttsSpeed: numberOrNull(params.ttsSpeed),
      approvedNewChars: null,
      result: shapeRunResult(result),
      error: null,
      durationMs: Math.max(0, Math.round(endedAt - startedAt)),
    }
  }

  /**
   * Listeners are told after the entry is stored, so that reading the list in response shows the
   * new state.
   */
  async #list(owner: string, projectId: string, dir: string, manifest: JsonRecord): Promise<void> {
    const place = { loc: { root: 'abs', path: dir }, folder: dir } as const
    const isoNow = new Date(this.#parts.now()).toISOString()
    const entry = recentEntryFromManifest(manifest, 'teodin', place, isoNow)
    const result = await this.#parts.recent.upsertRecentEntry(owner, entry)
    if (result.ok) this.#parts.onChanged({ reason: 'updated', projectId })
    else this.#log('[recent] Teodin 색인 쓰기 실패', { code: result.code })
  }

  #log(message: string, data: JsonRecord): void {
    this.#parts.log.info('main', message, data)
  }
}

/**
 * Carries a production over to the record step. The params are those the runner was given, with
 * the project's own paths after a rerun.
 */
interface FinishedReview {
  readonly owner: string | null
  /** The project that was made again. */
  readonly projectId: string | null
  readonly params: JsonRecord
  readonly result: JsonRecord
  readonly startedAt: number
}

async function explainingNewerFolder<Answer>(call: Promise<Answer>): Promise<Answer> {
  try {
    // The await keeps the rejection inside this try; returning the bare promise would skip the
    // translation. Other errors are thrown on as the same object, so their codes survive.
    return await call
  } catch (error) {
    throw runnerErrorCode(error) === newerFolderErrorCode ? new Error(messages.newer, { cause: error }) : error
  }
}

/**
 * Accepts whatever the runner sent and falls back field by field. Flags count when they are
 * exactly true, and a newer artifact overrules the rewrite. Reasons without a code are dropped. An
 * estimate of 0 is kept, while for -1 or a missing one the key is absent.
 */
export function shapeRerunPlan(reply: unknown): MovieReviewRerunPlan {
  const { reasons, newerArtifact, rewrite, ttsLines, mode, guide, estClaudeUsd } = recordOf(reply)
  const isNewer = newerArtifact === true
  const estimate = numberOrNull(estClaudeUsd)
  return {
    rewrite: !isNewer && rewrite === true,
    reasons: listOf(reasons)
      .filter(isRecord)
      .map(({ code, message }) => ({ code: textOrNull(code) ?? '', message: textOrNull(message) ?? '' }))
      .filter(({ code }) => code !== ''),
    newerArtifact: isNewer,
    ttsLines: wholeNumberOrNull(ttsLines),
    mode: textOrNull(mode) ?? '',
    guide: guide === true,
    ...(estimate !== null && estimate >= 0 && { estClaudeUsd: estimate }),
  }
}
