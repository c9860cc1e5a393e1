import { SerialQueue } from '../../../common/races.ts'
import type { Store } from '../../../common/store.ts'

/** Who could answer: the user at the office, or at other screens for a while. Nobody any more once the office is gone. */
export type Audience = 'here' | 'away' | 'gone'

type Ask<Question, Answer> = (question: Question) => Promise<Answer>

/**
 * Questions that the staff's work comes to by itself wait until the user is back in the office, and for each other: one
 * that nobody has read must not count as declined, nor take the place of another under the user's pointer. Returns the
 * function that puts a way of asking into this order. What is asked twice at once is asked once.
 */
export function questionsInTurn(audience: Pick<Store<Audience>, 'get' | 'subscribe'>) {
  const turns = new SerialQueue()
  const asked = new Set<string>()
  return <Question extends { readonly title: string; readonly body?: string }, Answer>(
    ask: Ask<Question, Answer>,
    unanswered: Answer,
  ): Ask<Question, Answer> =>
    async (question) => {
      const name = `${question.title}\n${question.body ?? ''}`
      if (asked.has(name)) return unanswered
      asked.add(name)
      try {
        return await turns.run(async () => ((await hasAudience(audience)) ? ask(question) : unanswered))
      } finally {
        asked.delete(name)
      }
    }
}

function hasAudience(audience: Pick<Store<Audience>, 'get' | 'subscribe'>): Promise<boolean> {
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
