import { stampedName } from '../../../../common/local-time-stamps.ts'
import type { FrameLayout } from '../../../../common/production/remake-export.ts'
import type { ScriptVariants } from '../../../../common/production/remake-script.ts'
import type { SearchResult } from '../../../../common/search/search-result.ts'
import { createStore, patchStore } from '../../../../common/store.ts'
import { HistoryRecord, type KeptEntry, type RecordParts } from './history-record.ts'
import { thumbnailUrlFromLink } from './history-texts.ts'
import type { ComposeSnapshot, ExtractedRemake, WizardRecord } from './wizard-record.ts'

/** A remake as the history keeps it. The voice service's key is never among it. */
export type RemakeEdits = ExtractedRemake &
  Omit<ComposeSnapshot, 'tts'> & {
    readonly tts: { readonly provider: string; readonly voice: string; readonly speed: number } | null
    readonly original: SearchResult | null
    readonly layout: FrameLayout | null
  }

/** Scripts that are being written for a remake, or why there are none. */
interface Proposals {
  readonly isWriting: boolean
  readonly error: string | null
}

/** A remake, and the scripts that are on their way to it. */
export class RemakeRecord extends HistoryRecord<RemakeEdits> {
  readonly proposals = createStore<Proposals>({ isWriting: false, error: null })
  /** For whoever shows the remake: scripts that came when it was out of sight. */
  onLateScripts: (scripts: ScriptVariants) => void = () => {}

  constructor(parts: RecordParts, entry: KeptEntry | null = null, opened: RemakeEdits | null = null) {
    const entryOf = (edits: RemakeEdits) => {
      const thumb_url = thumbnailUrlFromLink(edits.url)
      return {
        mode: 'C',
        title: edits.extract.title || edits.url,
        source_url: edits.url,
        ...(thumb_url && { thumb_url }),
        short_count: 1,
        cut_count: edits.lines.length,
        analysis: placeholderAnalysis(new Date(parts.timers.now())),
        edits: { shorts: [], remake: edits },
      }
    }
    super(parts, { entryOf, cutsOf: ({ lines }) => lines.length }, { entry, edits: opened })
  }

  /** The remake was out of sight when they came. */
  async addLateScripts(scripts: ScriptVariants): Promise<void> {
    // Nobody needs to know any more that they were still being written.
    patchStore(this.proposals, { error: null })
    if (this.latest) await this.save({ ...this.latest, scripts })
    this.onLateScripts(scripts)
  }
}

/** Entries of remakes have no analysis; readers of the history expect one all the same. */
const placeholderAnalysis = (now: Date) => ({
  analysis_id: stampedName('remake', now),
  mode: 'C',
  variants: [],
  shorts: [],
  input_tokens: 0,
  output_tokens: 0,
  failed_axes: [],
  source_video_path: '',
})

const nothingComposed: ComposeSnapshot = {
  lines: [],
  lineKinds: [],
  lineRefSecs: [],
  sourceKinds: [],
  screenTexts: [],
  topText: '',
  tts: null,
  origClips: null,
  scripts: null,
}

/** A remake out of which nothing has been made yet. */
export const firstEdits = (remake: ExtractedRemake) =>
  editsOf({ original: null, savedLayout: null }, remake, { ...nothingComposed, topText: remake.extract.top_text })

export function editsOf(
  { original, savedLayout }: Pick<WizardRecord, 'original' | 'savedLayout'>,
  remake: ExtractedRemake,
  script: ComposeSnapshot,
): RemakeEdits {
  const { extract, url, styleId } = remake
  const tts = script.tts && { provider: script.tts.provider, voice: script.tts.voice, speed: script.tts.speed }
  return { extract, url, styleId, ...script, tts, original, layout: savedLayout }
}
