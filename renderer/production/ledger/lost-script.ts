import { textsOf } from '../../../common/json-fields.ts'
import { AccountPreference } from '../../kit/account-preference.ts'
import { ledgerBook } from './ledger-book.ts'

const bookedProjects = new AccountPreference('kestrelby:booked-scripts')
const mostKept = 200

/**
 * Books what a script has cost whose end the application did not live to see. The project says that its cost is missing
 * until an assembly has begun, which may be refused, so what is booked is remembered here.
 */
export function bookLostScript(member: string, projectId: string | null, usd: number): void {
  const booked = textsOf(bookedProjects.readJson())
  if (!projectId || !(usd > 0) || booked.includes(projectId)) return
  bookedProjects.writeJson([projectId, ...booked].slice(0, mostKept))
  ledgerBook.addPieceUsd(member, usd)
}
