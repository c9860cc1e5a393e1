/** Reads from a file's name which series it is an episode of. */

export function stripExtension(name: string): string {
  return name.replace(/\.[a-z0-9]{2,5}$/i, '')
}

/** What may stand between a title and its episode. */
const gap = String.raw`\s*[.\-_[(]?\s*`

/** The ways in which episodes are counted. A kind that comes first counts more than one that stands further left. */
const episodeMarks: readonly RegExp[] = [
  // 제12화, 3회, 2부
  new RegExp(String.raw`${gap}(?:제\s*)?\d{1,3}\s*[화회부](?![가-힣])`),
  // S01E02
  new RegExp(String.raw`${gap}s\d{1,2}\s*e\d{1,3}\b`, 'i'),
  // E3, Ep. 12, DramaEP3; not the end of "Home 2"
  new RegExp(String.raw`${gap}(?:(?<![A-Z])E|(?<![A-Za-z])e)[Pp]?\s*\.?\s*\d{1,3}\b`),
  // 18기, 2시즌
  new RegExp(String.raw`${gap}\d{1,3}\s*(?:기|시즌)(?![가-힣])`),
]

/** The name without its ending, and without the episode and what follows it. */
export function seriesTitle(fileName: string): string {
  const name = stripExtension(fileName)
  const end = episodeMarks.map((mark) => name.search(mark)).find((place) => place > 0)
  const title = name.slice(0, end).replace(/[\s._\-[(]+$/, '')
  return title.trim() || name
}
