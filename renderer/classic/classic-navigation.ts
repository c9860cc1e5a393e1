import { createStore } from '../../common/store.ts'
import { registerAccountReset } from '../kit/account/account-resets.ts'

export type ClassicTab = 'home' | 'search' | 'monitor' | 'history' | 'help'

export interface RemakeRequest {
  readonly url: string
  /** B: long form, curated automatically. C: remake as shorts. */
  readonly mode: 'B' | 'C'
  /** A new one is a new request, even for the same address. */
  readonly nonce: number
}

/** Where the user is in the classic screens, and what the wizard has been asked to take up. */
export interface LegacyShellState {
  readonly tab: ClassicTab
  /** Raised to start the wizard anew. */
  readonly newJobKey: number
  readonly newJobInProgress: boolean
  /** A saved result to reopen in the wizard. */
  readonly resumeSession: unknown
  readonly remakeRequest: RemakeRequest | null
  /** Raised to send the wizard to its produce tab. */
  readonly produceNav: number
  /** Raised to send the wizard to its archive. */
  readonly archiveNav: number
}

export const initialLegacyState: LegacyShellState = {
  tab: 'home',
  newJobKey: 0,
  newJobInProgress: false,
  resumeSession: null,
  remakeRequest: null,
  produceNav: 0,
  archiveNav: 0,
}

/** Lives on while the user looks at the team's office. */
export const classicPlace = createStore(initialLegacyState)
registerAccountReset('classic-place', classicPlace.reset)

function withNewWizard(state: LegacyShellState): LegacyShellState {
  return { ...state, newJobKey: state.newJobKey + 1, resumeSession: null, produceNav: 0 }
}

/** Going home starts a new wizard, unless a job is under way. */
export function changeTab(state: LegacyShellState, tab: ClassicTab): LegacyShellState {
  return { ...(tab === 'home' && !state.newJobInProgress ? withNewWizard(state) : state), tab }
}

/** "video" leads into the wizard that is there, whatever it does. */
export function navigateClassic(state: LegacyShellState, key: ClassicTab | 'reference' | 'video'): LegacyShellState {
  if (key === 'video') return { ...state, produceNav: state.produceNav + 1, tab: 'home' }
  if (key !== 'reference') return changeTab(state, key)
  return { ...changeTab(state, 'home'), produceNav: 0, archiveNav: state.archiveNav + 1 }
}

/** A running wizard takes the request itself; the caller has asked the user before. */
export function startRemake(state: LegacyShellState, remakeRequest: RemakeRequest): LegacyShellState {
  return { ...(state.newJobInProgress ? state : withNewWizard(state)), remakeRequest, tab: 'home' }
}

export function startNewFromHistory(state: LegacyShellState, now: number): LegacyShellState {
  return { ...state, resumeSession: null, remakeRequest: { url: '', mode: 'C', nonce: now }, tab: 'home' }
}

export function resumeFromHistory(state: LegacyShellState, resumeSession: unknown): LegacyShellState {
  return { ...state, resumeSession, tab: 'home' }
}
