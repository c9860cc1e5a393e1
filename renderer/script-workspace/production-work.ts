import type { CompanyVoiceCatalog } from '../voice/catalogue/company-voices.ts'

/** How a reference is on its way into an editor, beside what the desk reports. */
export interface ProductionWork {
  /** What a production without the user does next. */
  readonly step: 'write' | 'adopt' | 'export'
  /** What narration can be spoken with; null until somebody has asked for it. */
  readonly voices: CompanyVoiceCatalog | null
  /** The export begins, but the desk has not taken it over yet. */
  readonly isStarting: boolean
  /** CapCut is running, so the user has to say how to go on. */
  readonly capcutInTheWay: boolean
}

export const noProductionWork: ProductionWork = {
  step: 'write',
  voices: null,
  isStarting: false,
  capcutInTheWay: false,
}
