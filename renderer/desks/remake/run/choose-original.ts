import type { DeskContext } from '../../../office/actions/desk-context.ts'
import { storeRemakeSrt } from '../../../production/draft/production-stores.ts'

/** The subtitle file of the original, which finds scenes more exactly than sound does. */
export function setRemakeSrt(context: DeskContext, member: string, remakeSrt: string | null): void {
  storeRemakeSrt(member, remakeSrt)
  context.patch(member, { remakeSrt })
}
