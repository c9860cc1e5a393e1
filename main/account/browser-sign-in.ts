import { createHash, randomBytes, timingSafeEqual } from 'node:crypto'
import type { ServerResponse } from 'node:http'
import type { Timers } from '../../common/races.ts'
import { type LoopbackServerOptions, requestedAddress, startLoopbackServer } from '../platform/guarded.ts'
import { answerPage } from './sign-in-answer-page.ts'

/**
 * Sign-in through the user's own browser: the account service's page sends the browser back to this computer with a
 * code, which is worth something only together with the verifier that never left the process.
 */
export interface BrowserSignIn {
  /** The account service's sign-in page. */
  readonly page: string
  readonly deviceId: string
  readonly openPage: (address: string) => Promise<void>
  readonly timers: Timers
  /** The user started anew, or the application ends. */
  readonly signal: AbortSignal
}

export type BrowserAnswer =
  | { readonly ok: true; readonly code: string; readonly verifier: string; readonly redirectUri: string }
  | { readonly ok: false; readonly reason: 'cancelled' | 'denied' | 'timed_out' | 'browser_failed' }

const answerPath = '/signed-in'
const answerLimitMs = 10 * 60_000

export async function signInThroughBrowser(request: BrowserSignIn): Promise<BrowserAnswer> {
  const { signal, timers } = request
  if (signal.aborted) return { ok: false, reason: 'cancelled' }
  const verifier = randomBytes(32).toString('base64url')
  const state = randomBytes(32).toString('base64url')
  const { promise: answer, resolve: settle } = Promise.withResolvers<BrowserAnswer>()

  let redirectUri = ''
  const answerRequest: LoopbackServerOptions['answer'] = (incoming, response) => {
    const address = requestedAddress(incoming, redirectUri)
    if (incoming.method !== 'GET' || address?.pathname !== answerPath) return reply(response, 404, 'unknown')
    // Any page that the browser shows could call this address; only ours knows the state.
    if (!sameText(address.searchParams.get('state') ?? '', state)) return reply(response, 400, 'unknown')
    const code = address.searchParams.get('code')
    reply(response, 200, code ? 'signed-in' : 'denied')
    settle(code ? { ok: true, code, verifier, redirectUri } : { ok: false, reason: 'denied' })
  }
  const server = await startLoopbackServer({ answer: answerRequest })
  const onAbort = () => settle({ ok: false, reason: 'cancelled' })
  const limit = timers.after(answerLimitMs, () => settle({ ok: false, reason: 'timed_out' }))
  signal.addEventListener('abort', onAbort, { once: true })
  if (signal.aborted) onAbort()
  try {
    redirectUri = `http://127.0.0.1:${server.port}${answerPath}`
    const query = new URLSearchParams({
      response_type: 'code',
      client_id: 'tallowin-desktop',
      redirect_uri: redirectUri,
      state,
      code_challenge: createHash('sha256').update(verifier).digest('base64url'),
      code_challenge_method: 'S256',
      device_id: request.deviceId,
    })
    request.openPage(`${request.page}?${query}`).catch(() => settle({ ok: false, reason: 'browser_failed' }))
    return await answer
  } finally {
    limit.cancel()
    signal.removeEventListener('abort', onAbort)
    // Lets the browser have its last page first.
    server.close()
  }
}

/** Answers the sign-in page in the user's place. Only a stand-in agrees to `prompt=none`. */
export async function openWithoutAsking(address: string): Promise<void> {
  const response = await fetch(`${address}&prompt=none`)
  await response.body?.cancel()
  if (!response.ok) throw new Error(`sign-in page answered ${response.status}`)
}

function reply(response: ServerResponse, status: number, kind: Parameters<typeof answerPage>[0]): void {
  response.writeHead(status, {
    'content-type': 'text/html; charset=utf-8',
    'cache-control': 'no-store',
    'referrer-policy': 'no-referrer',
    'content-security-policy': "default-src 'none'; style-src 'unsafe-inline'",
    connection: 'close',
  })
  response.end(answerPage(kind))
}

function sameText(a: string, b: string): boolean {
  const left = Buffer.from(a)
  const right = Buffer.from(b)
  return left.length === right.length && timingSafeEqual(left, right)
}
