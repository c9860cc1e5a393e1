import { type DesktopEventName, type DesktopEvents, desktopEventNames } from '../../../common/app/desktop-events.ts'
import type { Desktop } from './desktop-context.ts'

type Answers = { readonly [Name in keyof Desktop]?: (...args: Parameters<Desktop[Name]>) => unknown }

export interface DesktopDouble {
  readonly desktop: Desktop
  /** Every request so far: the operation's name, then its arguments. */
  readonly calls: (readonly unknown[])[]
  emit<Name extends DesktopEventName>(event: Name, payload: DesktopEvents[Name]): void
}

/** A service process that answers only what it is told to; every other request fails. */
export function createDesktopDouble(answers: Answers = {}): DesktopDouble {
  const calls: (readonly unknown[])[] = []
  const listeners = new Map<string, Set<(payload: unknown) => void>>()
  const eventNames: ReadonlySet<string> = new Set(desktopEventNames)
  const subscribe = (event: string) => (listener: (payload: unknown) => void) => {
    const own = listeners.get(event) ?? new Set()
    listeners.set(event, own.add(listener))
    return () => own.delete(listener)
  }
  const request =
    (name: string) =>
    async (...args: unknown[]): Promise<unknown> => {
      calls.push([name, ...args])
      const answer: unknown = Reflect.get(answers, name)
      if (typeof answer !== 'function') throw new Error(`no answer for ${name}`)
      return answer(...args)
    }
  const members = new Map<string, unknown>()
  const desktop = new Proxy(Object.freeze({}) as Desktop, {
    get(_target, name) {
      if (typeof name !== 'string') return undefined
      const member = members.get(name) ?? (eventNames.has(name) ? subscribe(name) : request(name))
      members.set(name, member)
      return member
    },
  })
  return {
    desktop,
    calls,
    emit(event, payload) {
      for (const listener of [...(listeners.get(event) ?? [])]) listener(payload)
    },
  }
}
