import { useMemo } from 'react'
import { recordOf } from '../../common/json-fields.ts'
import { createStore } from '../../common/store.ts'
import { AccountPreference } from './account-preference.ts'
import { accountArrivals, accountScope, isSignedOut, registerAccountReset } from './account-resets.ts'
import { useStore } from './use-store.ts'

/** Where a text is typed: at whose desk or in which room, and into which field there. */
export interface TextPlace {
  readonly desk: string
  readonly field: string
}

type Texts = ReadonlyMap<string, string>

const kept = new AccountPreference('kestrelby:unfinished-texts')
const longestKept = 200_000
/** Those of one account; null until they have been read. */
let texts: { readonly of: string; readonly all: Texts } | null = null
/** What was typed while nobody was signed in, for whoever signs in. */
let typedBefore: Texts = new Map()
const changes = createStore(0)

/** The account finds them again when it comes back; nobody else sees them. */
registerAccountReset('unfinished-texts', () => {
  typedBefore = isSignedOut() ? known() : new Map()
  if (typedBefore.size > 0) kept.remove()
  texts = null
  changes.update((count) => count + 1)
})

// What a field on the screen shows is its account's only from here on.
accountArrivals.subscribe(() => changes.update((count) => count + 1))

const keyOf = ({ desk, field }: TextPlace): string => `${desk} ${field}`

function known(): Texts {
  const account = accountScope()
  // A field that is still on screen reads its text once more while its account leaves.
  if (texts?.of === account) return texts.all
  const own = Object.entries(recordOf(kept.readJson())).flatMap(([key, text]): [string, string][] =>
    typeof text === 'string' ? [[key, text]] : [],
  )
  const all = new Map([...own, ...(isSignedOut() ? [] : typedBefore)])
  if (typedBefore.size > 0 && !isSignedOut()) store(all)
  texts = { of: account, all }
  return all
}

/** What no storage takes is still there as long as the window is. */
function store(all: Texts): void {
  kept.writeJson(Object.fromEntries([...all].filter(([, { length }]) => length <= longestKept)))
}

/** What the user has typed there and nobody has taken yet; it outlives its screen, the page and the application. */
export const unfinishedText = (place: TextPlace): string => known().get(keyOf(place)) ?? ''

export function keepText(place: TextPlace, text: string): void {
  const next = new Map(known())
  if (text === '') next.delete(keyOf(place))
  else next.set(keyOf(place), text)
  texts = { of: accountScope(), all: next }
  store(next)
  changes.update((count) => count + 1)
}

/** The text has been taken. What has been typed since stays. */
export function textTaken(place: TextPlace, sent: string): void {
  if (unfinishedText(place) === sent) keepText(place, '')
}

export interface UnfinishedText {
  readonly text: string
  readonly type: (text: string) => void
  /** To be called once somebody has taken what was sent. */
  readonly taken: (sent: string) => void
}

/** A field whose text belongs to the user, not to the screen. Never for keys and passwords. */
export function useUnfinishedText(desk: string, field: string): UnfinishedText {
  const place = useMemo(() => ({ desk, field }), [desk, field])
  const text = useStore({ get: () => unfinishedText(place), subscribe: changes.subscribe })
  return useMemo(
    () => ({ text, type: (next) => keepText(place, next), taken: (sent) => textTaken(place, sent) }),
    [text, place],
  )
}
