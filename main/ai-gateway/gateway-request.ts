import { once } from 'node:events'
import { type IncomingMessage, request as requestPlain } from 'node:http'
import { request as requestSecure } from 'node:https'
import type { JsonRecord } from '../../common/json-fields.ts'

const keepAliveMs = 30_000

/**
 * Posts JSON and waits for the first word of the answer as long as the signal lets it. Node's `fetch` gives up after five
 * minutes, which is shorter than the longest AI task.
 */
export async function postToGateway(url: string, body: JsonRecord, signal: AbortSignal): Promise<IncomingMessage> {
  signal.throwIfAborted()
  const content = Buffer.from(JSON.stringify(body))
  const send = new URL(url).protocol === 'https:' ? requestSecure : requestPlain
  const request = send(url, {
    method: 'POST',
    headers: { 'content-type': 'application/json', 'content-length': content.byteLength },
    signal,
  })
  // A computer that slept, or changed its network, would wait for ever on a connection that nobody has any more.
  request.setSocketKeepAlive(true, keepAliveMs)
  request.end(content)
  const [response]: IncomingMessage[] = await once(request, 'response')
  if (!response) throw new Error('no response')
  return response
}

export async function readText(response: IncomingMessage): Promise<string> {
  const chunks: Uint8Array[] = []
  for await (const chunk of response) chunks.push(chunk)
  return Buffer.concat(chunks).toString('utf8')
}
