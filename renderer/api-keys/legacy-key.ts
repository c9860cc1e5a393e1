import type { Desktop } from '../kit/service/desktop-context.ts'

/** Where the service process keeps a key, and where earlier versions kept it: in the page's storage, in plain text. */
export interface KeyPlaces {
  readonly legacyEntry: string | undefined
  readonly savedKind: string
  readonly read: () => Promise<string | null>
  readonly store: (key: string) => Promise<unknown>
}

/** The handle of a saved key, or an empty text. A key of an earlier version moves to the service first. */
export async function readSavedKey(
  desktop: Pick<Desktop, 'isSavedKeyLocked'>,
  { legacyEntry, savedKind, read, store }: KeyPlaces,
): Promise<string> {
  const legacy = legacyEntry ? window.localStorage.getItem(legacyEntry) : null
  let key = await read()
  // A newer one is stored, only not to be opened now.
  if (!key && legacy && (await desktop.isSavedKeyLocked(savedKind))) return ''
  if (!key && legacy) {
    await store(legacy)
    key = (await read()) ?? legacy
  }
  if (legacyEntry && legacy !== null) window.localStorage.removeItem(legacyEntry)
  return key ?? ''
}
