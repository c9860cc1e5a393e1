import type { MemberId } from './member-ids.ts'

/** Members whom the office sends the user to for one thing. */

/** Keeps the user's films, and finds where a clip comes from. */
export const archiveManager = 'nolwen' satisfies MemberId
/** Takes the keys of other services. */
export const keyKeeper = 'hadric' satisfies MemberId
/** Makes long videos in a conversation. */
export const chatPd = 'kembo' satisfies MemberId
/** Makes long videos out of foreigners' vlogs. */
export const longformPd = 'marlo' satisfies MemberId
/** Makes film reviews. */
export const reviewPd = 'teodin' satisfies MemberId
/** Watches channels for the user. */
export const channelWatcher = 'kivra' satisfies MemberId
