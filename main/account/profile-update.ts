/*
 * Saves a changed profile with the account service and returns the session that follows, or a
 * message for the user. The pictures are read first, one after the other, so a bad file ends the
 * update before anything is sent. After the post the returned profile is kept and the session
 * refreshed.
 */
import type { AccountSession, ProfileUpdate } from '../../common/account/account-session.ts'
import { isRecord } from '../../common/json-fields.ts'
import type { Images } from '../platform/platform.ts'
import type { AccountClient } from './account-client.ts'
import { readProfileImage } from './profile-image.ts'
import { normaliseProfile } from './session-record.ts'

export type ProfileUpdateResult =
  { readonly ok: true; readonly state: AccountSession } | { readonly ok: false; readonly message: string }

type ProfileAccount = Pick<AccountClient, 'credential' | 'service' | 'keepProfile' | 'refresh'>

export async function updateProfile(
  change: ProfileUpdate,
  account: ProfileAccount,
  images: Pick<Images, 'convert'>,
): Promise<ProfileUpdateResult> {
  const credential = account.credential()
  if (credential === null) return { ok: false, message: '로그인이 필요해요.' }
  const body: Record<string, unknown> = { device_token: credential }
  if (change.nickname !== undefined) body.nickname = change.nickname
  if (change.companyName !== undefined) body.company_name = change.companyName
  if (change.companySlogan !== undefined) body.company_slogan = change.companySlogan
  for (const [field, path] of [
    ['avatar', change.avatarPath],
    ['logo', change.logoPath],
  ] as const) {
    if (path === undefined) continue
    // An undefined path leaves the field out of the body and a null path sends null for it; only a
    // real path goes on to fill in the data and the MIME type.
    body[`${field}_b64`] = null
    if (path === null) continue
    const image = await readProfileImage(path, images)
    if ('error' in image) return { ok: false, message: image.error }
    body[`${field}_b64`] = image.base64
    body[`${field}_mime`] = image.mime
  }
  const reply = await account.service.post('/api/subscription/profile', body)
  // The credential may have changed while the pictures were read and the post was under way. The
  // answer then belongs to the earlier account and must not be kept as the profile of the present
  // one.
  if (account.credential() !== credential) {
    return { ok: false, message: '계정이 변경되어 프로필 저장을 취소했어요.' }
  }
  if (!reply.ok) return { ok: false, message: reply.message }
  // A page that says that the server is being mended comes as a success, too.
  if (!isRecord(reply.data.profile))
    return { ok: false, message: '서버가 보낸 답을 읽지 못했어요 — 조금 뒤 다시 해 주세요.' }
  account.keepProfile(normaliseProfile(reply.data.profile))
  return { ok: true, state: await account.refresh() }
}
