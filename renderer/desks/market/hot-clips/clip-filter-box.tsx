import { useState } from 'react'
import { chosenLabel, FilterBox, FilterChoice } from '../filter-box.tsx'
import { activeClipFilters, type ClipFilter, type ClipSort, clipFilterOptions, clipSorts } from './clip-filter.ts'

interface ClipFilterBoxProps {
  readonly filter: ClipFilter
  readonly sort: ClipSort
  readonly onFilter: (change: Partial<ClipFilter>) => void
  readonly onSort: (sort: ClipSort) => void
  readonly onReset: () => void
}

const shortForms: Readonly<Record<ClipFilter['form'], string>> = { all: '전체', short: '숏폼', long: '롱폼' }

const choices = [
  { name: 'form', label: '영상 길이', title: undefined },
  { name: 'days', label: '올라온 지', title: undefined },
  { name: 'subscribers', label: '구독자 수', title: undefined },
  { name: 'views', label: '조회수', title: undefined },
  {
    name: 'speed',
    label: '떡상 배수',
    title: '평소 속도의 몇 배인지 — 보통 1배 · 빠름 3배 · 떡상 5배 · 초떡상 15배',
  },
  {
    name: 'language',
    label: '나라',
    title: '제목·채널명의 글자로 짐작해요 — 영어 제목을 단 한국 채널은 영어권으로 보일 수 있어요',
  },
] as const

export function ClipFilterBox({ filter, sort, onFilter, onSort, onReset }: ClipFilterBoxProps) {
  const [isOpen, setOpen] = useState(true)
  return (
    <FilterBox
      isOpen={isOpen}
      onToggle={() => setOpen(!isOpen)}
      active={activeClipFilters(filter)}
      summary={summaryOf(filter, sort)}
      onReset={onReset}
    >
      {choices.map(({ name, label, title }) => (
        <FilterChoice
          key={name}
          label={label}
          title={title}
          value={filter[name]}
          options={clipFilterOptions[name] as readonly (readonly [string | number, string])[]}
          onChange={(value) => onFilter({ [name]: value })}
        />
      ))}
      <FilterChoice label="정렬" value={sort} options={clipSorts} onChange={onSort} />
    </FilterBox>
  )
}

function summaryOf(filter: ClipFilter, sort: ClipSort): string {
  const { form, days, language, keyword } = filter
  return [
    shortForms[form],
    chosenLabel(clipSorts, sort).replace('🔥 ', ''),
    days > 0 && `${days}일 이내`,
    language !== 'all' && chosenLabel(clipFilterOptions.language, language),
    keyword && `키워드 ${keyword}`,
  ]
    .filter(Boolean)
    .join(' · ')
}
