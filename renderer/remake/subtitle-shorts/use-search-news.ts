import { useEffect, useState } from 'react'
import { useDesktop } from '../../kit/desktop-context.ts'
import type { SearchNews } from './materials-card.ts'

/** How far the search for materials is, from the moment on from which somebody looks. */
export function useSearchNews(): SearchNews | null {
  const { onProgress } = useDesktop()
  const [news, setNews] = useState<SearchNews | null>(null)
  useEffect(
    () =>
      onProgress(({ job_id, percent, detail }) => {
        if (job_id !== 'merrit_materials') return
        setNews({
          percent: Math.round(Math.min(100, Math.max(0, percent))),
          detail: typeof detail === 'string' ? detail : '',
        })
      }),
    [onProgress],
  )
  return news
}
