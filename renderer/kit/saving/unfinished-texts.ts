import { useMemo } from 'react'
import { parseJson, recordOf } from '../../../common/json-fields.ts'
import { accountArrivals, isSignedOut, onAccountDeparture } from '../account/account-resets.ts'
import { useStore } from '../use-store.ts'
import { setting } from './setting.ts'

/** Where a text is typed: at whose desk or for which piece of work, and into which field there. */
export interface TextPlace {
  readonly desk: string
  readonly field: string
}

type Texts = Readonly<Record<string, string>>

/** The account finds them again when it comes back; nobody else sees them. */
const texts = setting<Texts>('kestrelby:unfinished-texts', {
  whose: 'account',
  read: (stored) =>
    Object.fromEntries(
      Object.entries(recordOf(parseJson(stored ?? ''))).flatMap(([key, text]) =>
        typeof text === 'string' ? [[key, text]] : [],
      ),
    ),
  write: JSON.stringify,
})

/** What was typed while nobody was signed in, for whoever signs in. */
let typedBefore: Texts = {}
onAccountDeparture(() => {
  if (!isSignedOut()) return
  typedBefore = texts.get()
  texts.set({})
})
accountArrivals.subscribe(() => {
  if (!isSignedOut()) texts.set({ ...texts.get(), ...typedBefore })
  typedBefore = {}
})

const keyOf = ({ desk, field }: TextPlace): string => `${desk} ${field}`

/** What the user has typed there and nobody has taken yet; it outlives its screen, the page and the application. */
export const unfinishedText = (place: TextPlace): string => texts.get()[keyOf(place)] ?? ''

export function keepText(place: TextPlace, text: string): void {
  const { [keyOf(place)]: _, ...others } = texts.get()
  texts.set(text === '' ? others : { ...others, [keyOf(place)]: text })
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
  const text = useStore(texts, (all) => all[keyOf(place)] ?? '')
  return useMemo(
    () => ({ text, type: (next) => keepText(place, next), taken: (sent) => textTaken(place, sent) }),
    [text, place],
  )
}
