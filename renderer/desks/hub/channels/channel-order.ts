import { type ChannelSortKey, formOrders } from '../../../../common/monitor/hub-choices.ts'
import { formLabels } from '../../../../common/monitor/hub-item.ts'
import { channelCountries, countryChipLabel } from '../items/channel-countries.ts'
import type { ChannelNumbers } from './channel-numbers.ts'

/** In which order, and under which headings, the registered channels are listed. */

type SortKeys = readonly ChannelSortKey[]

const isFormKey = (key: ChannelSortKey): key is keyof typeof formOrders => Object.hasOwn(formOrders, key)

/** Beyond every known place. */
const strange = 98
const unknown = 99

function languageRank({ channel }: ChannelNumbers): number {
  if (!channel.country) return -1
  const place = channelCountries.indexOf(channel.country)
  return place < 0 ? strange : place
}

/** The larger a rank, the further down. */
const ranks: Readonly<Partial<Record<ChannelSortKey, (numbers: ChannelNumbers) => number>>> = {
  newest: ({ channel }) => -channel.addedAt,
  grade: ({ grade }) => (grade && grade.g !== '—' ? 'SABCD'.indexOf(grade.g) : unknown),
  revenue: ({ revenue }) => -revenue.total,
  weekRev: ({ revenue }) => -(revenue.weekly ?? -1),
}

/** Groups come before forms, forms before the chosen order; what is left goes by the channels' views. */
export function sortChannelRows(rows: readonly ChannelNumbers[], keys: SortKeys): readonly ChannelNumbers[] {
  if (keys.length === 0) return rows
  const formKey = keys.find(isFormKey)
  const forms = formKey && formOrders[formKey]
  const order = keys.flatMap((key) => ranks[key] ?? [])
  const criteria = [
    ...(keys.includes('lang') ? [languageRank] : []),
    ...(forms ? [({ leadingForm }: ChannelNumbers) => (leadingForm ? forms.indexOf(leadingForm) : unknown)] : []),
    ...order,
    ({ counts }: ChannelNumbers) => -(counts.viewCount ?? 0),
  ]
  return rows.toSorted((one, other) => {
    for (const rank of criteria) {
      const difference = rank(one) - rank(other)
      if (difference !== 0) return difference
    }
    return 0
  })
}

export interface ChannelGroupHead {
  readonly key: string
  readonly label: string
  readonly count: number
  /** What the user can do about channels that belong to no group. */
  readonly hint: string | null
}

export interface ListedChannel {
  readonly numbers: ChannelNumbers
  /** Stands before the first channel of a group. */
  readonly head: ChannelGroupHead | null
}

/** Only so many rows are drawn, but their headings count all. */
export function groupChannelRows(
  sorted: readonly ChannelNumbers[],
  keys: SortKeys,
  mostShown: number,
): readonly ListedChannel[] {
  const byLanguage = keys.includes('lang')
  const shown = sorted.slice(0, mostShown)
  if (!byLanguage && !keys.some(isFormKey)) return shown.map((numbers) => ({ numbers, head: null }))
  const groupOf = ({ channel, leadingForm }: ChannelNumbers) => (byLanguage ? channel.country : leadingForm) ?? ''
  const counts = Map.groupBy(sorted, groupOf)
  return shown.map((numbers, index) => {
    const key = groupOf(numbers)
    const before = shown[index - 1]
    if (before && groupOf(before) === key) return { numbers, head: null }
    const count = counts.get(key)?.length ?? 0
    return { numbers, head: { key, count, ...(byLanguage ? languageHead(key) : formHead(key)) } }
  })
}

const languageHead = (country: string): Pick<ChannelGroupHead, 'label' | 'hint'> =>
  country
    ? { label: countryChipLabel(country), hint: null }
    : { label: '⚠ 언어 미지정', hint: '· 채널분석을 열어 언어를 골라주세요' }

function formHead(form: string): Pick<ChannelGroupHead, 'label' | 'hint'> {
  if (form === 'shorts' || form === 'long') return { label: formLabels[form], hint: null }
  return { label: '⚠ 형식 모름', hint: '· 아직 모아온 영상이 없어요' }
}
