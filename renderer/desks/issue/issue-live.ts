import { createLiveState } from '../../production/progress/live-states.ts'

/** How the person-issue desk's work stands. */
export const issueLive = createLiveState('issue-live')
