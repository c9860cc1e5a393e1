import type { LongformUnderWay } from '../../../../common/longform/work-under-way.ts'
import type { DeskContext } from '../../../office/actions/desk-context.ts'
import { joinChatAssembly } from './assemble-piece.ts'
import { joinChatScript } from './write-piece.ts'

export async function joinChatWork(context: DeskContext, work: LongformUnderWay): Promise<void> {
  if (work.kind === 'script') await joinChatScript(context, work)
  if (work.kind === 'assembly') await joinChatAssembly(context, work)
}
