import type { Store } from '../../../common/store.ts'
import { createLiveState, type LiveState } from '../../production/progress/live-states.ts'

/** The two shopping desks share their screens; this is where they differ. */

const shoppingMembers = ['shoppd', 'shoppd2'] as const
export type ShoppingMember = (typeof shoppingMembers)[number]

export function shoppingMemberOf(id: string): ShoppingMember {
  return id === 'shoppd2' ? 'shoppd2' : 'shoppd'
}

/** How each desk's work stands. */
export const shoppingLive: Readonly<Record<ShoppingMember, Store<LiveState>>> = {
  shoppd: createLiveState('shopping-live'),
  shoppd2: createLiveState('shopping2-live'),
}

/** Part of a request; the first desk is who is meant when nobody is named. */
export function shoppingMemberParam(member: string): { readonly member?: 'shoppd2' } {
  return member === 'shoppd2' ? { member } : {}
}

/** The second desk exports into a frame that looks like an article, headed with the channel's name. */
export function shoppingArticleParams(
  member: string,
  channelName: string,
): { readonly final_cut_frame?: 'article'; readonly final_cut_channel?: string } {
  if (member !== 'shoppd2') return {}
  const channel = channelName.replace(/\s+/g, ' ').trim()
  return { final_cut_frame: 'article', ...(channel && { final_cut_channel: channel }) }
}
