import { useEffect, useState } from 'react'

/** The one question that is open. Its place is taken at once, so two calls in the same turn can't both ask. */
export class OpenQuestion<Question, Answer> {
  readonly #show: (question: Question | null) => void
  #resolve: ((answer: Answer) => void) | null = null

  constructor(show: (question: Question | null) => void) {
    this.#show = show
  }

  get isOpen(): boolean {
    return this.#resolve !== null
  }

  /** Not while another is open: settle that one first, or refuse the new one. */
  ask(question: Question): Promise<Answer> {
    return new Promise((resolve) => {
      this.#resolve = resolve
      this.#show(question)
    })
  }

  readonly settle = (answer: Answer): void => {
    const resolve = this.#resolve
    if (!resolve) return
    this.#resolve = null
    this.#show(null)
    resolve(answer)
  }
}

/** What is being asked, for the component to draw. When the component goes, an open question gets the given answer. */
export function useOpenQuestion<Question, Answer>(
  unanswered: Answer,
): readonly [Question | null, OpenQuestion<Question, Answer>] {
  const [shown, setShown] = useState<Question | null>(null)
  const [question] = useState(() => new OpenQuestion<Question, Answer>(setShown))
  useEffect(() => () => question.settle(unanswered), [question, unanswered])
  return [shown, question]
}
