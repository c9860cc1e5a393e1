import { createShortDesk } from '../../retelling/short-desk.ts'
import { issueLive } from './issue-live.ts'

/** What lies on the desk for shorts about people. */
export const issueBoard = createShortDesk({ member: 'issuepd', job: 'issue', sender: {}, live: issueLive }, 'arlith')
