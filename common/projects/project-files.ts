export const longformSourceFile = 'vlog_source_h264.mp4'

/** What the files of a project folder are called, by the part they play. Folders are recognised and moved by these names. */
export const projectFileNames = {
  narration: ['나레이션_자막.txt'],
  plan: ['plan_final.json', 'plan.json'],
  meta: ['meta.json'],
  source: [longformSourceFile],
  packaging: ['packaging.json'],
  thumbs: ['thumbs.json'],
} as const satisfies Readonly<Record<string, readonly string[]>>

export type ProjectFileRole = keyof typeof projectFileNames

const projectFileNamePatterns = {
  thumbnail: /^thumbnail(_\d{1,3})?\.png$/,
  packaging: /^packaging\.json$/,
  sourceFile: /^vlog_source_h264\.mp4$/,
} as const

/**
 * The value when it is the bare name of such a file, else null. Manifests name files of their folder only so: whatever a
 * damaged or foreign manifest holds, it can't point outside.
 */
export function isProjectFileName(pattern: keyof typeof projectFileNamePatterns, value: unknown): string | null {
  return typeof value === 'string' && projectFileNamePatterns[pattern].test(value) ? value : null
}
