/** What the user may give along with a link, by the field that keeps it until a script has been written. */
export const orderFields = {
  /** A video of their own, in place of a download. */
  sourceFile: 'source-file',
  /** What the episode is to be about. */
  direction: 'direction',
} as const
