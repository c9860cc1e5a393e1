import { createRoot } from 'react-dom/client'
import { AppRoot } from './app-root.tsx'
import { ConfirmProvider } from './kit/dialogs/confirm.tsx'
import { PromptProvider } from './kit/dialogs/prompt.tsx'
import { pageErrorReporter, watchPageErrors } from './kit/page-errors.ts'
import { pageTimers } from './kit/page-timers.ts'
import { dropStraySecondPresses } from './kit/second-press.ts'
import { type Desktop, DesktopContext } from './kit/service/desktop-context.ts'
import { AccountStore } from './shell/account-store.ts'
import { RenderErrorBoundary } from './shell/render-error-boundary.tsx'
import { ZoomIsland } from './shell/zoom-island.tsx'

/** Builds the page: the screens, and beside them what stays in reach whatever they show. */
export function mountPage(page: Document, desktop: Desktop): void {
  const reportError = pageErrorReporter(desktop)
  watchPageErrors(window, reportError)
  dropStraySecondPresses(page)

  const element = page.getElementById('root')
  if (!element) throw new Error('#root not found')

  const accounts = new AccountStore()
  accounts.follow(desktop, pageTimers)

  createRoot(element).render(
    <DesktopContext value={desktop}>
      <RenderErrorBoundary reportError={reportError}>
        <ConfirmProvider>
          <PromptProvider>
            <AppRoot accounts={accounts} />
          </PromptProvider>
        </ConfirmProvider>
        <ZoomIsland />
      </RenderErrorBoundary>
    </DesktopContext>,
  )
}
