import { type RefCallback, useRef, useState } from 'react'
import { showToast } from '../../kit/notices/toast.tsx'
import { cleanInvokeError } from '../../kit/texts/error-text.ts'
import { failureSentence, taskErrorText } from '../../kit/texts/task-errors.ts'
import { useIsShown } from '../../kit/use-is-shown.ts'

export interface FailureMessage {
  readonly message: string | null
  readonly setMessage: (message: string | null) => void
  /** The fixed text stands for a failure that says nothing. */
  readonly say: (failure: unknown, fixed: string) => void
  /** Whether the user still looks at what they asked from. */
  readonly isShown: () => boolean
  /** For the element that shows the message, where the page around it may be hidden. */
  readonly place: RefCallback<HTMLElement>
}

/** Says why something failed where it was asked for, or in a notice once the user has gone on; `what` names it there. */
export function useFailureMessage(what: string): FailureMessage {
  const [message, setMessage] = useState<string | null>(null)
  const isOpen = useIsShown()
  const element = useRef<HTMLElement | null>(null)
  const isShown = () => isOpen() && !element.current?.closest('[hidden]')
  const say = (failure: unknown, fixed: string) => {
    const isSaid = cleanInvokeError(failure) !== ''
    if (isShown()) setMessage(isSaid ? taskErrorText(failure, 'company').text : fixed)
    else {
      const text = `${what} — ${isSaid ? failureSentence(failure, 'company') : fixed}`
      showToast({ kind: 'error', text, hold: true })
    }
  }
  const place = (shownBy: HTMLElement | null) => {
    element.current = shownBy
  }
  return { message, setMessage, say, isShown, place }
}
