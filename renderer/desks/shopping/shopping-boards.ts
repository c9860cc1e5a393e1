import { createShortDesk, type ShortDesk } from '../../retelling/short-desk.ts'
import { type ShoppingMember, shoppingLive, shoppingMemberParam } from './shopping-desks.ts'

function boardOf(member: ShoppingMember, job: ShortDesk['job']): ShortDesk {
  const sender = { family: 'shopping', ...shoppingMemberParam(member) } as const
  return createShortDesk({ member, job, sender, live: shoppingLive[member] }, 'reference')
}

/** What lies on each shopping desk. It lives as long as the window. */
export const shoppingBoards: Readonly<Record<ShoppingMember, ShortDesk>> = {
  shoppd: boardOf('shoppd', 'shopping'),
  shoppd2: boardOf('shoppd2', 'shopping2'),
}
