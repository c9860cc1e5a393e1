import { productionCategories } from '../../../common/staff/office-config.ts'
import { hiddenTabIds } from '../../../common/staff/office-tabs.ts'

/** Who can make a video of what the hub has found. */
export interface HandoffPd {
  readonly id: string
  readonly name: string
  readonly desc: string
  readonly color: string
}

const viralPd: HandoffPd = { id: 'merrit', name: 'Merrit PD', desc: '바이럴 쇼츠', color: '#FF5C93' }
const longformPd: HandoffPd = { id: 'marlo', name: 'Marlo PD', desc: '롱폼 해외반응', color: '#F2B24B' }

export const handoffPds: readonly HandoffPd[] = [
  viralPd,
  { id: 'zorrow', name: 'Zorrow PD', desc: '영화·드라마 쇼츠', color: '#9B7CFF' },
  { id: 'quenna', name: 'Quenna PD', desc: '해외 미드폼 한국화', color: '#FF9D5C' },
  { id: 'vadivuv', name: 'Pelby PD', desc: '예능 쇼츠', color: '#FFD34E' },
  longformPd,
  { id: 'issuepd', name: 'Arlith PD', desc: '인물 이슈 쇼츠', color: '#7CC4FF' },
  { id: 'shoppd', name: 'Tobrin PD', desc: '쇼핑 쇼츠', color: '#A3E635' },
]

export const handoffPdById = (id: string | undefined): HandoffPd | undefined => handoffPds.find((pd) => pd.id === id)

/** Whoever makes the video where nobody was chosen. */
export const usualPd = (isLong: boolean): HandoffPd => (isLong ? longformPd : viralPd)

/** Those of tabs that are still hidden are offered only in the preview. */
export function visibleHandoffPds(hasPreview: boolean): readonly HandoffPd[] {
  const hidden = productionCategories().flatMap(({ id, producer }) => (hiddenTabIds.includes(id) ? [producer] : []))
  return hasPreview ? handoffPds : handoffPds.filter(({ id }) => !hidden.some((producer) => producer === id))
}
