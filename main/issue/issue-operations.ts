/*
 * Turns what the page asks of a short's desk into runner calls. Each request is first completed
 * with what the runner needs beside it, such as an agent id, a device token, a key or a voice; the
 * runner's answer then passes through a reader before the page gets it. Searches for a whole
 * short's scenes and exports also go through guards keyed by the work folder. An export runs
 * longest: it drops bad links and absent files, gathers keys, makes the draft and may then open
 * it.
 */
import { mkdir } from 'node:fs/promises'
import { isAbsolute } from 'node:path'
import type { UnderRunToken } from '../../common/app/run-token.ts'
import {
  type FoundScenes,
  type IssueExportAnswer,
  type PreparedReference,
  readExportWork,
  readFoundClips,
  readFoundPhotos,
  readFoundScenes,
  readIssueExport,
  readIssuePhoto,
  readIssueScript,
  readPreparedReference,
} from '../../common/issue/issue-records.ts'
import { type JsonRecord, recordOf } from '../../common/json-fields.ts'
import { orNull, shape, text } from '../../common/json-shape.ts'
import { isWebLink, webLink } from '../../common/search/web-link.ts'
import { writtenPathKey } from '../files/local-paths.ts'
import type { Call } from '../operations.ts'
import { completeParams } from '../production/complete-params.ts'
import type { ProductionParts } from '../production/production-parts.ts'
import { pruneIssueExportPlan, withoutMissingFiles } from '../projects/saving/issue-export-plan.ts'
import { askRunner } from '../runner/ask-runner.ts'
import { soleOrders } from '../runner/sole-orders.ts'
import { exportTtsKey } from '../speech/speech-key.ts'
import type {
  CandidateRequest,
  ClipsRequest,
  ExportPlanRequest,
  ExportRequest,
  InWorkFolder,
  PhotosRequest,
  ReadingRequest,
  ScenesRequest,
  SourceRequest,
} from './issue-requests.ts'

/**
 * Goes along with the user's own key where a development switch is on; issueMaterials sends that
 * key without naming a model.
 */
const geminiModel = 'gemini-3.8-flash'

