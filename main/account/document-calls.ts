import { isRecord, type JsonRecord } from '../../common/json-fields.ts'
import { type AccountService, refusalText } from './account-service.ts'

/**
 * Documents that follow an account from computer to computer: read whole, and written against the version they were made
 * from. `topic` begins the text of every failure.
 */
export function documentCaller(
  service: Pick<AccountService, 'rpc'>,
  credential: string,
  { topic, timeoutMs }: { readonly topic: string; readonly timeoutMs: number },
): (fn: string, params: JsonRecord) => Promise<JsonRecord> {
  return async (fn, params) => {
    const reply = await service.rpc({ credential, fn, params, signal: AbortSignal.timeout(timeoutMs) })
    if (!reply.ok) throw new Error(refusalText(reply, `${topic} ${fn}`))
    if (!isRecord(reply.data)) throw new Error(`${topic} ${fn}: 빈 응답`)
    return reply.data
  }
}
