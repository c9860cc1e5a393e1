import type { IncomingMessage, ServerResponse } from 'node:http'
import { type JsonRecord, parseJson, recordOf } from '../../common/json-fields.ts'

/** One request and its answer, as the handlers of this program see them. */
export interface Exchange {
  readonly method: string
  readonly url: URL
  readonly headers: IncomingMessage['headers']
  /** The JSON body, or the fields of a sent form. */
  readonly body: JsonRecord
  /** Aborted when the caller has gone. */
  readonly signal: AbortSignal
  readonly response: ServerResponse
}

/** Fails a request with a reason and a message, as every path of the service does. */
export class Refusal extends Error {
  readonly status: number
  readonly body: JsonRecord

  constructor(status: number, reason: string, message?: string, more: JsonRecord = {}) {
    super(message ?? reason)
    this.status = status
    this.body = { reason, ...(message !== undefined && { message }), ...more }
  }
}

export async function readExchange(request: IncomingMessage, response: ServerResponse, base: string) {
  const chunks: Uint8Array[] = []
  for await (const chunk of request) chunks.push(chunk)
  const text = Buffer.concat(chunks).toString('utf8')
  const isForm = request.headers['content-type']?.startsWith('application/x-www-form-urlencoded')
  const gone = new AbortController()
  response.on('close', () => gone.abort())
  return {
    method: request.method ?? 'GET',
    url: new URL(request.url ?? '/', base),
    headers: request.headers,
    body: isForm ? Object.fromEntries(new URLSearchParams(text)) : recordOf(parseJson(text)),
    signal: gone.signal,
    response,
  } satisfies Exchange
}

export function sendJson(response: ServerResponse, status: number, body: unknown, headers = {}): void {
  response.writeHead(status, { 'content-type': 'application/json; charset=utf-8', ...headers })
  response.end(JSON.stringify(body))
}

export function sendPage(response: ServerResponse, status: number, html: string): void {
  response.writeHead(status, { 'content-type': 'text/html; charset=utf-8', 'cache-control': 'no-store' })
  response.end(html)
}

/** What a server says that is being mended, or one that has lost its mind. */
export function sendInstead(response: ServerResponse, answer: unknown): void {
  if (typeof answer === 'string') sendPage(response, 200, answer)
  else sendJson(response, 200, answer)
}

export const escapeHtml = (text: string) => text.replace(/[&<>"']/g, (character) => `&#${character.codePointAt(0)};`)
