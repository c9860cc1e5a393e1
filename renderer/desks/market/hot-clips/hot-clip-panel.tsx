import { useDeferredValue, useEffect, useMemo, useRef, useState } from 'react'
import { accountScopeId } from '../../../../common/account/account-scope.ts'
import { titleKeywords } from '../../../../common/monitor/title-words.ts'
import { productionCategories } from '../../../../common/staff/office-config.ts'
import { Button } from '../../../kit/button.tsx'
import { useFlashText } from '../../../kit/notices/flash-text.ts'
import { pageTimers } from '../../../kit/page-timers.ts'
import { preferences } from '../../../kit/saving/preferences.ts'
import { useDesktop } from '../../../kit/service/desktop-context.ts'
import { DeskHeader } from '../../../office/desk/desk-header.tsx'
import type { DeskViewModel } from '../../../office/desk/desk-view-model.ts'
import { ResumeButton } from '../../../office/desk/resume-button.tsx'
import { useOfficeRoom } from '../../../office/shell/office-room.ts'
import { FloatingNotice } from '../floating-notice.tsx'
import { ListMessage } from '../list-message.tsx'
import { ListSearch } from '../list-search.tsx'
import list from '../market-list.module.css'
import { allRegions, isPoolSource, poolSource } from '../trending/trending-sources.ts'
import { probeForms } from '../trending/video-forms.ts'
import { type ClipFilter, type ClipSort, filterClips, noClipFilter, rowsOfCategory, sortClips } from './clip-filter.ts'
import { ClipFilterBox } from './clip-filter-box.tsx'
import { ClipList } from './clip-list.tsx'
import { ClipSourceLine } from './clip-source-line.tsx'
import { ClipSourcePicker } from './clip-source-picker.tsx'
import { clipsOf, gradesOf } from './clips.ts'
import { HotClipKeywordTable, type KeywordTableChoice } from './hot-clip-keyword-table.tsx'
import { useHoverPreview } from './hover-preview.ts'
import { keywordLists, keywordsOfTitles } from './keyword-rows.ts'
import { noticeMs, useClipActions } from './use-clip-actions.ts'
import { useTrendingList } from './use-trending-list.ts'

const hotclipRegionKey = 'kivra.hotclipRegion.v4'

const nothingFiled = { folders: [], channelFolder: {} }

