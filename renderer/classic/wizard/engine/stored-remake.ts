import { isRecord, recordOf } from '../../../../common/json-fields.ts'
import { list, number, oneOf, orNull, shape, text } from '../../../../common/json-shape.ts'
import { type FrameLayout, type OriginalClip, readFrameLayout } from '../../../../common/production/remake-export.ts'
import { readReferenceExtract, readScriptVariants } from '../../../../common/production/remake-script.ts'
import { readStoredMatch, type SearchResult } from '../../../../common/search/search-result.ts'
import type { LineKind } from '../../../production/script-lines.ts'
import type { ComposeSnapshot, ExtractedRemake } from './wizard-record.ts'

type StoredRemake = ExtractedRemake &
  ComposeSnapshot & { readonly original: SearchResult | null; readonly layout: FrameLayout | null }

const readClipPlace = shape<Omit<OriginalClip, 'url' | 'file_path'>>({
  source: oneOf('shared', 'private'),
  start_sec: number,
  end_sec: number,
  shorts_start: number,
  shorts_end: number,
})

const readKinds = list(oneOf('subtitle', 'na'))

/** A remake out of the history, as this or an earlier version wrote it. Null for what is none. */
export function readRemakeEdits(value: unknown): StoredRemake | null {
  if (!isRecord(value) || !isRecord(value.extract)) return null
  const extract = readReferenceExtract(value.extract)
  const lines = list(text)(value.lines)
  const kinds = readKinds(value.lineKinds)
  const lineKinds: readonly LineKind[] = kinds.length === lines.length ? kinds : lines.map(() => 'subtitle')
  const seconds = list(orNull(number))(value.lineRefSecs)
  const naLineIndices = lineKinds.flatMap((kind, index) => (kind === 'na' ? [index] : []))
  const { provider, voice, speed } = recordOf(value.tts)
  const hasVoice = isRecord(value.tts) && naLineIndices.length > 0
  return {
    extract,
    url: text(value.url),
    styleId: text(value.styleId),
    lines,
    lineKinds,
    lineRefSecs: seconds.length === lines.length ? seconds : [],
    sourceKinds: readKinds(value.sourceKinds),
    screenTexts: readReferenceExtract({ screen_texts: value.screenTexts }).screen_texts,
    topText: typeof value.topText === 'string' ? value.topText : extract.top_text,
    // The key is looked up again when it is needed.
    tts: hasVoice
      ? { provider: text(provider), voice: text(voice), speed: Number(speed) || 1, apiKey: '', naLineIndices }
      : null,
    origClips: Array.isArray(value.origClips) ? value.origClips.map(readClipPlace) : null,
    scripts: isRecord(value.scripts) ? readScriptVariants(value.scripts) : null,
    original: isRecord(value.original) ? readStoredMatch(value.original) : null,
    layout: readFrameLayout(value.layout),
  }
}