/** What the desks for shorts about people and products ask of the runner. */
export function issueOperations(parts: ProductionParts) {
  const askAnywhere = askRunner(parts.runner)
  // Wraps the runner call so that the work folder is back before the runner is asked. The
  // operations below use this one and not askAnywhere, which would skip that step.
  const ask: typeof askAnywhere = async (method, read, params = {}) => {
    await keepFolder(params)
    return askAnywhere(method, read, params)
  }
  const complete = completeParams(parts)
  const isOn = (name: string) => parts.devEnv(name) === '1'
  const ownKey = () => parts.readSavedKey('longform-gemini') ?? ''

  /** In development builds, the user's own key in place of the account service's. */
  const developmentKey = (...switches: readonly string[]): JsonRecord =>
    switches.some(isOn) ? { gemini_api_key: ownKey(), gemini_model: geminiModel } : {}

  // Exports and scene searches have separate guards, each with its own message. Both take the
  // folder as key, not the job id.
  const alone = soleOrders('이 쇼츠는 이미 만드는 중이에요 — 끝난 뒤 다시 눌러 주세요.')
  const searchAlone = soleOrders('이 쇼츠의 장면은 이미 찾는 중이에요 — 끝난 뒤 다시 눌러 주세요.')
  const folderOf = ({ work_dir }: InWorkFolder) => writtenPathKey(work_dir, parts.platform.system.id)
  // Gives a question instead of an answer, because a run can be cancelled after its request came
  // in: wasCancelled is read when the guard asks, not when the order is placed.
  const isStopped =
    ({ run_token = '' }: UnderRunToken) =>
    () =>
      parts.runs.wasCancelled(run_token)

  /** For reading and writing, where a key of the page's never goes along. */
  const written = async (request: JsonRecord) => ({
    ...(await complete.withoutGeminiKey(request, [
      isShopping(request) ? 'KESTRELBY_SHOPPING_LOCAL' : 'KESTRELBY_ISSUE_LOCAL',
    ])),
    agent_id: agentOf(request),
  })

  return {
    issuePrepare: async (_call: Call, request: ReadingRequest): Promise<PreparedReference> => {
      // The checked link is spread last, so it replaces the url that the page sent.
      const params = await written({ ...request, url: webLink(request.url) })
      const prepared = await ask('issue.prepare', readPreparedReference, params)
      // Only an answer that has a card with no fields in it is refused; one without any card goes
      // back to the page as it is.
      if ('card' in prepared && Object.keys(prepared.card).length === 0) {
        throw new Error('이 영상에서 소재를 읽지 못했어요 — 다시 하거나 다른 쇼츠 링크를 넣어 주세요.')
      }
      return prepared
    },
    issueWrite: async (_call: Call, request: InWorkFolder) => {
      // With family and member taken off, written() sees no shopping request: the agent is
      // 'issuepd' and the switch is KESTRELBY_ISSUE_LOCAL, whichever desk asked.
      const { family: _family, member: _member, ...asked } = request
      return ask('issue.write', readIssueScript, await written(asked))
    },
    issuePhotos: async (_call: Call, request: PhotosRequest) =>
      ask('issue.photos', readFoundPhotos, await complete.withDeviceToken(request)),
    issueClips: async (_call: Call, request: ClipsRequest) =>
      ask('issue.clips', readFoundClips, await complete.withDeviceToken(request)),
    issuePhotoAdd: (_call: Call, request: CandidateRequest) => ask('issue.photo_add', readIssuePhoto, request),
    issuePhotoSource: async (_call: Call, request: SourceRequest) =>
      ask('issue.photo_source', shape<{ source: string }>({ source: text }), await written(request)),
    // The saved key goes along here without a development switch, and takes the place of a
    // gemini_api_key in the request because it comes after the spread.
    issueMaterials: async (_call: Call, request: InWorkFolder) =>
      ask('issue.materials', recordOf, {
        ...(await complete.withDeviceToken(request)),
        gemini_api_key: ownKey(),
      }),

    shoppingScenes: async (_call: Call, request: ScenesRequest): Promise<FoundScenes> => {
      // The family is set by hand for agentOf, so the agent is 'shoppd' or 'shoppd2' even if the
      // request names no family.
      const search = async () =>
        ask('shopping.scenes', readFoundScenes, {
          ...(await complete.withDeviceToken(withWebLinks(request))),
          ...developmentKey('KESTRELBY_SHOPPING_LOCAL'),
          agent_id: agentOf({ ...request, family: 'shopping' }),
        })
      // Single scenes are changed beside each other.
      return request.redo ? search() : searchAlone(folderOf(request), search, isStopped(request))
    },

    issueExportPlan: async (_call: Call, request: ExportPlanRequest) => {
      // The agent is chosen from the request that the callback is handed, not from the one that
      // came in. A null plan is a valid answer, both from the runner and after pruning.
      const { plan, missing } = await pruneIssueExportPlan(recordOf(request), async (asked) =>
        ask(
          'issue.export_plan',
          orNull(readExportWork),
          parts.voicePresets.withPresetModel({ ...asked, agent_id: agentOf(asked), billing: 'byok' }),
        ),
      )
      return { plan: orNull(readExportWork)(plan), missing }
    },
    issueExport: async (_call: Call, ordered: ExportRequest): Promise<IssueExportAnswer> => {
      // From here on, request is the reduced order, while missing is kept to be reported as
      // left_out at the end.
      const { present: request, missing } = await withoutMissingFiles(withWebLinks(ordered))
      await parts.voicePresets.refreshVoicePresetsNow().catch(() => {
        // The models that are known already do.
      })
      // With only KESTRELBY_ISSUE_COMMENTS_LOCAL on, just the two comments fields are added;
      // KESTRELBY_ISSUE_SCENE_LOCAL alone adds just the gemini pair, and KESTRELBY_ISSUE_LOCAL
      // adds both.
      const keys = isShopping(request)
        ? developmentKey('KESTRELBY_SHOPPING_LOCAL')
        : {
            ...developmentKey('KESTRELBY_ISSUE_SCENE_LOCAL', 'KESTRELBY_ISSUE_LOCAL'),
            ...(['KESTRELBY_ISSUE_COMMENTS_LOCAL', 'KESTRELBY_ISSUE_LOCAL'].some(isOn) && {
              comments_api_key: ownKey(),
              comments_model: geminiModel,
            }),
          }
      // This is prepared before the guard is reached. The speech key is added last, so nothing
      // that withVoice returns can replace it.
      const params = {
        ...(await complete.withVoice({ ...request, ...keys, agent_id: agentOf(request) })),
        tts_api_key: exportTtsKey(parts.readSavedKey, request.tts_provider),
      }
      const make = async () => {
        const answer = await ask('issue.export', readIssueExport, params)
        const { installed, draft_path, project_path, zip_path } = answer
        // One sign of a result is enough: an answer with only a zip_path passes, one with none of
        // the four fails.
        if (!(installed || draft_path || project_path || zip_path)) {
          throw new Error('만든 초안이 어디에 있는지 알 수 없어요 — 다시 만들어 주세요.')
        }
        return { ...answer, left_out: missing }
      }
      const made = await alone(folderOf(ordered), make, isStopped(ordered))
      if (made.target !== 'premiere' || !made.project_path) return made
      const opened = await parts.openProject(made.project_path)
      // The project exists by now, so an unsuccessful opening is reported beside the result
      // instead of failing the export.
      const native = opened.ok ? { native_status: 'opened' } : { native_status: 'error', native_error: opened.error }
      return { ...made, ...native }
    },
  }
}

/**
 * A short lies on its desk for longer than its folder, which the user may have cleared away since. What is made from now
 * on needs one again; a drive that is absent is left alone.
 */
async function keepFolder({ work_dir }: JsonRecord): Promise<void> {
  // A relative path would be resolved against the application's own current folder, so it is
  // passed over, as are requests that name no folder.
  if (typeof work_dir !== 'string' || !isAbsolute(work_dir)) return
  // Without the recursive option only the last folder is made. If /media/disk is absent,
  // /media/disk/short fails here instead of growing a whole tree in its place.
  await mkdir(work_dir).catch(() => {
    // It is there, or the runner says what is wrong with it.
  })
}

/** Projects come from other computers too, and what they name as a link goes to the downloader. */
function withWebLinks(request: JsonRecord): JsonRecord {
  const { reference_url, clips } = request
  // An absent or empty url passes, as there is nothing to follow. A bad reference_url is blanked,
  // whereas a clip with a bad url is dropped whole.
  const isLink = (url: unknown) => typeof url !== 'string' || url === '' || isWebLink(url)
  return {
    ...request,
    ...(!isLink(reference_url) && { reference_url: '' }),
    ...(Array.isArray(clips) && { clips: clips.filter((clip) => isLink(recordOf(clip).url)) }),
  }
}

const isShopping = ({ family }: JsonRecord) => family === 'shopping'

/** Who works on the request. */
function agentOf(request: JsonRecord): 'issuepd' | 'shoppd' | 'shoppd2' {
  if (!isShopping(request)) return 'issuepd'
  // A missing or unknown member falls to 'shoppd'.
  return request.member === 'shoppd2' ? 'shoppd2' : 'shoppd'
}
