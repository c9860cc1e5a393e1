import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { Duplex } from 'node:stream'

/**
 * Nothing that comes from outside may end the application: neither an odd message on a stream, nor a request that nobody
 * planned for, nor a connection that breaks off before anybody listens to it.
 */

/** A listener on a stream from outside. What it can't handle is reported and dropped. */
export function guarded<Args extends readonly unknown[]>(
  listener: (...args: Args) => void,
  onFailure: (error: unknown) => void = (error) => console.warn('[guard] dropped what came in', error),
): (...args: Args) => void {
  return (...args) => {
    try {
      listener(...args)
    } catch (error) {
      onFailure(error)
    }
  }
}

export interface LoopbackServerOptions {
  readonly answer: (request: IncomingMessage, response: ServerResponse) => void | Promise<void>
  /** Without it every request for another protocol is refused. */
  readonly upgrade?: (request: IncomingMessage, socket: Duplex, head: Buffer) => void
}

export interface LoopbackServer {
  readonly port: number
  /** Takes nothing new. What is being answered may end, unless told otherwise. */
  close(dropOpen?: boolean): void
}

/** Starts a server that only programs on this computer can reach. Any of them can, so `answer` has to know its caller. */
export async function startLoopbackServer({ answer, upgrade }: LoopbackServerOptions): Promise<LoopbackServer> {
  const fail = (response: ServerResponse) => {
    if (response.headersSent) response.destroy()
    else response.writeHead(400).end()
  }
  const server = createServer((request, response) => {
    for (const stream of [request, response]) stream.on('error', () => undefined)
    Promise.resolve()
      .then(() => answer(request, response))
      .catch(() => fail(response))
  })
  server.on('clientError', (_error, socket) => socket.destroy())
  server.on('upgrade', (request, socket, head) => {
    // Before anything else: the other side may be gone already.
    socket.on('error', () => undefined)
    if (upgrade) guarded(upgrade, () => socket.destroy())(request, socket, head)
    else socket.end('HTTP/1.1 403 Forbidden\r\n\r\n')
  })
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject)
    server.listen(0, '127.0.0.1', () => {
      server.off('error', reject)
      server.on('error', (error) => console.warn('[guard] loopback server', error))
      resolve()
    })
  })
  const address = server.address()
  return {
    port: typeof address === 'object' && address ? address.port : 0,
    close: (dropOpen = false) => {
      server.close()
      if (dropOpen) server.closeAllConnections()
      else server.closeIdleConnections()
    },
  }
}

/** The address that a request asks for; null for one that is none. */
export function requestedAddress({ url }: Pick<IncomingMessage, 'url'>, base: string): URL | null {
  return URL.parse(url ?? '/', base)
}
