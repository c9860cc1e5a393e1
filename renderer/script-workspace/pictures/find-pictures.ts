import { isStoppedByUser, stoppedWork } from '../../kit/texts/error-text.ts'
import { taskErrorText } from '../../kit/texts/task-errors.ts'
import { wholePercent } from '../../kit/texts/whole-percent.ts'
import { giveOrder, type OrderTask, type OrderWays } from '../../office/actions/orders.ts'
import { pictureSource } from '../../production/failures/asked-source.ts'
import {
  completeMediaMatch,
  failMediaMatch,
  noteMediaSearch,
  peekMediaMatch,
  startMediaMatch,
} from '../../production/media-match/media-match.ts'
import { finalLines } from '../final-script.ts'
import { deskScript, type ScriptSession } from '../script-session.ts'

/** Looks for pictures and clips for the final script. What comes back is kept with the reference. */
export function findPictures({ context, member }: ScriptSession): Promise<void> {
  return giveOrder(context, picturesOrder, member, {})
}

const cutOffText = '앱이 꺼지면서 찾기가 멈췄어요 — 다시 찾아 주세요.'

export const picturesOrder: OrderWays<'pictures'> = {
  kind: 'pictures',
  isInProject: true,
  carryOut: async (_context, task) => {
    const session = deskScript(task.member)
    if (session) await search(session, task)
  },
  cutOff: (_context, { member }) => {
    const session = deskScript(member)
    // Pictures that were found before are still offered, as is another search.
    if (!session || peekMediaMatch(session.extract)?.items.length) return
    failMediaMatch(session.extract, cutOffText)
    session.host.get().onTo('export')
  },
}

async function search(session: ScriptSession, task: OrderTask<'pictures'>): Promise<void> {
  const { extract, draft, host, bridge, runs, member } = session
  const isStale = session.beginWork()
  const { slots, topText } = draft.get()
  const { jobId, stage, onTo } = host.get()
  // A reopened project shows its script first.
  if (stage !== 'export') onTo('export')
  const lines = finalLines(slots).map(({ text }) => text)
  startMediaMatch(extract, task.startedAt)
  try {
    const found = await runs.call({
      owner: member,
      job: 'merrit_materials',
      order: task.id,
      send: async (run_token) => {
        const work_dir = await bridge.getDefaultWorkDir(`${member}_${jobId ?? 'draft'}`)
        if (isStale()) throw stoppedWork()
        return bridge.merritMaterials({
          work_dir,
          title: extract.title || topText,
          lines: lines.filter((line) => line.trim()),
          ...(jobId && { job_id: jobId }),
          run_token,
        })
      },
      onNews: ({ percent, detail }) =>
        noteMediaSearch(extract, { percent: wholePercent(percent), detail: typeof detail === 'string' ? detail : '' }),
    })
    completeMediaMatch(extract, found, lines)
  } catch (error) {
    const isStopped = isStoppedByUser(error)
    failMediaMatch(extract, isStopped ? '찾기를 멈췄어요.' : taskErrorText(error, pictureSource(error)).text)
  }
}
