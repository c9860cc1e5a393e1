import { SingleFlight } from '../../../common/races.ts'
import { activeStaff } from '../../../common/staff/staff-roster.ts'
import { registerAccountReset } from '../../kit/account-resets.ts'
import { noteSaved, noteUnsaved } from '../../kit/unsaved-work.tsx'

let count = 0
/** What sends the left work of each project once more. */
const attempts = new Map<string, () => Promise<boolean>>()
registerAccountReset('left-work', () => attempts.clear())

export interface LeftWork {
  readonly member: string
  /** None where no project could be made for it yet. */
  readonly projectId?: string
  /** Tells whether the work is stored, or never can be. */
  readonly send: () => Promise<boolean>
}

/**
 * Work that its desk has let go of before any disk took it. It is named until it is settled, and goes out again by itself
 * meanwhile.
 */
export function saveLeftWork({ member, projectId, send }: LeftWork): Promise<void> {
  count += 1
  const key = `left work ${count}`
  return new Promise((resolve) => {
    const flight = new SingleFlight<boolean>()
    const attempt = () =>
      flight.run(async () => {
        const isDone = await send().catch(() => false)
        if (!isDone) return false
        noteSaved(key)
        if (projectId) attempts.delete(projectId)
        resolve()
        return true
      })
    if (projectId) attempts.set(projectId, attempt)
    noteUnsaved(key, { what: `${activeStaff(member).name}의 작업`, retry: () => void attempt() })
  })
}

/** Sends what was left of the project, if anything was. Tells whether nothing of it waits any more. */
export const settleLeftWork = async (projectId: string): Promise<boolean> => (await attempts.get(projectId)?.()) ?? true
