import { type Exchange, sendJson } from './exchange.ts'

/** What Google's services say about a key that begins so. They take every other one. */
const refusals: readonly (readonly [start: string, status: number, reason: string])[] = [
  ['wrong', 400, 'API_KEY_INVALID'],
  ['spent', 429, 'RESOURCE_EXHAUSTED'],
  ['disabled', 403, 'SERVICE_DISABLED'],
]

export function checkKey({ url, response }: Exchange): void {
  const key = url.searchParams.get('key') ?? ''
  const [, status = 200, reason] = refusals.find(([start]) => key.startsWith(start)) ?? []
  sendJson(response, status, reason ? { error: { details: [{ reason }] } } : {})
}
