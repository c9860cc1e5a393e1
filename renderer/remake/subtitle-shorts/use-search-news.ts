/*
 * Turns the desktop's stream of progress events into the latest news of one materials search. Each
 * event is stamped with the start time known when it arrives, and the hook returns it only while
 * that search is still the current one.
 */
import { useEffect, useState } from 'react'
import { useDesktop } from '../../kit/desktop-context.ts'
import { wholePercent } from '../../kit/whole-percent.ts'
import type { SearchNews } from './materials-card.ts'

/** How far a search for materials is, from the moment on from which somebody looks. */
export function useSearchNews(startedAt: number | null): SearchNews | null {
  const { onProgress } = useDesktop()
  const [news, setNews] = useState<(SearchNews & { readonly startedAt: number | null }) | null>(null)
  useEffect(
    () =>
      onProgress(({ job_id, percent, detail }) => {
        // The stream carries other jobs too, and their percentages must not show up here.
        if (job_id !== 'merrit_materials') return
        setNews({ startedAt, percent: wholePercent(percent), detail: typeof detail === 'string' ? detail : '' })
      }),
    [onProgress, startedAt],
  )
  // After a new start the stored news belongs to the search before, so this gives null until the
  // first new event. It is also null before any event at all.
  return news?.startedAt === startedAt ? news : null
}
