import './kit/page.css'
import { desktop } from '../bridge/desktop.ts'
import { brandMarkSvg, svgDataUrl } from '../common/brand/brand-mark.ts'
import type { Desktop } from './kit/desktop-context.ts'
import { bringBackPreferences, copyPreferences } from './kit/lasting-preferences.ts'
import { pageTimers } from './kit/page-timers.ts'
import { restMotionWithoutFocus } from './kit/resting-motion.ts'
import { mountPage } from './mount-page.tsx'

const icon = document.createElement('link')
icon.rel = 'icon'
icon.href = svgDataUrl(brandMarkSvg)
document.head.append(icon)

// Every name is a request, also one that is not offered yet: that one fails when it is made.
const service = desktop as Desktop
if (await bringBackPreferences(service)) location.reload()
else {
  mountPage(document, service)
  copyPreferences(service, pageTimers)
  restMotionWithoutFocus(window)
}
