import type { JsonRecord } from '../../common/json-fields.ts'
import type { RunnerParams } from '../app-core/core.ts'
import type { ProductionParts } from './production-parts.ts'

/** What the service process adds to the page's parameters, or takes out of them. */
export function completeParams(parts: Pick<ProductionParts, 'account' | 'voicePresets' | 'devEnv' | 'readSavedKey'>) {
  /** Without a signed-in account the runner decides what is possible. */
  const withDeviceToken = async (params: JsonRecord): Promise<RunnerParams> => ({
    ...params,
    ...(await parts.account.deviceTokenParam()),
  })
  return {
    withDeviceToken,

    withVoice: async (params: JsonRecord): Promise<RunnerParams> => ({
      ...(await withDeviceToken(parts.voicePresets.withPresetModel(params))),
      billing: 'byok',
    }),

    /**
     * Scripts are written with the account service's own key, so the user's never goes along. In development builds each
     * of the named switches brings the stored one back.
     */
    withoutGeminiKey: async (params: JsonRecord, switches: readonly string[]): Promise<RunnerParams> => {
      const { gemini_api_key: _key, gemini_model: _model, ...rest } = params
      const completed = await withDeviceToken(rest)
      if (!switches.some((name) => parts.devEnv(name) === '1')) return completed
      const key = parts.readSavedKey('longform-gemini') ?? ''
      return { ...completed, gemini_api_key: key, gemini_model: 'gemini-3.8-flash' }
    },
  }
}
