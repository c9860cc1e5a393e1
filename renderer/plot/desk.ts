import { tell } from '../office/actions/desk-questions.ts'
import type { DeskKind } from '../office/desk/desk-kind.ts'

/** The desk that plans shorts out of a film's or series' plot. */
export const plotDesk: DeskKind = {
  land: async ({ context, opened }) => {
    if (opened.mode === 'view') {
      tell(context, '이 작품은 열 수 없어요', '새 버전에서 저장한 작품이에요 — 열려면 앱을 업데이트해 주세요.')
    } else {
      tell(context, '이 프로젝트는 아직 못 열어요', '담당자가 준비하고 있어요. 프로젝트는 그대로 있어요.')
    }
    return false
  },
}
