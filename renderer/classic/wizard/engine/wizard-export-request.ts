import type { FrameLayout, OriginalClip, RemakeExportRequest } from '../../../../common/production/remake-export.ts'
import type { ReferenceExtract, ScreenText } from '../../../../common/production/remake-script.ts'
import type { SearchResult } from '../../../../common/search/search-result.ts'
import type { Desktop } from '../../../kit/service/desktop-context.ts'
import { buildRemakeExportRequest, type NarrationPlan } from '../../../production/export/export-request.ts'

/** A remake of the shorts wizard whose script the user has confirmed. */
export interface ConfirmedRemake {
  readonly url: string
  readonly extract: Pick<ReferenceExtract, 'title'>
  readonly screenTexts: readonly ScreenText[]
  readonly topText: string
  readonly lineRefSecs?: readonly (number | null)[]
  readonly tts: NarrationPlan | null
  readonly origClips: readonly OriginalClip[] | null
}

export interface WizardSession {
  readonly bridge: Pick<Desktop, 'getTtsApiKey'>
  /** Null as long as nothing is confirmed. */
  readonly remake: ConfirmedRemake | null
  readonly original: SearchResult | null
  readonly geminiKey: string
}

interface DecoratedScript {
  readonly lines: readonly string[]
  readonly workDir: string
  readonly layout: FrameLayout | null
}

/** The wizard's remake on its way into an editor, as the user has decorated it. Rejects with a text for the user. */
export async function buildWizardExportRequest(
  { bridge, remake, original, geminiKey }: WizardSession,
  { lines, workDir, layout }: DecoratedScript,
): Promise<RemakeExportRequest> {
  if (!remake) throw new Error('확정된 리메이크 작업이 없습니다.')
  const { url, extract, screenTexts, topText, lineRefSecs, tts, origClips } = remake
  return buildRemakeExportRequest({
    url,
    lines,
    draftName: extract.title || 'remake',
    workDir,
    layout,
    screenTexts,
    topText,
    lineRefSecs,
    tts: tts && { ...tts, apiKey: await narrationKey(bridge, tts, geminiKey) },
    originalClips: origClips,
    unmatchedRanges: original?.unmatched_ranges,
  })
}

/** Empty for the engine on this computer, which needs none. */
async function narrationKey(
  bridge: WizardSession['bridge'],
  { provider, apiKey }: NarrationPlan,
  geminiKey: string,
): Promise<string> {
  if (apiKey || provider === 'local') return apiKey
  const key = provider === 'google' ? geminiKey.trim() : await bridge.getTtsApiKey(provider).catch(() => null)
  if (key) return key
  throw new Error('나레이션 음성 API 키를 찾을 수 없어요 — 설정에서 키를 등록한 뒤 다시 시도해 주세요.')
}
