import type { HotclipFolder } from '../../../../common/monitor/market-feeds.ts'
import { FilterChoice } from '../filter-box.tsx'
import { allRegions, isPoolSource, poolSource, sourceOfFolder, trendingRegions } from '../trending/trending-sources.ts'
import styles from './hot-clip-panel.module.css'

interface ClipSourcePickerProps {
  readonly source: string
  readonly folders: readonly HotclipFolder[]
  readonly onChoose: (source: string) => void
}

/** The company's channels or the platform's charts, and which part of them. */
export function ClipSourcePicker({ source, folders, onChoose }: ClipSourcePickerProps) {
  const isPool = isPoolSource(source)
  const folderOptions = folders.map(
    ({ id, title, owner }) => [sourceOfFolder(id), owner ? `${title} · ${owner}` : title] as const,
  )
  const regionOptions = trendingRegions.map(({ code, label }) => [code as string, label] as const)
  return (
    <div className={styles.sources}>
      <FilterChoice
        label="보기"
        value={isPool ? poolSource : allRegions}
        options={[
          [poolSource, '⭐ 강사 추천 채널'],
          [allRegions, '유튜브 인기 급상승'],
        ]}
        onChange={onChoose}
      />
      <FilterChoice
        label={isPool ? '묶음' : '나라'}
        value={source}
        options={
          isPool ? [[poolSource, '전체 묶음'], ...folderOptions] : [[allRegions, '전체 (8개국)'], ...regionOptions]
        }
        title={isPool ? '강사가 골라 담은 채널 묶음이에요. 하나를 고르면 그 묶음만 봅니다.' : undefined}
        onChange={onChoose}
      />
    </div>
  )
}
