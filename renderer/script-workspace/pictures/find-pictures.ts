import { isStoppedByUser, stoppedWork } from '../../kit/error-text.ts'
import { taskErrorText } from '../../kit/task-errors.ts'
import { wholePercent } from '../../kit/whole-percent.ts'
import { pictureSource } from '../../production/failures/asked-source.ts'
import {
  completeMediaMatch,
  failMediaMatch,
  noteMediaSearch,
  startMediaMatch,
} from '../../production/media-match/media-match.ts'
import { finalLines } from '../final-script.ts'
import type { ScriptSession } from '../script-session.ts'

/** Looks for pictures and clips for the final script. What comes back is kept with the reference. */
export async function findPictures(session: ScriptSession): Promise<void> {
  const { extract, draft, host, bridge, runs, timers, member } = session
  const isStale = session.beginWork()
  const { slots, topText } = draft.get()
  const { jobId } = host.get()
  const lines = finalLines(slots).map(({ text }) => text)
  startMediaMatch(extract, timers.now())
  try {
    const work_dir = await bridge.getDefaultWorkDir(`${member}_${jobId ?? 'draft'}`)
    if (isStale()) throw stoppedWork()
    const found = await runs.call({
      owner: member,
      job: 'merrit_materials',
      send: (run_token) =>
        bridge.merritMaterials({
          work_dir,
          title: extract.title || topText,
          lines: lines.filter((line) => line.trim()),
          ...(jobId && { job_id: jobId }),
          run_token,
        }),
      onNews: ({ percent, detail }) =>
        noteMediaSearch(extract, { percent: wholePercent(percent), detail: typeof detail === 'string' ? detail : '' }),
    })
    completeMediaMatch(extract, found, lines)
  } catch (error) {
    const isStopped = isStoppedByUser(error)
    failMediaMatch(extract, isStopped ? '찾기를 멈췄어요.' : taskErrorText(error, pictureSource(error)).text)
  }
}
