import type { UnderRunToken } from '../../common/app/run-token.ts'
import {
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
import { writtenPathKey } from '../files/local-paths.ts'
import type { Call } from '../operations.ts'
import { completeParams } from '../production/complete-params.ts'
import type { ProductionParts } from '../production/production-parts.ts'
import { pruneIssueExportPlan } from '../projects/saving/issue-export-plan.ts'
import { askRunner } from '../runner/ask-runner.ts'
import { soleOrders } from '../runner/sole-orders.ts'
import { exportTtsKey } from '../speech/speech-key.ts'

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

  /** For reading and writing, where a key of the page's never goes along. */
  const written = async (request: IssueRequest) => ({
    ...(await complete.withoutGeminiKey(request, [
      isShopping(request) ? 'KESTRELBY_SHOPPING_LOCAL' : 'KESTRELBY_ISSUE_LOCAL',
    ])),
    agent_id: agentOf(request),
  })

  return {
    issuePrepare: async (_call: Call, request: IssueRequest) =>
      ask('issue.prepare', readPreparedReference, await written(request)),
    issueWrite: async (_call: Call, request: IssueRequest) => {
      const { family: _family, member: _member, ...asked } = request
      return ask('issue.write', readIssueScript, await written(asked))
    },
    issuePhotos: async (_call: Call, request: IssueRequest) =>
      ask('issue.photos', readFoundPhotos, await complete.withDeviceToken(request)),
    issueClips: async (_call: Call, request: IssueRequest) =>
      ask('issue.clips', readFoundClips, await complete.withDeviceToken(request)),
    issuePhotoAdd: (_call: Call, request: IssueRequest) => ask('issue.photo_add', readIssuePhoto, request),
    issuePhotoSource: async (_call: Call, request: IssueRequest) =>
      ask('issue.photo_source', shape<{ source: string }>({ source: text }), await written(request)),
    issueMaterials: async (_call: Call, request: IssueRequest) =>
      ask('issue.materials', recordOf, {
        ...(await complete.withDeviceToken(request)),
        gemini_api_key: ownKey(),
      }),

    shoppingScenes: async (_call: Call, request: IssueRequest) =>
      ask('shopping.scenes', readFoundScenes, {
        ...(await complete.withDeviceToken(request)),
        ...developmentKey('KESTRELBY_SHOPPING_LOCAL'),
        agent_id: agentOf({ ...request, family: 'shopping' }),
      }),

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
    issueExport: async (_call: Call, request: IssueRequest): Promise<IssueExportAnswer> => {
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
      const folder = writtenPathKey(String(request.work_dir), parts.platform.system.id)
      const made = await alone(folder, () => ask('issue.export', readIssueExport, params))
      if (made.target !== 'premiere' || !made.project_path) return made
      const opened = await parts.openProject(made.project_path)
      const native = opened.ok ? { native_status: 'opened' } : { native_status: 'error', native_error: opened.error }
      return { ...made, ...native }
    },
  }
}

const isShopping = ({ family }: JsonRecord) => family === 'shopping'

/** Who works on the request. */
function agentOf(request: JsonRecord): 'issuepd' | 'shoppd' | 'shoppd2' {
  if (!isShopping(request)) return 'issuepd'
  return request.member === 'shoppd2' ? 'shoppd2' : 'shoppd'
}
