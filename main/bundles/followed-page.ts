import type { AppWindow } from '../platform/platform.ts'

type Page = Pick<AppWindow, 'onNavigated' | 'onPageGone' | 'onDisconnected' | 'onClosed'>

/** How often each window has lost its page. */
const pages = new WeakMap<Page, { losses: number }>()

/**
 * Tells whether the window's page still waits for what it asks now: another one knows nothing of it, nor does this one get an
 * answer once its connection has broken. A page that has crashed is gone before the next one is loaded, and one whose window
 * was closed for good.
 */
export function followPage(window: Page): () => boolean {
  const page = pages.get(window) ?? { losses: 0 }
  if (!pages.has(window)) {
    pages.set(window, page)
    const lose = () => {
      page.losses += 1
    }
    window.onNavigated(lose)
    window.onPageGone(lose)
    window.onDisconnected(lose)
    window.onClosed(lose)
  }
  const { losses } = page
  return () => page.losses === losses
}
