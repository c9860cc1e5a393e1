import type { LongformUnderWay } from '../../../../common/longform/work-under-way.ts'
import type { DeskContext } from '../../../office/actions/desk-context.ts'
import { bookStoppedScript } from '../../../production/ledger/stopped-script.ts'
import { joinReview } from '../review/produce-review.ts'
import { joinAssembly } from './assemble-longform.ts'
import { joinWriting } from './write-longform.ts'

export function joinWork(context: DeskContext, work: LongformUnderWay): Promise<void> {
  if (work.kind === 'review') return joinReview(context, work)
  if (work.kind === 'script' && work.isStopped) return bookStoppedScript(context.bridge, work)
  return work.kind === 'script' ? joinWriting(context, work) : joinAssembly(context, work)
}
