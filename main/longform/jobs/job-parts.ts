import type { AccountSwitch } from '../../account/account-switch.ts'
import type { AiGateway } from '../../ai-gateway/ai-gateway.ts'
import type { Core } from '../../app-core/core.ts'
import type { OrderBook } from '../../orders/order-book.ts'
import type { Projects } from '../../projects/projects.ts'
import type { HeavyJobs } from '../../runner/heavy-jobs.ts'
import type { RunTokens } from '../../runner/run-tokens.ts'
import type { KeyCheck } from '../../settings/key-check.ts'
import type { SettingsStore } from '../../settings/settings-store.ts'
import type { AppWindows } from '../../windows/app-windows.ts'
import type { TasteMemoryService } from '../taste/taste-memory.ts'

/** What the longform jobs need of the other areas. */
export interface LongformParts {
  readonly settings: Pick<SettingsStore, 'readSavedKey' | 'readLongformProfile'>
  readonly keyCheck: Pick<KeyCheck, 'quickKeyCheck'>
  readonly projects: Pick<Projects, 'locks' | 'manifests' | 'owner' | 'records' | 'recent' | 'tokens' | 'workFolders'>
  readonly heavyJobs: Pick<HeavyJobs, 'heavyJobStarted' | 'heavyJobEnded'>
  readonly runs: RunTokens
  readonly orders: Pick<OrderBook, 'costsOf' | 'isOrdered' | 'stopped' | 'tell'>
  readonly accountSwitch: Pick<AccountSwitch, 'serveProductions'>
  readonly gateway: AiGateway
  readonly windows: Pick<AppWindows, 'mainWindow'>
  /** The question to ask before work on a received error report costs the user's own money. */
  readonly reportReproduceWarning: (folder: string | null, isConfirmed: boolean) => Promise<string | null>
  readonly openProject: (path: string) => Promise<{ readonly ok: boolean; readonly error?: string }>
  readonly isCapcutRunning: () => Promise<boolean>
}

export type LongformJobs = Core & LongformParts & { readonly tasteMemory: TasteMemoryService }
