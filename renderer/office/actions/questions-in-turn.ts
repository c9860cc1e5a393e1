import { SerialQueue } from '../../../common/races.ts'
import type { Store } from '../../../common/store.ts'
import type { Confirm } from '../../kit/confirm.tsx'

/** Who could answer: the user at the office, or at other screens for a while. Nobody any more once the office is gone. */
export type Audience = 'here' | 'away' | 'gone'

/**
 * Questions that the staff's work comes to by itself wait until the user is back in the office, and for each other: one
 * that nobody has seen must not count as declined. The same question pressed twice is asked once.
 */
export function questionsInTurn(confirm: Confirm, audience: Pick<Store<Audience>, 'get' | 'subscribe'>): Confirm {
  const turns = new SerialQueue()
  const asked = new Set<string>()
  return async (options) => {
    if (asked.has(options.title)) return false
    asked.add(options.title)
    try {
      return await turns.run(async () => (await isHeard(audience)) && confirm(options))
    } finally {
      asked.delete(options.title)
    }
  }
}

function isHeard(audience: Pick<Store<Audience>, 'get' | 'subscribe'>): Promise<boolean> {
  return new Promise((resolve) => {
    const look = () => {
      const now = audience.get()
      if (now === 'away') return
      end()
      resolve(now === 'here')
    }
    const end = audience.subscribe(look)
    look()
  })
}
