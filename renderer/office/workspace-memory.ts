import { setAdminView } from '../../common/staff/office-config.ts'
import { registerAccountReset } from '../kit/account-resets.ts'

/** What the team workspace remembers of an account's work longer than one mounted workspace lives. */

/** Members whose running script write the user cancelled. */
export const writeCancelFlags = new Map<string, boolean>()
/** How long each member's last finished script write took, in milliseconds. */
export const writeDurations = new Map<string, number>()
/** What each member's last script write cost, in dollars. */
export const writeCosts = new Map<string, number>()
/** Work folder of each member's last assembly that the cost ledger has already counted. */
export const recordedRunDirs = new Map<string, string>()

registerAccountReset('team-app', () => {
  for (const memory of [writeCancelFlags, writeDurations, writeCosts, recordedRunDirs]) memory.clear()
  setAdminView(false)
})
