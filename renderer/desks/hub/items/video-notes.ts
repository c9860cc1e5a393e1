import { recordOf } from '../../../../common/json-fields.ts'
import { AccountPreference } from '../../../kit/account/account-preference.ts'
import { registerAccountReset } from '../../../kit/account/account-resets.ts'

/** What the user has written beside collected videos. The account service keeps no notes on them; this computer does. */

const kept = new AccountPreference('kestrelby:video-notes')
/** Those of the account whose work is shown; null until they have been read. */
let notes: ReadonlyMap<string, string> | null = null
registerAccountReset('video-notes', () => {
  notes = null
})

function known(): ReadonlyMap<string, string> {
  notes ??= new Map(
    Object.entries(recordOf(kept.readJson())).flatMap(([id, note]) => (typeof note === 'string' ? [[id, note]] : [])),
  )
  return notes
}

export const videoNote = (videoId: string): string => known().get(videoId) ?? ''

export function keepVideoNote(videoId: string, note: string): void {
  const next = new Map(known())
  if (note === '') next.delete(videoId)
  else next.set(videoId, note)
  notes = next
  kept.writeJson(Object.fromEntries(next))
}
