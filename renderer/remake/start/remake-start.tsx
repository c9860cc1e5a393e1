import type { DeskOf } from '../../office/desk/desk-view-model.ts'
import { MovieRemakeStart } from './movie-remake-start.tsx'
import { VarietyRemakeStart } from './variety-remake-start.tsx'

/** Where a remake begins, from the link of a short that did well. */
export default function RemakeStart({ desk }: { readonly desk: DeskOf<'remake'> }) {
  return desk.active === 'vadivuv' ? <VarietyRemakeStart desk={desk} /> : <MovieRemakeStart desk={desk} />
}
