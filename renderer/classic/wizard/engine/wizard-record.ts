import type { RunnerProgress } from '../../../../common/app/progress-event.ts'
import type {
  CutAnalysis,
  CutRecord,
  CutStructureTemplate,
  FinishedCuts,
} from '../../../../common/production/cut-analysis.ts'
import type {
  FrameLayout,
  OriginalClip,
  PremiereExportResult,
  RemakeExportResult,
  RemakeInstallResult,
} from '../../../../common/production/remake-export.ts'
import type {
  ReferenceExtract,
  RemakeStylePreset,
  ScreenText,
  ScriptVariants,
} from '../../../../common/production/remake-script.ts'
import type { RemakeAnalysis, VariantDrafts } from '../../../../common/production/remake-variants.ts'
import type { SearchResult } from '../../../../common/search/search-result.ts'
import type { NarrationPlan } from '../../../production/export/export-request.ts'
import type { LineKind } from '../../../production/script-lines.ts'

/**
 * A: cuts after the model of a reference, only in earlier work that is reopened. B: several shorts out of one film.
 * C: a viral short made anew.
 */
export type WizardMode = 'A' | 'B' | 'C'

export const wizardSteps = ['만드는 방식', '영상 넣기', '분석', '자막 다듬기', '완료'] as const

/** Narration that belongs to no cut. */
export interface FreeNarration {
  readonly id: string
  readonly proxy_time_sec: number
  readonly user_text: string
  /** Where the runner has told it. */
  readonly tts_duration_sec?: number
}

/** What the user has made of the proposed cuts, as the history keeps it. */
export interface CutEdits {
  readonly shorts: readonly {
    readonly shortIndex: number
    readonly subtitles: readonly CutRecord[]
    readonly freeNarrations: readonly FreeNarration[]
  }[]
}

export interface CutVoice {
  readonly generateTts: boolean
  readonly ttsProvider: string
  readonly ttsVoice: string
  readonly ttsApiKey: string
}

/** A script that is put together in the composer. */
export interface ComposeSnapshot {
  readonly lines: readonly string[]
  readonly lineKinds: readonly LineKind[]
  /** For each line its second in the reference. */
  readonly lineRefSecs: readonly (number | null)[]
  /** Only where the style tells subtitles from narration. */
  readonly sourceKinds: readonly LineKind[]
  readonly screenTexts: readonly ScreenText[]
  readonly topText: string
  readonly tts: NarrationPlan | null
  readonly origClips: readonly OriginalClip[] | null
  readonly scripts: ScriptVariants | null
}

/** The short that is made anew. */
export interface ExtractedRemake {
  readonly extract: ReferenceExtract
  readonly url: string
  readonly styleId: string
}

export type ProduceState =
  | { readonly kind: 'idle' }
  | { readonly kind: 'analyzing'; readonly mode: WizardMode }
  | {
      readonly kind: 'analyzed'
      readonly mode: 'A' | 'B'
      readonly analysis: CutAnalysis
      /** With what the editor begins. */
      readonly edits: CutEdits
    }
  | { readonly kind: 'finalizing'; readonly mode: 'A' | 'B' }
  | { readonly kind: 'done'; readonly mode: 'A' | 'B'; readonly result: FinishedCuts }
  | {
      readonly kind: 'error'
      readonly message: string
      /** Finished work out of which something was to be made: there the user can try again. */
      readonly from?: ProduceState
    }
  | { readonly kind: 'modeCAnalyzed'; readonly analysis: RemakeAnalysis }
  | { readonly kind: 'modeCFinalizing' }
  | { readonly kind: 'modeCDone'; readonly analysis: RemakeAnalysis; readonly drafts: VariantDrafts['drafts'] }
  | ({ readonly kind: 'modeCRemakeExtracted' } & ExtractedRemake)
  | ({ readonly kind: 'modeCRemakeConfirmed'; readonly script: ComposeSnapshot } & ExtractedRemake)

