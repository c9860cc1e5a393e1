/*
 * Shows the long videos gathered for one country as a grid of cards that can be filtered, searched
 * and extended. The desk's member decides the topic, useScoutFeed brings the feed, and
 * filterScoutVideos turns feed and filter into the list on show. The screen owns the filter, and
 * the chips, search field and filter box hand it partial changes. Cards report opening and copying
 * back to the screen, which does the work and flashes the outcome.
 */
import { useCallback, useDeferredValue, useMemo, useState } from 'react'
import type { ScoutFeed, ScoutVideo } from '../../../../common/monitor/market-feeds.ts'
import { Button } from '../../../kit/button.tsx'
import { putOnClipboard } from '../../../kit/clipboard.ts'
import { useFlashText } from '../../../kit/notices/flash-text.ts'
import { pageTimers } from '../../../kit/page-timers.ts'
import { useDesktop } from '../../../kit/service/desktop-context.ts'
import { openLink } from '../../../kit/service/open-link.ts'
import { DeskHeader } from '../../../office/desk/desk-header.tsx'
import type { DeskViewModel } from '../../../office/desk/desk-view-model.ts'
import { ResumeButton } from '../../../office/desk/resume-button.tsx'
import { useOfficeRoom } from '../../../office/shell/office-room.ts'
import { chosenLabel, FilterBox, FilterChoice } from '../filter-box.tsx'
import { FloatingNotice } from '../floating-notice.tsx'
import { ListMessage } from '../list-message.tsx'
import { ListSearch } from '../list-search.tsx'
import list from '../market-list.module.css'
import {
  activeScoutFilterCount,
  defaultScoutFilter,
  filterScoutVideos,
  type ScoutFilter,
  scoutDayFilters,
  scoutLanguageChips,
  scoutMinViewOptions,
  scoutSortHints,
  scoutSortOptions,
  subscriberBuckets,
} from './scout-filter.ts'
import { ScoutStatus } from './scout-status.tsx'
import { formatMinuteSeconds } from './scout-texts.ts'
import cards from './scout-video-card.module.css'
import { ScoutVideoCard } from './scout-video-card.tsx'
import { useScoutFeed } from './use-scout-feed.ts'

/**
 * Both the size a new choice starts with and the number of cards that one press of the button
 * below the grid adds.
 */
const scoutPageSize = 60
const copiedMs = 1_500
const noticeMs = 6_000

/** Each scout looks for one country; whoever else has this desk for Korea. */
const topics: ReadonlyMap<string, string> = new Map([
  ['scoutkr', 'KR'],
  ['scoutvn', 'VN'],
  ['scouttw', 'TW'],
  ['scoutjp', 'JP'],
])
/**
 * Also decides which sentence FootNote begins with.
 */
const defaultScoutTopic = 'KR'

