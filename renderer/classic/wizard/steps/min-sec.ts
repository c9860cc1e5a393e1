import { twoDigits } from '../../../../common/local-time-stamps.ts'

/** "1:15"; "0:00" for nothing. */
export const formatMinSec = (seconds: number): string =>
  `${Math.floor(seconds / 60)}:${twoDigits(Math.floor(seconds % 60))}`