/** The trend scout's desk: what takes off right now, and the words that take off with it. */
export default function HotClipPanel({ desk }: { readonly desk: DeskViewModel }) {
  const desktop = useDesktop()
  const { session, department, scouting } = useOfficeRoom()
  const { category } = department
  const surge = category?.hotclipSurge === true
  const [picked, setPicked] = useState(() => preferences.read(hotclipRegionKey) || poolSource)
  const source = category ? poolSource : picked
  useEffect(() => {
    preferences.write(hotclipRegionKey, source)
  }, [source])

  const [notice, flash] = useFlashText()
  const {
    list: trending,
    loading,
    error,
    again,
  } = useTrendingList({ source, surge, scopeId: accountScopeId(session) }, (text) => flash.flash(text, noticeMs))
  useEffect(() => {
    scouting.set(loading)
    return () => scouting.set(false)
  }, [scouting, loading])

  const filed = trending?.pool ?? nothingFiled
  const { rows, hasNoFolder } = useMemo(() => {
    // Rising videos come from everywhere and are filed nowhere.
    if (!trending || surge) return { rows: trending?.rows ?? [], hasNoFolder: false }
    const prefixes = productionCategories().map(({ hotclipPrefix }) => hotclipPrefix)
    return rowsOfCategory(trending.rows, category, prefixes, filed)
  }, [trending, surge, category, filed])

  const [answers, setAnswers] = useState(0)
  const asked = useRef(new Set<string>())
  useEffect(() => probeForms(rows, asked.current, desktop, () => setAnswers((count) => count + 1)), [rows, desktop])
  const words = useMemo(() => keywordsOfTitles(rows, titleKeywords), [rows])
  // biome-ignore lint/correctness/useExhaustiveDependencies: an answer of the platform changes what is long and what is short.
  const clips = useMemo(() => clipsOf(rows, words, pageTimers.now()), [rows, words, answers])
  const grades = useMemo(() => gradesOf(clips, surge, pageTimers.now()), [clips, surge])
  const keywords = useMemo(() => keywordLists(clips, titleKeywords), [clips])

  const [filter, setFilter] = useState(noClipFilter)
  const [sort, setSort] = useState<ClipSort>('speed')
  const [view, setView] = useState<'videos' | 'keywords'>('videos')
  const [table, setTable] = useState<KeywordTableChoice>({ group: 'all', sort: 'views', search: '' })
  const change = (part: Partial<ClipFilter>) => setFilter((before) => ({ ...before, ...part }))
  // The list follows a moment later, so typing never waits for it.
  const applied = useDeferredValue(filter)
  const shown = useMemo(
    () => sortClips(filterClips(clips, applied, source, filed.channelFolder, pageTimers.now()), sort),
    [clips, applied, source, filed, sort],
  )
  const preview = useHoverPreview()
  const { actions, copied, saved } = useClipActions(preview, flash)
  const keywordCount = keywords.get(table.group)?.length ?? 0
  const pickKeyword = (keyword: string) => {
    change({ keyword })
    if (keyword) setView('videos')
  }
  return (
    <div className={list.screen}>
      <DeskHeader
        persona={desk.persona}
        session={session}
        quote="{rep}, 지금 세계에서 뜨는 영상 물어왔어요 🔥"
        marginBottom={8}
        action={<ResumeButton member={desk.member} />}
      />
      <ClipSourceLine source={source} surge={surge} list={trending} loading={loading} count={shown.length} />
      {rows.length > 0 && (
        <div className={list.toolbar}>
          {keywordCount > 0 && (
            <div className={list.chips}>
              <button
                type="button"
                className={list.chip}
                aria-pressed={view === 'videos'}
                onClick={() => setView('videos')}
              >
                {`🎬 영상 목록 ${shown.length}`}
              </button>
              <button
                type="button"
                className={list.chip}
                aria-pressed={view === 'keywords'}
                onClick={() => setView('keywords')}
              >
                {`🔑 키워드 목록 ${keywordCount}`}
              </button>
            </div>
          )}
          {filter.keyword && (
            <button
              type="button"
              className={list.chip}
              title="키워드 걸러보기 해제"
              onClick={() => change({ keyword: '' })}
            >
              {`${filter.keyword} ✕`}
            </button>
          )}
          {view === 'videos' && (
            <ListSearch
              value={filter.search}
              placeholder="🔍 제목·채널명 검색"
              onChange={(search) => change({ search })}
            />
          )}
        </div>
      )}
      {hasNoFolder && category && (
        <p className={list.foot}>
          {`아직 「${category.hotclipPrefix}」로 담아둔 채널이 없어요 · 채널이 등록되면 여기에 그 채널 영상이 보입니다 `}
          (다른 탭 채널은 여기 안 나와요)
        </p>
      )}
      {!category && <ClipSourcePicker source={source} folders={filed.folders} onChoose={setPicked} />}
      {view === 'videos' && (
        <ClipFilterBox
          filter={filter}
          sort={sort}
          onFilter={change}
          onSort={setSort}
          onReset={() => setFilter(noClipFilter)}
        />
      )}
      {view === 'keywords' ? (
        <HotClipKeywordTable
          lists={keywords}
          choice={table}
          onChoose={setTable}
          chosen={filter.keyword}
          onPick={pickKeyword}
        />
      ) : error ? (
        <ListMessage
          title={error}
          hint={
            error.includes('API 키')
              ? 'YouTube API 키가 필요해요 — Hadric 개발자 페이지에서 등록하실 수 있습니다.'
              : undefined
          }
          failed
        >
          <Button look="quiet" onClick={again}>
            다시 받아오기
          </Button>
        </ListMessage>
      ) : shown.length === 0 ? (
        <ListMessage {...(loading ? waitingFor(source, surge) : nothingFits)} />
      ) : (
        <ClipList
          clips={shown}
          choice={JSON.stringify([source, sort, applied])}
          sort={sort}
          grades={grades}
          showsRegions={source === allRegions}
          copied={copied}
          saved={saved}
          preview={preview}
          actions={actions}
        />
      )}
      <FootNote surge={surge} />
      <FloatingNotice text={notice} onClose={() => flash.clear()} />
    </div>
  )
}

const nothingFits = {
  title: '이 조건에 맞는 영상이 없어요.',
  hint: '필터를 열어 조건을 넓히거나 「초기화」를 눌러보세요.',
}

function waitingFor(source: string, surge: boolean) {
  if (!isPoolSource(source)) {
    return { title: '나라별 인기 급상승 받아오는 중…', hint: '유튜브에 한 번 물어봅니다 (약 2유닛)' }
  }
  return surge
    ? {
        title: '지금 터진 영상 받아오는 중…',
        hint: '회사 서버가 대신 받아오는 거라 유닛이 들지 않아요. 처음 열 때는 1분쯤 걸릴 수 있어요.',
      }
    : {
        title: '서버에서 우리 채널 목록 받아오는 중…',
        hint: '회사 서버가 10분마다 모아둔 목록이라 유닛이 들지 않아요.',
      }
}

function FootNote({ surge }: { readonly surge: boolean }) {
  const tiers = (
    <>
      속도 등급은 Kivra와 같은 잣대예요 — <em>떡상 5배 · 초떡상 15배</em>.
    </>
  )
  return surge ? (
    <p className={list.foot}>
      💡 <b>최근 7일</b> 안에 올라온 영상 중, <b>그 채널 평소보다 크게 터진</b> 순으로 모아둔 목록이에요. 언어권이
      한쪽으로 쏠리지 않게 골고루 섞어서 가져옵니다. 회사 서버가 대신 받아오는 거라 <b>유닛이 들지 않아요</b>. {tiers}
    </p>
  ) : (
    <p className={list.foot}>
      💡 유튜브가 나라별로 골라주는 <b>인기 급상승</b>이에요(나라당 50개). 「전체」는 여덟 나라를 한 번에 받아 합친
      것이고, 같은 영상이 여러 나라에 걸리면 <em>N개국</em>으로 묶어 보여줍니다. 한 번 받아오면 30분 동안은 다시 받지
      않아요. {tiers}
    </p>
  )
}
