import { shopping2Jobs, shoppingJobs } from '../office/progress/job-routes.ts'
import { type ShoppingMember, shoppingMembers } from '../office/state/live-states.ts'

/** The two shopping desks share their screens; this is where they differ. */

export function isShoppingMember(id: string): id is ShoppingMember {
  return shoppingMembers.some((member) => member === id)
}

export function shoppingMemberOf(id: string): ShoppingMember {
  return id === 'shoppd2' ? 'shoppd2' : 'shoppd'
}

export function shoppingJobsFor(member: string): readonly string[] {
  return member === 'shoppd2' ? shopping2Jobs : shoppingJobs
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
