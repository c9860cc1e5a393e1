import type { ScriptUnderWay } from '../../../common/longform/work-under-way.ts'
import type { Desktop } from '../../kit/desktop-context.ts'
import { ledgerBook } from './ledger-book.ts'

/** Books what a script has cost that the user had stopped before the page was loaded anew. Its desk stays free. */
export async function bookStoppedScript(
  bridge: Pick<Desktop, 'longformScriptOutcome'>,
  { member, run_token }: ScriptUnderWay,
): Promise<void> {
  const ledger = ledgerBook.ofThisAccount()
  const written = await bridge.longformScriptOutcome({ run_token }).catch(() => null)
  if (written?.costUsd) ledger.addPieceUsd(member, written.costUsd)
}
