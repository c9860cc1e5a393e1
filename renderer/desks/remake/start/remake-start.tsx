import type { DeskViewModel } from '../../../office/desk/desk-view-model.ts'
import { remakeDeskOf } from '../remake-desks.ts'
import { MovieRemakeStart } from './movie-remake-start.tsx'
import { VarietyRemakeStart } from './variety-remake-start.tsx'

/** Where a remake begins, from the link of a short that did well. */
export default function RemakeStart({ desk }: { readonly desk: DeskViewModel }) {
  const Start = remakeDeskOf(desk.member).startsWith === 'broadcast' ? VarietyRemakeStart : MovieRemakeStart
  return <Start desk={desk} />
}
