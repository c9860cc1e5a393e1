import { activeStaff } from '../../../common/staff/staff-roster.ts'
import { noteSaved, noteUnsaved } from '../../kit/unsaved-work.tsx'

let count = 0

/**
 * Work that its desk has let go of before any disk took it. It is named until `send` tells that it is stored, or never can
 * be, and goes out again by itself meanwhile.
 */
export function saveLeftWork(member: string, send: () => Promise<boolean>): Promise<void> {
  count += 1
  const key = `left work ${count}`
  return new Promise((resolve) => {
    let isSending = false
    const retry = async () => {
      if (isSending) return
      isSending = true
      const isDone = await send().catch(() => false)
      isSending = false
      if (!isDone) return
      noteSaved(key)
      resolve()
    }
    noteUnsaved(key, { what: `${activeStaff(member).name}의 작업`, retry: () => void retry() })
  })
}
