import { showToast } from '../notices/toast.tsx'
import { failureSentence } from '../texts/task-errors.ts'
import type { Desktop } from './desktop-context.ts'

/** Opens an address in the user's own browser, or says why it can't be. */
export function openLink(desktop: Pick<Desktop, 'searchOpenExternal'>, address: string): void {
  tellIfNotOpened(desktop.searchOpenExternal(address))
}

/** For pages whose address only the service process knows. */
export function tellIfNotOpened(opening: Promise<unknown>): void {
  opening.catch((failure: unknown) => {
    showToast({ kind: 'error', text: failureSentence(failure, 'computer', '브라우저를 열지 못했어요.') })
  })
}
