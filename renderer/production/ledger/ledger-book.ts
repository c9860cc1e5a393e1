import { useEffect, useMemo, useState, useSyncExternalStore } from 'react'
import { chatPd } from '../../../common/staff/desk-roles.ts'
import { createStore } from '../../../common/store.ts'
import { AccountPreference } from '../../kit/account/account-preference.ts'
import { accountArrivals } from '../../kit/account/account-resets.ts'
import { pageTimers } from '../../kit/page-timers.ts'
import { type Preferences, preferences } from '../../kit/saving/preferences.ts'
import {
  currentMonthKey,
  emptyLedger,
  type LedgerWork,
  monthFigures,
  type PdLedger,
  parseLedger,
  rollLedgerMonth,
  withFinishedWork,
  withVoiceCost,
  withWritingCost,
} from './pd-ledger.ts'

const ledgerKeyPrefix = 'kestrelby:pd-ledger:'

/** Older versions kept the chat PD's ledger alone, under a name of its own. */
const legacyChatPdLedgerKey = 'kestrelby:chatpd-ledger'

/**
 * The account's ledgers on this computer, one for each member. Every change begins with what is stored, so that none is
 * lost.
 */
export class LedgerBook {
  readonly #preferences: Preferences
  readonly #now: () => number
  readonly #changes = createStore(0)

  constructor(storage: Preferences, now: () => number) {
    this.#preferences = storage
    this.#now = now
  }

  /** Called after each change of any ledger; returns the function that ends the subscription. */
  readonly subscribe = (listener: () => void): (() => void) => this.#changes.subscribe(listener)

  readonly tellChange = (): void => this.#changes.update((count) => count + 1)

  #placeOf(member: string): AccountPreference {
    return new AccountPreference(ledgerKeyPrefix + member, this.#preferences)
  }

  /** The stored text, which stays the same as long as the ledger does. */
  storedText(member: string): string | null {
    const place = this.#placeOf(member)
    const text = place.read()
    if (member !== chatPd || parseLedger(text)) return text
    const older = new AccountPreference(legacyChatPdLedgerKey, this.#preferences)
    const legacy = older.read()
    if (legacy === null || !parseLedger(legacy)) return text
    place.write(legacy)
    older.remove()
    return legacy
  }

  readLedger(member: string): PdLedger {
    return parseLedger(this.storedText(member)) ?? emptyLedger
  }

  /** A new piece begins. */
  resetPieceCost(member: string): PdLedger {
    return this.#writeLedger(member, { ...this.readLedger(member), pieceUsd: 0, pieceTtsUsd: 0 })
  }

  addPieceUsd(member: string, usd: number): PdLedger {
    return this.#add(member, usd, withWritingCost)
  }

  addPieceTtsUsd(member: string, usd: number): PdLedger {
    return this.#add(member, usd, withVoiceCost)
  }

  recordFinishedWork(member: string, work: LedgerWork): PdLedger {
    return this.#writeLedger(member, withFinishedWork(this.#thisMonth(member), work))
  }

  #add(member: string, usd: number, change: (ledger: PdLedger, usd: number) => PdLedger): PdLedger {
    if (!Number.isFinite(usd) || usd <= 0) return this.readLedger(member)
    return this.#writeLedger(member, change(this.#thisMonth(member), usd))
  }

  #thisMonth(member: string): PdLedger {
    return rollLedgerMonth(this.readLedger(member), this.#now())
  }

  #writeLedger(member: string, ledger: PdLedger): PdLedger {
    this.#placeOf(member).writeJson(ledger)
    this.tellChange()
    return ledger
  }
}

export const ledgerBook = new LedgerBook(preferences, pageTimers.now)
accountArrivals.subscribe(ledgerBook.tellChange)

export function useLedger(member: string): PdLedger {
  const text = useSyncExternalStore(ledgerBook.subscribe, () => ledgerBook.storedText(member))
  return useMemo(() => parseLedger(text) ?? emptyLedger, [text])
}

/** The figures of the present month, which may end while somebody looks at them. */
export function useMonthFigures(member: string): ReturnType<typeof monthFigures> {
  const ledger = useLedger(member)
  const [, setMonth] = useState(() => currentMonthKey(pageTimers.now()))
  useEffect(() => {
    const clock = pageTimers.every(60_000, () => setMonth(currentMonthKey(pageTimers.now())))
    return () => clock.cancel()
  }, [])
  return monthFigures(ledger, pageTimers.now())
}