export type ExportPhase<Result> =
  | { readonly phase: 'idle' | 'exporting' | 'capcut_running' }
  | { readonly phase: 'done'; readonly result: Result }
  | { readonly phase: 'error'; readonly error: string }

export interface ExportPhases {
  readonly capcut: ExportPhase<RemakeExportResult>
  readonly premiere: ExportPhase<PremiereExportResult>
  readonly install: ExportPhase<RemakeInstallResult>
}

export const idleExports: ExportPhases = {
  capcut: { phase: 'idle' },
  premiere: { phase: 'idle' },
  install: { phase: 'idle' },
}

/** Everything that the wizard's screens show. */
export interface WizardRecord {
  readonly tab: 'archive' | 'produce'
  /** Place in `wizardSteps`. */
  readonly step: number
  readonly mode: WizardMode
  readonly referenceUrl: string
  readonly sourceUrl: string
  readonly shortsCount: number
  readonly presets: readonly RemakeStylePreset[]
  readonly presetId: string
  readonly templates: readonly CutStructureTemplate[]
  readonly templateId: string
  /** A saved-key handle, or a key just typed. */
  readonly geminiKey: string
  /** Until then nobody knows whether there is a key. */
  readonly isKeyRead: boolean
  readonly produce: ProduceState
  /** The newest news of the wizard's own work. */
  readonly progress: RunnerProgress | null
  /** A stop was asked for and the work has not ended yet. */
  readonly cancelling: boolean
  /** The start button's action is under way. */
  readonly starting: boolean
  readonly remakeStyleId: string
  /** Where the remade short comes from, as far as it was found. */
  readonly original: SearchResult | null
  /** What the composer begins with: a remake that is taken up again. */
  readonly composed: ComposeSnapshot | null
  /** The frame as it was last decorated. */
  readonly savedLayout: FrameLayout | null
  /** Raised for each remake, so that its screens begin anew. */
  readonly composeGeneration: number
  readonly exports: ExportPhases
  /** A picture of the remade short, to decorate the frame over it. */
  readonly framePreview: { readonly url: string; readonly dataUrl: string } | null
}

export const newWizard: WizardRecord = {
  tab: 'archive',
  step: 0,
  mode: 'B',
  referenceUrl: '',
  sourceUrl: '',
  shortsCount: 3,
  presets: [],
  presetId: 'tiki_taka',
  templates: [],
  templateId: 'tiki_taka',
  geminiKey: '',
  isKeyRead: false,
  produce: { kind: 'idle' },
  progress: null,
  cancelling: false,
  starting: false,
  remakeStyleId: '',
  original: null,
  composed: null,
  savedLayout: null,
  composeGeneration: 0,
  exports: idleExports,
  framePreview: null,
}

const working: ReadonlySet<ProduceState['kind']> = new Set(['analyzing', 'finalizing', 'modeCFinalizing'])

/** The runner does something that the whole wizard waits for. */
export const isWorking = ({ produce }: Pick<WizardRecord, 'produce'>): boolean => working.has(produce.kind)

/** There is something that a new job would take the place of. */
export const isBusy = ({ produce, step }: WizardRecord): boolean =>
  produce.kind !== 'error' && (step > 0 || produce.kind !== 'idle')

export function canStart(record: WizardRecord): boolean {
  const { mode, sourceUrl, referenceUrl, geminiKey } = record
  if (isWorking(record) || !sourceUrl.trim()) return false
  return mode === 'A' ? referenceUrl.trim() !== '' : mode !== 'B' || geminiKey.trim() !== ''
}

/** The buttons below the step stay away where the step has its own, and while work is under way. */
export function isWizardNavHidden(record: WizardRecord): boolean {
  const { step, mode, produce } = record
  if ((mode === 'C' && step === 1) || step === 3) return true
  return isWorking(record) && !(step === 4 && produce.kind === 'modeCDone')
}
