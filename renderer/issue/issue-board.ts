import { issueLive } from './issue-live.ts'
import { createShortDesk } from './making/short-desk.ts'

/** What lies on the desk for shorts about people. */
export const issueBoard = createShortDesk({ member: 'issuepd', job: 'issue', sender: {}, live: issueLive })
