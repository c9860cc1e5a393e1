import type { UnderRunToken } from '../../../common/app/run-token.ts'
import type { FoundMaterials } from '../../../common/production/found-materials.ts'
import { isStoppedByUser, stoppedWork } from '../../kit/error-text.ts'
import { taskErrorText } from '../../kit/task-errors.ts'
import { wholePercent } from '../../kit/whole-percent.ts'
import { pictureSource } from '../../production/failures/asked-source.ts'
import {
  completeMediaMatch,
  failMediaMatch,
  noteMediaSearch,
  peekMediaMatch,
  startMediaMatch,
} from '../../production/media-match/media-match.ts'
import { finalLines } from '../final-script.ts'
import type { ScriptSession } from '../script-session.ts'

/** Looks for pictures and clips for the final script. What comes back is kept with the reference. */
export async function findPictures(session: ScriptSession): Promise<void> {
  const { extract, draft, host, bridge, member } = session
  const isStale = session.beginWork()
  const { topText } = draft.get()
  const { jobId } = host.get()
  await keepPictures(session, async (lines, run_token) => {
    const work_dir = await bridge.getDefaultWorkDir(`${member}_${jobId ?? 'draft'}`)
    if (isStale()) throw stoppedWork()
    return bridge.merritMaterials({
      work_dir,
      title: extract.title || topText,
      lines: lines.filter((line) => line.trim()),
      ...(jobId && { job_id: jobId }),
      run_token,
    })
  })
}

/** What was looked for before the page was loaded anew comes to its reopened project, without another search. */
export async function takeUpLeftPictures(session: ScriptSession): Promise<void> {
  const { extract, host, bridge, member, rules } = session
  const { jobId, rmRestoredFrom } = host.get()
  if (!jobId || !rmRestoredFrom || rules.exports !== 'withPictures') return
  const job = { agent_id: member, job_id: jobId }
  const run = await bridge.merritLeftMaterials(job).catch(() => null)
  if (!run || peekMediaMatch(extract)?.status === 'running') return
  const take = async () => {
    const found = await bridge.merritTakeLeftMaterials(job)
    if (!found) throw stoppedWork()
    return found
  }
  await keepPictures(session, take, run)
}

async function keepPictures(
  { extract, draft, runs, timers, member }: ScriptSession,
  search: (lines: readonly string[], run_token: string) => Promise<FoundMaterials>,
  run: UnderRunToken = {},
): Promise<void> {
  const lines = finalLines(draft.get().slots).map(({ text }) => text)
  startMediaMatch(extract, timers.now())
  try {
    const found = await runs.call({
      owner: member,
      job: 'merrit_materials',
      send: (run_token) => search(lines, run_token),
      ...run,
      onNews: ({ percent, detail }) =>
        noteMediaSearch(extract, { percent: wholePercent(percent), detail: typeof detail === 'string' ? detail : '' }),
    })
    completeMediaMatch(extract, found, lines)
  } catch (error) {
    const isStopped = isStoppedByUser(error)
    failMediaMatch(extract, isStopped ? '찾기를 멈췄어요.' : taskErrorText(error, pictureSource(error)).text)
  }
}