/** Long videos about a country, which the company's server looks for every day. */
export default function ScoutFeedScreen({ desk }: { readonly desk: DeskViewModel }) {
  const desktop = useDesktop()
  const { session } = useOfficeRoom()
  const topic = topics.get(desk.member) ?? defaultScoutTopic
  const { result, loading, error, reload } = useScoutFeed(topic)
  const [filter, setFilter] = useState(defaultScoutFilter)
  // Merges into the newest filter rather than the rendered one, so two changes made before the
  // next render both survive.
  const change = (part: Partial<ScoutFilter>) => setFilter((before) => ({ ...before, ...part }))
  // The list follows a moment later, so typing never waits for it.
  const applied = useDeferredValue(filter)
  // The clock is read inside and isn't a dependency, so the day limits are measured anew only when
  // the feed or the applied filter changes. Without a feed the list is empty.
  const shown = useMemo(
    () => (result ? filterScoutVideos(result.videos, applied, result.languages, pageTimers.now()) : []),
    [result, applied],
  )
  // Another choice begins at its top, news of the same list doesn't.
  const choice = JSON.stringify([topic, applied])
  // The page size remembers the choice it was made for. Once the choice differs, the size falls
  // back to 60 in the same render, with no effect needed to reset it: a list grown to 180 cards
  // shows 60 after the search text changes. A refreshed feed leaves the choice alone, so the 180
  // stay.
  const [page, setPage] = useState({ choice, size: scoutPageSize })
  const size = page.choice === choice ? page.size : scoutPageSize
  // Holds the id of the video whose link was just copied, so one card at a time shows the tick;
  // the notice beside it holds a whole sentence.
  const [copied, mark] = useFlashText()
  const [notice, flash] = useFlashText()
  const copy = useCallback(
    async ({ videoId, url }: ScoutVideo) => {
      // The tick waits for the clipboard's answer and goes after 1.5 seconds. A failure stays for
      // 6 seconds, as it has to be read.
      if (await putOnClipboard(url)) mark.flash(videoId, copiedMs)
      else flash.flash('링크를 복사하지 못했어요.', noticeMs)
    },
    [mark, flash],
  )
  const open = useCallback((url: string) => openLink(desktop, url), [desktop])
  // Label by language key. A card whose language group the feed doesn't list finds nothing here
  // and goes without a badge.
  const languages = new Map(result?.languages.map(({ key, label }) => [key, label]))
  const now = pageTimers.now()
  // Counts the unfiltered feed. If it counted the shown list, a filter that matches nothing would
  // remove the very controls needed to widen it again.
  const hasVideos = (result?.videos.length ?? 0) > 0
  // Without a feed there is either a loading message or the error with a retry button. The error
  // outlives the start of a retry, so the message stays and only its button is disabled. With a
  // feed, an error is left to ScoutStatus and the old list remains. An empty feed and a filter
  // that leaves nothing get different messages, since only the second can be helped by changing
  // the filter.
  return (
    <div className={list.screen}>
      <DeskHeader
        persona={desk.persona}
        session={session}
        marginBottom={8}
        action={<ResumeButton member={desk.member} />}
      />
      <div className={list.toolbar}>
        <ScoutStatus result={result} loading={loading} error={error} shown={shown.length} />
        <span className={list.spacer} />
        <Button look="quiet" disabled={loading} title="서버에서 다시 받아와요(유닛 안 씀)" onClick={reload}>
          {loading && result ? '받아오는 중…' : '↻ 새로고침'}
        </Button>
      </div>
      {result && hasVideos && (
        <>
          <div className={list.toolbar}>
            <LanguageChips result={result} chosen={filter.langs} onChoose={(langs) => change({ langs })} />
            <ListSearch value={filter.q} placeholder="🔍 제목·채널명 검색" onChange={(q) => change({ q })} />
          </div>
          <ScoutFilterBox filter={filter} onChange={change} />
        </>
      )}
      {!result ? (
        loading && !error ? (
          <ListMessage title="모아 둔 영상 받아오는 중…" hint="회사 서버가 모아 둔 목록이라 유닛이 들지 않아요." />
        ) : (
          <ListMessage title={error} failed>
            <Button look="quiet" disabled={loading} onClick={reload}>
              다시 받아오기
            </Button>
          </ListMessage>
        )
      ) : !hasVideos ? (
        <ListMessage
          title="아직 모아 둔 영상이 없어요."
          hint="서버가 한 시간마다 검색어를 돌려 채우고 있어요 — 조금 뒤에 다시 열어 주세요."
        />
      ) : shown.length === 0 ? (
        <ListMessage title="이 조건에 맞는 영상이 없어요." hint="언어권·필터를 넓히거나 「초기화」를 눌러 보세요." />
      ) : (
        <div className={cards.grid}>
          {shown.slice(0, size).map((video) => (
            <ScoutVideoCard
              key={video.videoId}
              video={video}
              language={video.languageGroup ? languages.get(video.languageGroup) : undefined}
              isCopied={copied === video.videoId}
              now={now}
              onOpen={open}
              onCopy={copy}
            />
          ))}
        </div>
      )}
      {shown.length > size && (
        <div className={list.more}>
          <Button look="quiet" onClick={() => setPage({ choice, size: size + scoutPageSize })}>
            {`더 보기 (${size}/${shown.length})`}
          </Button>
        </div>
      )}
      <FootNote topic={topic} result={result} />
      <FloatingNotice text={notice} onClose={() => flash.clear()} />
    </div>
  )
}

interface LanguageChipsProps {
  readonly result: ScoutFeed
  readonly chosen: ScoutFilter['langs']
  /**
   * Gets the complete new selection, not just the key that was pressed.
   */
  readonly onChoose: (langs: ScoutFilter['langs']) => void
}

/**
 * The counts come from the whole feed, so they stay put while other filters narrow the list.
 */
