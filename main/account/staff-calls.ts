import type { JsonRecord } from '../../common/json-fields.ts'
import type { Account } from '../app-core/core.ts'
import { refusalText } from './account-service.ts'

/** Calls a staff function of the account service and returns its data as it stands. Fails with a text for the log. */
export async function callStaffRpc(
  account: Pick<Account, 'deviceCredential' | 'service'>,
  fn: string,
  params: JsonRecord,
): Promise<unknown> {
  const credential = await account.deviceCredential()
  const reply = await account.service.rpc({ credential, fn, params })
  if (!reply.ok) throw new Error(refusalText(reply, `staff ${fn}`))
  if (!reply.data) throw new Error(`staff ${fn}: empty response`)
  return reply.data
}
