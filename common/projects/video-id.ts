/** The ways in which the video platform's addresses carry a video's id, the surest first. */
const idPatterns = [/[?&]v=/, /youtu\.be\//, /\/shorts\//, /\/embed\//, /\/live\//].map(
  (lead) => new RegExp(`${lead.source}([\\w-]{11})(?![\\w-])`),
)

/** The source video of a project, as it stands in manifests and in the list of recent projects. */
export function videoIdFromUrl(address: string): string | null {
  for (const pattern of idPatterns) {
    const id = pattern.exec(address)?.[1]
    if (id !== undefined) return id
  }
  return null
}
