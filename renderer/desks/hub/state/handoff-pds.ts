/*
 * Holds the fixed list of staff to whom finds can be handed, and narrows it to those whose tabs
 * are shown. Looking up by id searches the whole list, so someone left out of the visible ones is
 * still found; an unknown id gives undefined.
 */
import { productionCategories } from '../../../../common/staff/office-config.ts'
import { hiddenTabIds } from '../../../../common/staff/office-tabs.ts'

/** The staff members who make videos out of the hub's finds. */
export interface HandoffPd {
  readonly id: string
  readonly title: string
  readonly description: string
  readonly colour: string
}

const handoffPds: readonly HandoffPd[] = [
  { id: 'merrit', title: 'Merrit PD', description: '바이럴 쇼츠', colour: '#FF5C93' },
  { id: 'zorrow', title: 'Zorrow PD', description: '영화·드라마 쇼츠', colour: '#9B7CFF' },
  { id: 'quenna', title: 'Quenna PD', description: '해외 미드폼 한국화', colour: '#FF9D5C' },
  { id: 'vadivuv', title: 'Pelby PD', description: '예능 쇼츠', colour: '#FFD34E' },
  { id: 'marlo', title: 'Marlo PD', description: '롱폼 해외반응', colour: '#F2B24B' },
  { id: 'issuepd', title: 'Arlith PD', description: '인물 이슈 쇼츠', colour: '#7CC4FF' },
  { id: 'shoppd', title: 'Tobrin PD', description: '쇼핑 쇼츠', colour: '#A3E635' },
]

export const handoffPdById = (id: string): HandoffPd | undefined => handoffPds.find((pd) => pd.id === id)

/** Without preview, those are left out who produce for tabs that are hidden. */
export function visibleHandoffPds(hasPreview: boolean): readonly HandoffPd[] {
  if (hasPreview) return handoffPds
  const hidden = productionCategories().filter(({ id }) => hiddenTabIds.includes(id))
  // Someone is left out as soon as one hidden category names them as producer; those who produce
  // for no category stay.
  return handoffPds.filter(({ id }) => !hidden.some(({ producer }) => producer === id))
}
