import type { LongformUnderWay } from '../../../../common/longform/work-under-way.ts'
import type { DeskContext } from '../../../office/actions/desk-context.ts'
import { bookStoppedScript } from '../../../production/ledger/stopped-script.ts'
import { joinChatAssembly } from './assemble-piece.ts'
import { joinChatScript } from './write-piece.ts'

export async function joinChatWork(context: DeskContext, work: LongformUnderWay): Promise<void> {
  if (work.kind === 'script' && work.isStopped) await bookStoppedScript(context.bridge, work)
  else if (work.kind === 'script') await joinChatScript(context, work)
  if (work.kind === 'assembly') await joinChatAssembly(context, work)
}
