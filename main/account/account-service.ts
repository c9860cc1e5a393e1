import { isForTheUser, messageOf } from '../../common/error-message.ts'
import { isRecord, type JsonRecord, parseJson, recordOf, textOrNull } from '../../common/json-fields.ts'

/** Where the maker's account service is, unless a development build is told another place. */
const builtInAddress = 'https://account.tallowin.example'

const postLimitMs = 15_000

/** The maker's account service as requests see it. It knows nothing of who is signed in. */
export interface AccountService {
  /** Without a trailing slash. */
  readonly appServerBaseUrl: string
  /** The service's page for getting the newest version. */
  readonly downloadPage: string
  /** Posts JSON. Every failure is a result, also no answer within 15 s. */
  post(path: string, body: JsonRecord): Promise<AccountReply>
  /** Calls a named function of the account. Fails only when no answer came: the caller judges the status. */
  rpc(call: AppServerRpc): Promise<AccountRpcReply>
}

export type AccountReply =
  | { readonly ok: true; readonly data: JsonRecord }
  | {
      readonly ok: false
      /** 0 when the service did not answer. */
      readonly status: number
      readonly reason: string
      readonly message: string
      readonly data: unknown
    }

export interface AppServerRpc {
  readonly credential: string
  readonly fn: string
  readonly params: JsonRecord
  readonly signal?: AbortSignal
}

export interface AccountRpcReply {
  readonly ok: boolean
  readonly status: number
  /** What the function gave; null when the reply has none. */
  readonly data: unknown
  readonly reason: string | null
  readonly message: string | null
}

export interface AccountServiceSettings {
  readonly address: string
  /** Signs in without asking, for a development build that talks to a stand-in on this computer. */
  readonly automaticSignIn: boolean
}

/** `devEnv` gives nothing in packaged builds, so those always use the built-in address and ask the user. */
export function accountServiceSettings(devEnv: (name: string) => string | undefined): AccountServiceSettings {
  const override = devEnv('KESTRELBY_ACCOUNT_URL')
  const address = override && URL.canParse(override) ? override : builtInAddress
  return {
    address,
    automaticSignIn: new URL(address).hostname === '127.0.0.1' && devEnv('KESTRELBY_ACCOUNT_SIGN_IN') !== 'ask',
  }
}

export function createAccountService(address: string): AccountService {
  const appServerBaseUrl = address.replace(/\/+$/, '')

  const send = (path: string, body: JsonRecord, signal?: AbortSignal) =>
    fetch(appServerBaseUrl + path, {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify(body),
      // The credential in the body is meant for this address alone.
      redirect: 'error',
      ...(signal && { signal }),
    })

  return {
    appServerBaseUrl,
    downloadPage: `${appServerBaseUrl}/download`,

    async post(path, body) {
      try {
        const response = await send(path, body, AbortSignal.timeout(postLimitMs))
        const data = parseJson(await response.text())
        if (response.ok) return { ok: true, data: recordOf(data) }
        const refusal = recordOf(data)
        return {
          ok: false,
          status: response.status,
          reason: textOrNull(refusal.reason) ?? 'http_error',
          message: textOrNull(refusal.message) ?? `HTTP ${response.status}`,
          data: data ?? null,
        }
      } catch (error) {
        return { ok: false, status: 0, reason: 'network_error', message: messageOf(error), data: null }
      }
    },

    async rpc({ credential, fn, params, signal }) {
      const response = await send('/api/runner/rpc', { device_token: credential, fn, params }, signal)
      const text = await response.text()
      const reply = parseJson(text)
      // A page that says that the server is being mended comes as a success too.
      if (response.ok && text && !isRecord(reply)) throw new Error(`the answer to ${fn} could not be parsed`)
      const body = recordOf(reply)
      return {
        ok: response.ok,
        status: response.status,
        data: body.data ?? null,
        reason: textOrNull(body.reason),
        message: textOrNull(body.message),
      }
    },
  }
}

/**
 * What a refused call fails with. A sentence that the service wrote for the user is what they read; the status before it,
 * which the page takes off, says whether it is any use to try again.
 */
export function refusalText(
  { status, reason, message }: Pick<AccountRpcReply, 'status' | 'reason' | 'message'>,
  call: string,
): string {
  if (message && isForTheUser(message)) return `[${status}] ${message}`
  const detail = reason || message
  return `${call}: ${detail ? `${detail} (http ${status})` : `http ${status}`}`
}

/** `data` of a reply whose function says that it worked. */
export function succeeded(reply: AccountRpcReply): JsonRecord | null {
  return reply.ok && isRecord(reply.data) && reply.data.ok === true ? reply.data : null
}
