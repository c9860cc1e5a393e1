import type { IncomingMessage, ServerResponse } from 'node:http'
import { isRecord, type JsonRecord, parseJson } from '../../../common/json-fields.ts'

const mostBodyBytes = 1_000_000

/** The thread that a request speaks for; null for one that doesn't know the secret path. */
export function threadOfPath(url: string | undefined, secretPath: string): string | null {
  const [pathname = ''] = (url ?? '').split('?', 1)
  if (!pathname.startsWith(secretPath)) return null
  try {
    const thread = decodeURIComponent(pathname.slice(secretPath.length))
    return thread === '' || thread.includes('/') || thread === '{threadId}' ? null : thread
  } catch {
    return null
  }
}

/** Pages of the browser reach this computer's ports too, under other names or with an origin of their own. */
export function isFromThisComputer({ headers }: Pick<IncomingMessage, 'headers'>, port: number): boolean {
  const host = `127.0.0.1:${port}`
  return headers.host === host && (headers.origin === undefined || headers.origin === `http://${host}`)
}

/** The request's JSON object. Answers what is none by itself, and returns null. */
export async function readToolRequest(request: IncomingMessage, response: ServerResponse): Promise<JsonRecord | null> {
  const body = await readBody(request)
  if (body === null) {
    // What still comes is not read any more.
    response.setHeader('Connection', 'close')
    response.once('finish', () => request.destroy())
    sendError(response, 413, null, -32600, 'body_too_large')
    return null
  }
  const message = parseJson(body)
  if (isRecord(message)) return message
  if (message === undefined) sendError(response, 400, null, -32700, 'parse_error')
  else sendError(response, 400, null, -32600, 'invalid_request')
  return null
}

function readBody(request: IncomingMessage): Promise<string | null> {
  return new Promise((resolve) => {
    const chunks: Buffer[] = []
    let length = 0
    request.on('data', (chunk: Buffer) => {
      length += chunk.length
      chunks.push(chunk)
      if (length <= mostBodyBytes) return
      request.pause()
      resolve(null)
    })
    request.once('end', () => resolve(Buffer.concat(chunks).toString('utf8')))
    request.once('error', () => resolve(null))
    request.once('close', () => resolve(null))
  })
}

export function sendResult(response: ServerResponse, id: unknown, result: unknown): void {
  sendMessage(response, 200, { jsonrpc: '2.0', id, result })
}

export function sendError(response: ServerResponse, status: number, id: unknown, code: number, message: string): void {
  sendMessage(response, status, { jsonrpc: '2.0', id, error: { code, message } })
}

function sendMessage(response: ServerResponse, status: number, message: JsonRecord): void {
  response.writeHead(status, { 'Content-Type': 'application/json' }).end(JSON.stringify(message))
}
