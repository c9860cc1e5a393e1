import './kit/page.css'
import { desktop } from '../bridge/desktop.ts'

/** What the page remembers is on its way while everything else of the page loads. */
const reading = desktop.pageMemoryRead().catch(() => null)
const { openPage } = await import('./open-page.ts')
// Every name is a request, also one that is not offered yet: that one fails when it is made.
await openPage(desktop as Parameters<typeof openPage>[0], reading)
