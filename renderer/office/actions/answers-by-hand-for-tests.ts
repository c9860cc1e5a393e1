import type { Desktop } from '../../kit/service/desktop-context.ts'

interface OpenQuestion {
  readonly resolve: (value: unknown) => void
  readonly reject: (error: Error) => void
}

/** Requests that stay open until the test answers them, the oldest first. */
export function answersByHand<const Name extends keyof Desktop>(operations: readonly Name[]) {
  const open = new Map<Name, OpenQuestion[]>(operations.map((name) => [name, []]))
  const ask = (name: Name) => () =>
    new Promise((resolve, reject) => {
      open.get(name)?.push({ resolve, reject })
    })
  const next = (name: Name): OpenQuestion => {
    const question = open.get(name)?.shift()
    if (!question) throw new Error(`nobody has asked for ${name}`)
    return question
  }
  return {
    answers: Object.fromEntries(operations.map((name) => [name, ask(name)])),
    answer: async (name: Name, value: unknown) => {
      next(name).resolve(value)
      await settled()
    },
    fail: async (name: Name, message: string) => {
      next(name).reject(new Error(message))
      await settled()
    },
  }
}

/** Everything that follows from an answer without another one has happened. */
async function settled(): Promise<void> {
  for (let turn = 0; turn < 50; turn += 1) await null
}
