/*
 * Changes an account's profile and serves the pictures that came with it. An uploaded picture is
 * kept on the account as base64 text under an id made from its own hash, while the profile holds
 * only the path. The full address is put together when a profile is handed out.
 */
import { createHash } from 'node:crypto'
import type { AccountProfile } from '../../common/account/account-session.ts'
import { type JsonRecord, textOrNull } from '../../common/json-fields.ts'
import type { StandInAccount } from './accounts.ts'
import { type Exchange, Refusal } from './exchange.ts'

export function changeProfile(account: StandInAccount, body: JsonRecord): void {
  // A field missing from the body keeps its value. One sent as null or blanks becomes null, since
  // `||` turns the empty rest into null.
  const text = (field: 'nickname' | 'company_name' | 'company_slogan') =>
    field in body ? textOrNull(body[field])?.trim() || null : account.profile[field]
  const picture = (name: 'avatar' | 'logo'): string | null => {
    const data = body[`${name}_b64`]
    if (data === undefined) return account.profile[`${name}_url`]
    if (data === null) return null
    if (typeof data !== 'string') throw new Refusal(400, 'bad_image', '이미지를 읽지 못했어요.')
    // The id depends only on the base64 text, so the same picture sent twice takes one entry and a
    // changed one gets a new path. The long cache time in sendPicture relies on that.
    const id = createHash('sha256').update(data).digest('hex').slice(0, 16)
    account.pictures[id] = { mime: String(body[`${name}_mime`]), data }
    return `/pictures/${id}`
  }
  // The new object is complete before it is assigned, so a refused picture leaves the old profile
  // as it was.
  account.profile = {
    nickname: text('nickname'),
    company_name: text('company_name'),
    company_slogan: text('company_slogan'),
    avatar_url: picture('avatar'),
    logo_url: picture('logo'),
  }
}

/** Pictures are kept by path, since the port may be another one in the next run. */
export function profileWithAddresses(profile: AccountProfile, baseUrl: string): AccountProfile {
  const address = (path: string | null) => path && baseUrl + path
  return { ...profile, avatar_url: address(profile.avatar_url), logo_url: address(profile.logo_url) }
}

export function sendPicture(accounts: readonly StandInAccount[], { url, response }: Exchange): void {
  const id = url.pathname.slice('/pictures/'.length)
  // The path names no account, so all of them are searched.
  const picture = accounts.map(({ pictures }) => pictures[id]).find((found) => found !== undefined)
  if (!picture) throw new Refusal(404, 'not_found')
  response.writeHead(200, { 'content-type': picture.mime, 'cache-control': 'max-age=31536000, immutable' })
  response.end(Buffer.from(picture.data, 'base64'))
}
