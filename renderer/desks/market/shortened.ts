const longestProblem = 60

/** A problem's sentence as a line has room for it. */
export const shortened = (text: string): string =>
  text.length > longestProblem ? `${text.slice(0, longestProblem)}…` : text
