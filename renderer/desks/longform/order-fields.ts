/** What a long video is ordered with beside the desk's link, by the field that keeps it until something came of it. */
export const orderFields = {
  /** A video of their own, in place of a download. */
  sourceFile: 'source-file',
  /** What the episode is to be about. */
  direction: 'direction',
  /** The film that is to be reviewed, by its path. */
  film: 'film',
  /** Link of a review to follow. */
  reference: 'reference',
} as const