function LanguageChips({ result, chosen, onChoose }: LanguageChipsProps) {
  const { videos, languages } = result
  // Null is a key like any other here, for the videos of other languages. With "ja" chosen,
  // pressing "en" gives both; pressing "ja" gives an empty list, which means all languages again.
  const toggled = (key: string | null) =>
    chosen.includes(key) ? chosen.filter((other) => other !== key) : [...chosen, key]
  return (
    <div className={list.chips}>
      <span title="채널이 적어 둔 나라로 정해요 — 나라가 없으면 그 영상을 찾은 검색어의 언어로, 한국·일본·대만·베트남이면 제목이 그 나라 글자 위주일 때만 그 나라 말로(그 나라 사는 외국인 채널은 검색어의 언어로) 정해요">
        언어권
      </span>
      <button type="button" className={list.chip} aria-pressed={chosen.length === 0} onClick={() => onChoose([])}>
        {`전체 ${videos.length}`}
      </button>
      {scoutLanguageChips(videos, languages).map(({ key, label, count }) => (
        <button
          key={key ?? ''}
          type="button"
          className={list.chip}
          aria-pressed={chosen.includes(key)}
          onClick={() => onChoose(toggled(key))}
        >
          {`${label} ${count}`}
        </button>
      ))}
    </div>
  )
}

interface ScoutFilterBoxProps {
  readonly filter: ScoutFilter
  /**
   * Takes only the fields that change; the screen merges them into the rest of the filter.
   */
  readonly onChange: (part: Partial<ScoutFilter>) => void
}

/**
 * Reads the immediate filter, not the deferred one, so a choice shows as pressed at once.
 */
function ScoutFilterBox({ filter, onChange }: ScoutFilterBoxProps) {
  const [isOpen, setOpen] = useState(true)
  const { days, subs, viewMin, sort } = filter
  // Limits that are off leave false here and are dropped before joining, while the order is named
  // in every case. With only days set to 7, two parts remain: the order and the age.
  const summary = [
    chosenLabel(scoutSortOptions, sort),
    days > 0 && chosenLabel(scoutDayFilters, days),
    subs !== 'all' && `구독자 ${chosenLabel(subscriberBuckets, subs)}`,
    viewMin > 0 && `조회수 ${chosenLabel(scoutMinViewOptions, viewMin)}`,
  ]
  // Resetting clears the three limits that activeScoutFilterCount counts; order, languages and
  // search text stay.
  return (
    <FilterBox
      isOpen={isOpen}
      onToggle={() => setOpen(!isOpen)}
      active={activeScoutFilterCount(filter)}
      summary={summary.filter(Boolean).join(' · ')}
      onReset={() => onChange({ days: 0, subs: 'all', viewMin: 0 })}
    >
      <FilterChoice
        label="올라온 지"
        value={days}
        options={scoutDayFilters}
        onChange={(value) => onChange({ days: value })}
      />
      <FilterChoice
        label="구독자 수"
        value={subs}
        options={subscriberBuckets}
        onChange={(value) => onChange({ subs: value })}
      />
      <FilterChoice
        label="조회수"
        value={viewMin}
        options={scoutMinViewOptions}
        onChange={(value) => onChange({ viewMin: value })}
      />
      <FilterChoice
        label="정렬"
        value={sort}
        options={scoutSortOptions}
        title={scoutSortHints[sort]}
        onChange={(value) => onChange({ sort: value })}
      />
    </FilterBox>
  )
}

function FootNote({ topic, result }: { readonly topic: string; readonly result: ScoutFeed | null }) {
  // The country's name comes from the feed, so a general phrase stands in until the feed arrives
  // or when it doesn't list the topic.
  const country = result?.topics.find(({ key }) => key === topic)?.label ?? '이 나라'
  // Before the feed arrives the minimum length is taken as 180 seconds, which reads "3분".
  return (
    <p className={list.foot}>
      {topic === defaultScoutTopic
        ? '💡 해외반응 거리 검색어(영어·일본어·스페인어·러시아어…)로 유튜브를 '
        : `💡 ${country}에 간·사는 외국인 이야기를 찾는 검색어(영어·한국어 등 여러 나라 말)로 유튜브를 `}
      <b>매일 검색해</b> 모아 둔 <b>{`${formatMinuteSeconds(result?.minDurationSec ?? 180)} 넘는 롱폼`}</b>이에요.
      검색어는 회사가 관리해요. 회사 서버가 모으는 거라 <b>유닛이 들지 않아요</b>. 조회수·구독자는 일주일에 한 번 새로
      받아요.
    </p>
  )
}
