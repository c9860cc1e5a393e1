import { randomBytes, timingSafeEqual } from 'node:crypto'
import { createReadStream } from 'node:fs'
import type { IncomingMessage, ServerResponse } from 'node:http'
import path from 'node:path'
import { pipeline } from 'node:stream/promises'
import { type WebSocket, WebSocketServer } from 'ws'
import { mediaPath, pageOrigin, socketPath } from '../../../common/app/wire.ts'
import { readPatiently } from '../../files/patience.ts'
import { requestedAddress, startLoopbackServer } from '../guarded.ts'
import type { MediaAnswer, MediaRequest } from '../page-link.ts'

const contentTypes: Readonly<Record<string, string>> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.webp': 'image/webp',
  '.woff2': 'font/woff2',
  '.woff': 'font/woff',
  '.mp3': 'audio/mpeg',
}

const sessionCookie = 'tallowin-session'
const pageHost = new URL(pageOrigin).host

export interface PageServer {
  readonly port: number
  /** The cookie that the shell's own browser carries; nothing is answered without it. */
  readonly cookie: { readonly name: string; readonly value: string }
  onSocket(listener: (socket: WebSocket) => void): void
  close(): void
}

/**
 * Serves the built page, local media and the socket on the loopback interface, to the shell's own browser alone: other
 * programs lack the cookie, other pages are not on this origin.
 */
export async function startPageServer(options: {
  readonly pageFolder: string
  readonly serveMedia: (request: MediaRequest) => Promise<MediaAnswer>
}): Promise<PageServer> {
  const secret = randomBytes(32).toString('hex')
  const isOurs = (request: IncomingMessage) =>
    request.headers.host === pageHost && carriesSecret(request.headers.cookie ?? '', secret)

  const sockets = new WebSocketServer({ noServer: true, perMessageDeflate: false, maxPayload: 512 * 1024 * 1024 })
  const listeners = new Set<(socket: WebSocket) => void>()
  const server = await startLoopbackServer({
    answer: (request, response) =>
      isOurs(request) ? answerRequest(request, response, options) : refuse(response, 403),
    upgrade: (request, socket, head) => {
      if (!isOurs(request) || request.headers.origin !== pageOrigin || request.url !== socketPath) {
        socket.end('HTTP/1.1 403 Forbidden\r\n\r\n')
        return
      }
      sockets.handleUpgrade(request, socket, head, (opened) => {
        for (const listener of listeners) listener(opened)
      })
    },
  })
  return {
    port: server.port,
    cookie: { name: sessionCookie, value: secret },
    onSocket: (listener) => {
      listeners.add(listener)
    },
    close: () => {
      for (const socket of sockets.clients) socket.terminate()
      server.close(true)
    },
  }
}

function carriesSecret(cookies: string, secret: string): boolean {
  const prefix = `${sessionCookie}=`
  const given = cookies
    .split(';')
    .map((cookie) => cookie.trim())
    .find((cookie) => cookie.startsWith(prefix))
    ?.slice(prefix.length)
  return given?.length === secret.length && timingSafeEqual(Buffer.from(given), Buffer.from(secret))
}

async function refuse(response: ServerResponse, status: number): Promise<void> {
  response.writeHead(status).end()
}

async function answerRequest(
  request: IncomingMessage,
  response: ServerResponse,
  options: Parameters<typeof startPageServer>[0],
): Promise<void> {
  const pathname = requestedAddress(request, pageOrigin)?.pathname
  if (pathname === undefined) return refuse(response, 400)
  if (request.method !== 'GET' && request.method !== 'HEAD') return refuse(response, 405)
  if (!pathname.startsWith(mediaPath)) return sendPageFile(response, options.pageFolder, pathname)
  const answer = await options.serveMedia({
    token: pathname.slice(mediaPath.length).split('/')[0] ?? '',
    range: request.headers.range ?? null,
  })
  response.writeHead(answer.status, { ...answer.headers, 'Cache-Control': 'no-store' })
  if (request.method === 'HEAD' || answer.body === null) response.end()
  else if (typeof answer.body === 'string') response.end(answer.body)
  // A player that seeks drops its request in the middle; that is no failure.
  else await pipeline(createReadStream(answer.body.path, answer.body), response).catch(() => undefined)
}

async function sendPageFile(response: ServerResponse, folder: string, pathname: string): Promise<void> {
  const name = pathname === '/' ? 'index.html' : decodeURIComponent(pathname.slice(1))
  const file = path.resolve(folder, name)
  if (!file.startsWith(folder + path.sep)) return refuse(response, 404)
  const bytes = await readPatiently(file).catch(() => null)
  if (!bytes) return refuse(response, 404)
  response.writeHead(200, {
    'Content-Type': contentTypes[path.extname(file)] ?? 'application/octet-stream',
    // Built files carry their content's hash in their name; only the page itself changes under its name.
    'Cache-Control': name.startsWith('assets/') ? 'private, max-age=31536000, immutable' : 'no-cache',
    'Content-Security-Policy': contentSecurityPolicy,
    'X-Content-Type-Options': 'nosniff',
  })
  response.end(bytes)
}

/** Pictures and films of the outside world are shown; scripts are only our own. */
const contentSecurityPolicy = [
  "default-src 'self'",
  "script-src 'self'",
  "style-src 'self' 'unsafe-inline'",
  "img-src 'self' data: blob: https: http:",
  "media-src 'self' data: blob: https:",
  "connect-src 'self' data: blob:",
  "font-src 'self' data:",
  'frame-src https:',
  "object-src 'none'",
  "base-uri 'self'",
  // The page sends no forms. One that aims at a new window would go out even though that window is refused.
  "form-action 'none'",
].join('; ')
