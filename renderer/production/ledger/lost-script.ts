import { recordOf } from '../../../common/json-fields.ts'
import { number } from '../../../common/json-shape.ts'
import { keepNewest } from '../../../common/keep-newest.ts'
import { AccountPreference } from '../../kit/account-preference.ts'
import { ledgerBook } from './ledger-book.ts'

/** What the ledger has of each project's scripts. */
const bookedProjects = new AccountPreference('kestrelby:booked-scripts')
const mostKept = 200

const bookedFor = (projectId: string) => number(recordOf(bookedProjects.readJson())[projectId])

/** The ledger has it already: what a project says of its scripts' cost includes it. */
export function noteBookedScript(projectId: string | null, usd: number): void {
  if (!projectId || !(usd > 0)) return
  const total = bookedFor(projectId) + usd
  const booked = new Map(Object.entries(recordOf(bookedProjects.readJson())))
  booked.delete(projectId)
  booked.set(projectId, total)
  keepNewest(booked, mostKept)
  bookedProjects.writeJson(Object.fromEntries(booked))
}

/**
 * Books what a script has cost whose end the application did not live to see. The project holds what all its scripts have
 * cost, and says that some is missing until an assembly has begun, which may be refused.
 */
export function bookLostScript(member: string, projectId: string | null, usdOfAll: number): void {
  const missing = projectId ? usdOfAll - bookedFor(projectId) : 0
  // Sums of dollars differ by a hair.
  if (!(missing > 0.000_001)) return
  noteBookedScript(projectId, missing)
  ledgerBook.addPieceUsd(member, missing)
}
