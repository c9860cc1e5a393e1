import { useEffect, useState } from 'react'
import { useDesktop } from '../kit/service/desktop-context.ts'

/** Frames of the user's own films as data URLs, kept as long as the window: making one takes the runner a while. */
const searchThumbnailCache = new Map<string, string>()

/** The film's frame at that second, or its usual one. Null until it is there, and when there is none. */
export function useLocalThumbnail(id: string, enabled: boolean, second?: number): string | null {
  const desktop = useDesktop()
  const key = `${id}:${second ?? 'def'}`
  const [fetched, setFetched] = useState<{ readonly key: string; readonly picture: string } | null>(null)
  const isWanted = enabled && id !== '' && !searchThumbnailCache.has(key)
  useEffect(() => {
    if (!isWanted) return undefined
    let wanted = true
    desktop.searchLocalThumbnail(id, second).then(
      (reply) => {
        if (!('data_url' in reply) || !reply.data_url) return
        searchThumbnailCache.set(key, reply.data_url)
        if (wanted) setFetched({ key, picture: reply.data_url })
      },
      () => {
        // Another colour stands in its place; the next screen asks again.
      },
    )
    return () => {
      wanted = false
    }
  }, [desktop, id, second, key, isWanted])
  if (!enabled || id === '') return null
  return searchThumbnailCache.get(key) ?? (fetched?.key === key ? fetched.picture : null)
}
