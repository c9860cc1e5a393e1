import type { UnderRunToken } from '../../common/app/run-token.ts'
import {
  type FoundClips,
  type FoundPhotos,
  type FoundScenes,
  type IssueExportAnswer,
  type IssueFamily,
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
import { pathLastPart } from '../../common/path-parts.ts'
import { webLink } from '../../common/search/web-link.ts'
import { writtenPathKey } from '../files/local-paths.ts'
import type { Call } from '../operations.ts'
import { completeParams } from '../production/complete-params.ts'
import type { ProductionParts } from '../production/production-parts.ts'
import { pruneIssueExportPlan, withoutMissingFiles } from '../projects/saving/issue-export-plan.ts'
import { askRunner } from '../runner/ask-runner.ts'
import { soleOrders } from '../runner/sole-orders.ts'
import { exportTtsKey } from '../speech/speech-key.ts'
import { UntakenAnswers } from './untaken-answers.ts'

/** The screens' requests; what they carry beyond these fields is between them and the runner. */
type IssueRequest = IssueFamily & UnderRunToken & { readonly [field: string]: unknown }

const geminiModel = 'gemini-3.8-flash'

/** What the desks for shorts about people and products ask of the runner. */
export function issueOperations(parts: ProductionParts) {
  const ask = askRunner(parts.runner)
  const complete = completeParams(parts)
  const isOn = (name: string) => parts.devEnv(name) === '1'
  const ownKey = () => parts.readSavedKey('longform-gemini') ?? ''

  /** In development builds, the user's own key in place of the account service's. */
  const developmentKey = (...switches: readonly string[]): JsonRecord =>
    switches.some(isOn) ? { gemini_api_key: ownKey(), gemini_model: geminiModel } : {}

  const alone = soleOrders('이 쇼츠는 이미 만드는 중이에요 — 끝난 뒤 다시 눌러 주세요.')
  const searchAlone = soleOrders('이 쇼츠의 재료는 이미 찾는 중이에요 — 끝난 뒤 다시 눌러 주세요.')
  const untaken = {
    exports: new UntakenAnswers<IssueExportAnswer>(),
    clips: new UntakenAnswers<FoundClips>(),
    photos: new UntakenAnswers<FoundPhotos>(),
    scenes: new UntakenAnswers<FoundScenes>(),
  }
  const folderOf = ({ work_dir }: JsonRecord) => writtenPathKey(String(work_dir), parts.platform.system.id)

  /** For reading and writing, where a key of the page's never goes along. */
  const written = async (request: IssueRequest) => ({
    ...(await complete.withoutGeminiKey(request, [
      isShopping(request) ? 'KESTRELBY_SHOPPING_LOCAL' : 'KESTRELBY_ISSUE_LOCAL',
    ])),
    agent_id: agentOf(request),
  })

  return {
    issuePrepare: async (_call: Call, request: IssueRequest) =>
      ask('issue.prepare', readPreparedReference, await written({ ...request, url: webLink(request.url) })),
    issueWrite: async (_call: Call, request: IssueRequest) => {
      const { family: _family, member: _member, ...asked } = request
      return ask('issue.write', readIssueScript, await written(asked))
    },
    issuePhotos: async (call: Call, request: IssueRequest) => {
      const search = async () => ask('issue.photos', readFoundPhotos, await complete.withDeviceToken(request))
      if (isSearchForMore(request)) return search()
      const key = `${folderOf(request)} photos`
      return searchAlone(key, () => untaken.photos.take(call.window, `${key} ${wordsOf(request)}`, search))
    },
    issueClips: async (call: Call, request: IssueRequest) => {
      const search = async () => ask('issue.clips', readFoundClips, await complete.withDeviceToken(request))
      if (isSearchForMore(request)) return search()
      const key = `${folderOf(request)} clips`
      return searchAlone(key, () => untaken.clips.take(call.window, `${key} ${wordsOf(request)}`, search))
    },
    issuePhotoAdd: (_call: Call, request: IssueRequest) => ask('issue.photo_add', readIssuePhoto, request),
    issuePhotoSource: async (_call: Call, request: IssueRequest) =>
      ask('issue.photo_source', shape<{ source: string }>({ source: text }), await written(request)),
    issueMaterials: async (_call: Call, request: IssueRequest) =>
      ask('issue.materials', recordOf, {
        ...(await complete.withDeviceToken(request)),
        gemini_api_key: ownKey(),
      }),

    shoppingScenes: async (call: Call, request: IssueRequest) => {
      const search = async () =>
        ask('shopping.scenes', readFoundScenes, {
          ...(await complete.withDeviceToken(request)),
          ...developmentKey('KESTRELBY_SHOPPING_LOCAL'),
          agent_id: agentOf({ ...request, family: 'shopping' }),
        })
      // Of a single scene.
      if (request.redo) return search()
      const key = `${folderOf(request)} scenes`
      return searchAlone(key, () => untaken.scenes.take(call.window, `${key} ${wordsOf(request)}`, search))
    },

    issueExportPlan: async (_call: Call, request: IssueRequest) => {
      const { plan, missing } = await pruneIssueExportPlan(recordOf(request), (asked) =>
        ask(
          'issue.export_plan',
          orNull(readExportWork),
          parts.voicePresets.withPresetModel({ ...asked, agent_id: agentOf(asked), billing: 'byok' }),
        ),
      )
      return { plan: orNull(readExportWork)(plan), missing }
    },
    issueExport: async (call: Call, ordered: IssueRequest): Promise<IssueExportAnswer> => {
      const { present: request, missing } = await withoutMissingFiles(ordered)
      await parts.voicePresets.refreshVoicePresetsNow().catch(() => {
        // The models that are known already do.
      })
      const keys = isShopping(request)
        ? developmentKey('KESTRELBY_SHOPPING_LOCAL')
        : {
            ...developmentKey('KESTRELBY_ISSUE_SCENE_LOCAL', 'KESTRELBY_ISSUE_LOCAL'),
            ...(['KESTRELBY_ISSUE_COMMENTS_LOCAL', 'KESTRELBY_ISSUE_LOCAL'].some(isOn) && {
              comments_api_key: ownKey(),
              comments_model: geminiModel,
            }),
          }
      const params = {
        ...(await complete.withVoice({ ...request, ...keys, agent_id: agentOf(request) })),
        tts_api_key: exportTtsKey(parts.readSavedKey, request.tts_provider),
      }
      const folder = folderOf(request)
      const order = async () => {
        const answer = await ask('issue.export', readIssueExport, params)
        return { ...answer, warnings: [...missingWarnings(missing), ...answer.warnings] }
      }
      const made = await alone(folder, () =>
        untaken.exports.take(call.window, `${folder} ${contentOf(request)}`, order),
      )
      if (made.target !== 'premiere' || !made.project_path) return made
      const opened = await parts.openProject(made.project_path)
      const native = opened.ok ? { native_status: 'opened' } : { native_status: 'error', native_error: opened.error }
      return { ...made, ...native }
    },
  }
}

/** With the user's own words, beside what was found before. */
const isSearchForMore = ({ exact_queries, candidates_only }: JsonRecord) => Boolean(exact_queries || candidates_only)

/** What a search goes by. */
const wordsOf = ({ card, extra_queries, lines }: JsonRecord) => JSON.stringify([card, extra_queries, lines])

/** All that makes one export of a short differ from another. */
function contentOf(request: JsonRecord): string {
  const { run_token: _token, ...content } = request
  return JSON.stringify(content)
}

function missingWarnings(missing: readonly string[]): readonly string[] {
  if (missing.length === 0) return []
  const names = missing.slice(0, 3).map((path) => pathLastPart(path) ?? path)
  return [`없는 파일 ${missing.length}개를 빼고 만들었어요 — ${names.join(', ')}${missing.length > 3 ? ' 외' : ''}`]
}

const isShopping = ({ family }: JsonRecord) => family === 'shopping'

/** Who works on the request. */
function agentOf(request: JsonRecord): 'issuepd' | 'shoppd' | 'shoppd2' {
  if (!isShopping(request)) return 'issuepd'
  return request.member === 'shoppd2' ? 'shoppd2' : 'shoppd'
}
