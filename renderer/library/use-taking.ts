import { useState } from 'react'
import { failureSentence } from '../kit/texts/task-errors.ts'

type Taking = (action: Promise<unknown>, nothingFound?: string) => Promise<void>

/** What a screen says when films could not be taken in, or when there were none; and the way to try. */
export function useTaking(): readonly [message: string | null, act: Taking] {
  const [message, setMessage] = useState<string | null>(null)
  const act: Taking = async (action, nothingFound = '') => {
    setMessage(null)
    try {
      if ((await action) === 'nothing-found') setMessage(nothingFound)
    } catch (failure) {
      setMessage(failureSentence(failure, 'company'))
    }
  }
  return [message, act]
}
