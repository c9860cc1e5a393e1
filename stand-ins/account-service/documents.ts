import { recordOf } from '../../common/json-fields.ts'
import type { AccountFunction } from './functions.ts'

/**
 * Documents that several computers of one account share. A change names the version it was made from; one made from an
 * older version is refused with the newer one.
 */
const sharedDocument = (area: string): Readonly<Record<string, AccountFunction>> => ({
  [`${area}_get`]: ({ account }) => ({ ok: true, doc: account.documents[area] ?? null }),
  [`${area}_put`]: ({ account, params, now }) => {
    const { base_updated_at: base, ...content } = recordOf(params.p_doc)
    const current = account.documents[area] ?? null
    if ((current?.updated_at ?? null) !== (base ?? null)) return { ok: false, reason: 'stale', doc: current }
    // Two changes within a millisecond are still two versions.
    const earliest = current ? Date.parse(current.updated_at) + 1 : 0
    const updated_at = new Date(Math.max(now.getTime(), earliest)).toISOString()
    account.documents[area] = { ...content, updated_at }
    return { ok: true, updated_at }
  },
})

export const documentFunctions: Readonly<Record<string, AccountFunction>> = {
  ...sharedDocument('chatpd_memory'),
  ...sharedDocument('pobbin_presets'),
}
