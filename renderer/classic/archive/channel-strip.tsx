/*
 * Shows one followed channel as a row: its picture, name and buttons beside a list of its videos.
 * The videos are requested when the row scrolls near, and the result passes as a single value
 * through loading, then a list or a problem. SubscribedChannelStrip owns that value and the sort
 * switch, and hands both to ChannelVideos, which picks the text or list to show. Sorting happens
 * on the list already loaded and asks for nothing new.
 */
import { type RefObject, useEffect, useMemo, useRef, useState } from 'react'
import { channelHandle, channelName, formatAge, formatViewCount } from '../../../common/archive/channel-texts.ts'
import type { ChannelVideo, FollowedChannel } from '../../../common/references/reference-records.ts'
import { Button } from '../../kit/button.tsx'
import { LoadedPicture } from '../../kit/loaded-picture.tsx'
import { pageTimers } from '../../kit/page-timers.ts'
import { useDesktop } from '../../kit/service/desktop-context.ts'
import { openLink } from '../../kit/service/open-link.ts'
import { cleanInvokeError } from '../../kit/texts/error-text.ts'
import styles from './channel-strip.module.css'

interface SubscribedChannelStripProps {
  readonly channel: FollowedChannel
  readonly onUnsubscribe: () => void
}

/** A followed channel with its newest videos. */
export function SubscribedChannelStrip({ channel, onUnsubscribe }: SubscribedChannelStripProps) {
  const desktop = useDesktop()
  const row = useRef<HTMLElement>(null)
  const videos = useVideosInSight(row, channel.channel_id)
  const [byViews, setByViews] = useState(false)
  const name = channelName(channel)
  const handle = channelHandle(channel)
  // Spreading the name splits it by code point, so a leading emoji outside the basic plane is not
  // cut in half. A name of nothing but spaces gives '?'. The letter is rendered along with the
  // picture, not instead of it.
  const face = (
    <>
      {([...name.trim()][0] ?? '?').toUpperCase()}
      <LoadedPicture src={channel.avatar_url} className={styles.picture} />
    </>
  )
  // Empty while loading and after a failure too, which keeps the sort button away until there is
  // something to sort.
  const loaded = typeof videos === 'object' && 'list' in videos ? videos.list : []
  return (
    <section ref={row} className={styles.strip} aria-label={name}>
      <div className={styles.channel}>
        {channel.channel_url ? (
          <button
            type="button"
            className={styles.avatar}
            title="채널 열기"
            aria-label="채널 열기"
            onClick={() => openLink(desktop, channel.channel_url)}
          >
            {face}
            <span className={styles.outside} aria-hidden="true">
              ↗
            </span>
          </button>
        ) : (
          <span className={styles.avatar}>{face}</span>
        )}
        <p className={styles.name} title={name}>
          {name}
        </p>
        {handle && <p className={styles.handle}>{handle}</p>}
        {loaded.length > 0 && (
          <button
            type="button"
            className={styles.sort}
            aria-pressed={byViews}
            title={byViews ? '최신순으로 보기' : '조회수 높은 순으로 보기'}
            onClick={() => setByViews(!byViews)}
          >
            조회수순
          </button>
        )}
        <Button look="quiet" onClick={onUnsubscribe}>
          구독 해지
        </Button>
      </div>
      <ChannelVideos videos={videos} byViews={byViews} />
    </section>
  )
}

/**
 * The string is told apart first, because `in` throws on a string; after that the key present
 * decides between list and problem.
 */
type StripVideos = 'loading' | { readonly list: readonly ChannelVideo[] } | { readonly problem: string }

/** Asks for the videos once, when the row comes near. Each question costs the user some of their daily quota. */
function useVideosInSight(row: RefObject<HTMLElement | null>, channel: string): StripVideos {
  const desktop = useDesktop()
  const [videos, setVideos] = useState<StripVideos>('loading')
  useEffect(() => {
    const element = row.current
    if (!element) return undefined
    // Turned off by the cleanup, so an answer that arrives after unmounting, or for a channel
    // since replaced, is dropped instead of stored.
    let wanted = true
    const show = (next: StripVideos) => {
      if (wanted) setVideos(next)
    }
    // The root is the row's direct parent, so wrapping the row in another element would change
    // what counts as near. The margin adds 300px above and below: a row 250px under the parent's
    // lower edge triggers the request, one 350px under it does not.
    const watch = new IntersectionObserver(
      (entries) => {
        // An observer also reports once right after observe, even for a row that is out of sight,
        // so the callback alone does not mean the row is near.
        if (!entries.some(({ isIntersecting }) => isIntersecting)) return
        // Stops watching before the request goes out, so scrolling away and back does not ask
        // again. A failed request isn't repeated either until the effect runs anew.
        watch.disconnect()
        desktop.referenceChannelVideos(channel).then(
          (list) => show({ list }),
          (failure) => show({ problem: cleanInvokeError(failure) }),
        )
      },
      { root: element.parentElement, rootMargin: '300px 0px' },
    )
    watch.observe(element)
    return () => {
      wanted = false
      watch.disconnect()
    }
  }, [desktop, row, channel])
  return videos
}

function ChannelVideos({ videos, byViews }: { readonly videos: StripVideos; readonly byViews: boolean }) {
  const desktop = useDesktop()
  const list = typeof videos === 'object' && 'list' in videos ? videos.list : null
  // toSorted makes a copy, so switching the sort off brings back the order in which the list
  // arrived. The memo has to stand above the early returns, since hooks must run in the same order
  // on every render.
  const sorted = useMemo(
    () => (byViews ? list?.toSorted((one, other) => other.viewCount - one.viewCount) : list) ?? [],
    [list, byViews],
  )
  if (videos === 'loading') return <p className={styles.said}>영상 불러오는 중…</p>
  if ('problem' in videos) {
    return (
      <p className={styles.said}>
        {videos.problem.includes('API 키')
          ? 'YouTube Data API 키가 필요해요 — 설정에서 등록하면 채널 영상이 보여요.'
          : '영상을 불러오지 못했어요.'}
      </p>
    )
  }
  // Loading and failure have already returned, so an empty list here means that the answer held no
  // videos.
  if (sorted.length === 0) return <p className={styles.said}>표시할 영상이 없어요.</p>
  return (
    <ul className={styles.videos}>
      {sorted.map(({ videoId, url, title, thumbnailUrl, publishedAt, viewCount }) => {
        // Empty texts are dropped before joining, so a missing age or view count leaves no stray
        // separator.
        const facts = [formatAge(publishedAt, pageTimers.now()), formatViewCount(viewCount)].filter(Boolean).join(' · ')
        return (
          <li key={videoId}>
            <button
              type="button"
              className={styles.video}
              title={title}
              aria-label={title}
              onClick={() => openLink(desktop, url)}
            >
              {thumbnailUrl && <img src={thumbnailUrl} alt="" loading="lazy" className={styles.picture} />}
              <span className={styles.videoTitle}>{title}</span>
              {facts && <span className={styles.facts}>{facts}</span>}
            </button>
          </li>
        )
      })}
    </ul>
  )
}
