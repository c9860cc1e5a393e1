/** The page's tests have no service process: its socket stays closed, instead of knocking at some port of the computer. */
class ClosedSocket extends EventTarget {
  send(): void {}
  close(): void {}
}

if ('document' in globalThis) Reflect.set(globalThis, 'WebSocket', ClosedSocket)
