import { brandMarkSvg, svgDataUrl } from '../common/brand/brand-mark.ts'
import { pageTimers } from './kit/page-timers.ts'
import { restMotionWithoutFocus } from './kit/resting-motion.ts'
import { openPageMemory, type StoredMemory } from './kit/saving/page-memory.ts'
import type { Desktop } from './kit/service/desktop-context.ts'
import { mountPage } from './mount-page.tsx'

/** Nothing is drawn before the page remembers. */
export async function openPage(desktop: Desktop, reading: Promise<StoredMemory | null>): Promise<void> {
  const icon = document.createElement('link')
  icon.rel = 'icon'
  icon.href = svgDataUrl(brandMarkSvg)
  document.head.append(icon)

  openPageMemory(await reading, desktop, window.localStorage, pageTimers)
  mountPage(document, desktop)
  restMotionWithoutFocus(window)
}
