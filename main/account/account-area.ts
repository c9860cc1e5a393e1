import type { Logger, PageEvents } from '../app-core/core.ts'
import type { JsonStore } from '../files/json-store.ts'
import type { Platform } from '../platform/platform.ts'
import { AccountClient } from './account-client.ts'
import { accountServiceSettings, createAccountService } from './account-service.ts'
import { type AccountSwitch, createAccountSwitch } from './account-switch.ts'
import { createLessons } from './lessons.ts'
import { accountOperations } from './operations.ts'
import { createVoicePresets, type VoicePresets } from './voice-presets.ts'

export interface AccountAreaParts {
  readonly platform: Pick<Platform, 'system' | 'timers' | 'shell' | 'secureStrings' | 'dialogs' | 'images'>
  readonly log: Logger
  readonly page: PageEvents
  readonly json: JsonStore
  readonly devEnv: (name: string) => string | undefined
  readonly keepOutOfLogs: (secret: string) => void
  readonly runsEnded: () => Promise<void>
}

export interface AccountArea {
  /** The `account` of the core. `start` it as early as can be: the page waits for its first word. */
  readonly account: AccountClient
  /** Where the monitor and the productions say what a change of account must not tear apart. */
  readonly accountSwitch: AccountSwitch
  readonly voicePresets: VoicePresets
  readonly operations: ReturnType<typeof accountOperations>
  /** Once the window stands: loads what the account service publishes, without anybody waiting. */
  warmCaches(): void
}

/** The signed-in account and everything that the account service gives it. */
export function createAccountArea(parts: AccountAreaParts): AccountArea {
  const { platform, log, page, json, devEnv, keepOutOfLogs, runsEnded } = parts
  const { system, timers } = platform
  const settings = accountServiceSettings(devEnv)
  const accountSwitch = createAccountSwitch(log)
  const account = new AccountClient({
    platform,
    log,
    page,
    service: createAccountService(settings.address),
    accountSwitch,
    runsEnded,
    automaticSignIn: settings.automaticSignIn,
    keepOutOfLogs,
  })
  const catalogues = { userData: system.folders.userData, account, json, timers }
  const voicePresets = createVoicePresets(catalogues, system.version)
  const lessons = createLessons(catalogues)
  return {
    account,
    accountSwitch,
    voicePresets,
    operations: accountOperations({ account, lessons, platform }),
    warmCaches: () => {
      voicePresets.warmVoicePresets()
      lessons.warmLessons()
    },
  }
}
