import type { ShortWorkFacts } from '../../../common/issue/issue-orders.ts'
import { patchStore } from '../../../common/store.ts'
import type { DeskContext } from '../../office/actions/desk-context.ts'
import { giveOrder, type OrderWays } from '../../office/actions/orders.ts'
import type { ShortKind } from '../short-kind.ts'
import { findPhotos } from './find-material.ts'
import { makeShort } from './make-short.ts'

/** Has the member do something long with the short on their desk. */
export function orderWork(
  context: DeskContext,
  kind: ShortKind,
  work: ShortWorkFacts['work'],
  more: Partial<ShortWorkFacts> = {},
): Promise<void> {
  return giveOrder(
    context,
    shortWorkOrder(() => kind),
    kind.desk.member,
    { work, scene: null, gone: [], ...more },
  )
}

/** How such orders are carried out by each member. */
export const shortWorkOrder = (kindOf: (member: string) => ShortKind): OrderWays<'shortWork'> => ({
  kind: 'shortWork',
  isInProject: true,
  carryOut: async (context, task) => {
    const kind = kindOf(task.member)
    const { desk, research, changeScene } = kind
    switch (task.facts.work) {
      case 'research':
        return research(context, desk, task)
      case 'photos':
        return findPhotos(context, desk, task)
      case 'scene':
        return changeScene?.(context, desk, task)
      case 'export':
        return makeShort(context, kind, task)
    }
  },
  cutOff: (_context, { member, facts }) => {
    const { work, scene } = facts
    const { board } = kindOf(member).desk
    if (scene) {
      const cutOff = `앱이 꺼지면서 ${scene.unit + 1}번 장면 바꾸기가 멈췄어요 — 장면은 그대로예요.`
      patchStore(board, { warnScenes: [...board.get().warnScenes, cutOff] })
      return
    }
    const isExport = work === 'export'
    patchStore(board, {
      stall: { kind: isExport ? 'export' : 'research', detail: null },
      exportOutcome: isExport ? 'failed' : 'none',
      error: null,
    })
  },
})
