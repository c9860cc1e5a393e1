import { useEffect, useState } from 'react'
import type { LongformPrefetchState } from '../../../common/longform/job-records.ts'
import type { Timer } from '../../../common/races.ts'
import { pageTimers } from '../../kit/page-timers.ts'
import { useDesktop } from '../../kit/service/desktop-context.ts'

const prefetchFirstDelayMs = 800
const prefetchRepollMs = 2_500

/** Has a video fetched as soon as its link stands still, so that a job ordered later finds it there. */
export function useSourcePrefetch(url: string | null): LongformPrefetchState | null {
  const desktop = useDesktop()
  const [state, setState] = useState<LongformPrefetchState | null>(null)
  useEffect(() => {
    if (url === null) {
      setState(null)
      return
    }
    let wanted = true
    let timer: Timer
    const ask = async () => {
      const answer = await desktop.longformPrefetch({ url }).catch(() => null)
      if (!wanted) return
      setState(answer)
      if (answer?.state === 'downloading') timer = pageTimers.after(prefetchRepollMs, () => void ask())
    }
    timer = pageTimers.after(prefetchFirstDelayMs, () => void ask())
    return () => {
      wanted = false
      timer.cancel()
    }
  }, [desktop, url])
  return state
}

export function prefetchStatusText(prefetch: LongformPrefetchState | null): string | null {
  if (prefetch?.state === 'ready') return '원본 영상 준비됨 — 맡기면 다시 받지 않아요'
  if (prefetch?.state !== 'downloading') return null
  const { percent } = prefetch
  const progress = percent !== undefined && percent >= 0 ? ` · ${percent}%` : ''
  return `원본 영상을 미리 받아 두는 중${progress} — 맡기면 대본부터 바로 써요`
}
