import { afterEach } from 'vitest'
import { preferences } from '../renderer/kit/saving/preferences.ts'

/** The page's tests have no service process: nothing knocks at some port of the computer instead. */
class ClosedSocket extends EventTarget {
  send(): void {}
  close(): void {}
}

if ('document' in globalThis) {
  Reflect.set(globalThis, 'WebSocket', ClosedSocket)
  Reflect.set(globalThis, 'fetch', () => Promise.reject(new TypeError('Failed to fetch')))
}

/** What one test has the page remember is nothing to the next. */
afterEach(() => {
  for (const name of preferences.keys()) preferences.remove(name)
})
