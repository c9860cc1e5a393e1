/*
 * Carries one search for materials from its start mark to its outcome, both recorded against the
 * extract. A failed request ends as a recorded error text instead of a rejection, so callers learn
 * of it from the match state.
 */
import type { ReferenceExtract } from '../../../common/production/remake-script.ts'
import type { Desktop } from '../../kit/desktop-context.ts'
import { taskErrorText } from '../../production/failures/task-errors.ts'
import { completeMediaMatch, failMediaMatch, startMediaMatch } from '../../production/media-match/media-match.ts'

interface WantedMaterials {
  readonly extract: ReferenceExtract
  readonly jobId: string | null
  readonly title: string
  readonly lines: readonly string[]
}

/** Looks for pictures and clips for the script. What comes back is kept with the reference, wherever the user is then. */
export async function findMaterials(
  { getDefaultWorkDir, merritMaterials }: Pick<Desktop, 'getDefaultWorkDir' | 'merritMaterials'>,
  { extract, jobId, title, lines }: WantedMaterials,
  now: number,
): Promise<void> {
  startMediaMatch(extract, now)
  try {
    const found = await merritMaterials({
      work_dir: await getDefaultWorkDir(`merrit_${jobId ?? 'draft'}`),
      title,
      lines: lines.filter((line) => line.trim()),
      ...(jobId && { job_id: jobId }),
    })
    // Gets all lines, blank ones included, though only the others were sent: the answer counts the
    // sent lines and has to be laid back on the script's own positions.
    completeMediaMatch(extract, found, lines)
  } catch (error) {
    failMediaMatch(extract, taskErrorText(error).text)
  }
}
