import { SingleFlight } from '../../../common/races.ts'
import { activeStaff } from '../../../common/staff/staff-roster.ts'
import { accountScope, registerAccountReset } from '../../kit/account-resets.ts'
import { showToast } from '../../kit/toast.tsx'
import { noteSaved, noteUnsaved } from '../../kit/unsaved-work.tsx'

let count = 0
/** What sends the left work of each project once more. */
const attempts = new Map<string, () => Promise<boolean>>()
registerAccountReset('left-work', () => attempts.clear())

/** `lost` when no later attempt could store it either. */
export type LeftWorkOutcome = 'stored' | 'waits' | 'lost'

export interface LeftWork {
  readonly member: string
  /** None where no project could be made for it yet. */
  readonly projectId?: string
  readonly send: () => Promise<LeftWorkOutcome>
}

/**
 * Work that its desk has let go of before any disk took it. It is named until it is settled, and goes out again by itself
 * meanwhile.
 */
export function saveLeftWork({ member, projectId, send }: LeftWork): Promise<void> {
  count += 1
  const key = `left work ${count}`
  const what = `${activeStaff(member).name}의 작업`
  const account = accountScope()
  return new Promise((resolve) => {
    const flight = new SingleFlight<boolean>()
    const attempt = () =>
      flight.run(async () => {
        const outcome = await send().catch(() => 'waits' as const)
        if (outcome === 'waits') return false
        noteSaved(key)
        // The notice has promised to go when the work is stored.
        if (outcome === 'lost' && account === accountScope())
          showToast({ kind: 'error', text: lostText(what), hold: true })
        if (projectId) attempts.delete(projectId)
        resolve()
        return true
      })
    if (projectId) attempts.set(projectId, attempt)
    noteUnsaved(key, { what, retry: () => void attempt() })
  })
}

const lostText = (what: string) => `${what}을 저장하지 못했어요 — 프로젝트 폴더가 없어졌거나 더는 쓸 수 없어요.`

/** Sends what was left of the project, if anything was. Tells whether nothing of it waits any more. */
export const settleLeftWork = async (projectId: string): Promise<boolean> => (await attempts.get(projectId)?.()) ?? true
