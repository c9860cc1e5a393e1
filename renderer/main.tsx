import './kit/page.css'
import { desktop } from '../bridge/desktop.ts'
import { brandMarkSvg, svgDataUrl } from '../common/brand/brand-mark.ts'
import type { Desktop } from './kit/desktop-context.ts'
import { openPageMemory } from './kit/page-memory.ts'
import { pageTimers } from './kit/page-timers.ts'
import { restMotionWithoutFocus } from './kit/resting-motion.ts'
import { mountPage } from './mount-page.tsx'

const icon = document.createElement('link')
icon.rel = 'icon'
icon.href = svgDataUrl(brandMarkSvg)
document.head.append(icon)

// Every name is a request, also one that is not offered yet: that one fails when it is made.
const service = desktop as Desktop
await openPageMemory(service, window.localStorage, pageTimers)
mountPage(document, service)
restMotionWithoutFocus(window)
