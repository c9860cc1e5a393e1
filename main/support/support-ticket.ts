/*
 * Trades the account's credential for a ticket at the account service, and turns each way this can
 * fail into a reason code with a sentence for the user.
 */
import type { AccountClient } from '../account/account-client.ts'

export type SupportTicket =
  | { readonly ok: true; readonly ticket: string }
  | { readonly ok: false; readonly reason: string; readonly message: string }

const ticketMaxLength = 4_096
const ticketForm = /^[\w-]+\.[\w-]+\.[\w-]+$/

/** A one-time ticket by which the support site knows the account. */
export async function fetchSupportTicket(
  account: Pick<AccountClient, 'credential' | 'service' | 'session'>,
): Promise<SupportTicket> {
  const credential = account.credential()
  if (credential === null) {
    return { ok: false, reason: 'signed_out', message: '앱에 로그인한 뒤 보낼 수 있어요.' }
  }
  const reply = await account.service.post('/api/subscription/support-ticket', {
    device_token: credential,
    device_id: account.session().device_id,
  })
  if (!reply.ok) {
    const { status, reason, message } = reply
    if (status === 0) return { ok: false, reason, message: '서버에 연결하지 못했어요.' }
    // A 500 that brings a reason of its own passes its message on; a 404, or the bare reason
    // `http_error`, gets the fixed sentence below.
    if (status !== 404 && reason !== 'http_error') return { ok: false, reason, message }
    return { ok: false, reason, message: '앱에서 바로 보내는 기능을 서버가 아직 준비하지 못했어요.' }
  }
  const { ticket } = reply.data
  // Three parts joined by dots are required, so "a.b.c" passes while "a.b" and "a.b.c.d" are
  // refused.
  if (typeof ticket !== 'string' || ticket.length > ticketMaxLength || !ticketForm.test(ticket)) {
    return { ok: false, reason: 'invalid_response', message: '고객지원 입장권을 받지 못했어요.' }
  }
  return { ok: true, ticket }
}
