import { useEffect, useState } from 'react'
import type { Timer } from '../../common/races.ts'
import type { ListedLibraryVideo } from '../../common/search/library-video.ts'
import { type Desktop, useDesktop } from '../kit/desktop-context.ts'
import { pageTimers } from '../kit/page-timers.ts'
import { sourceIndexStatus } from './index-batch.ts'

/** A batch of thousands changes the library all the time; the whole list is read anew at most this often. */
const reloadEveryMs = 1_000

export interface LibraryFilms {
  /** Null until they have been read for the first time. */
  readonly films: readonly ListedLibraryVideo[] | null
  readonly reload: () => void
}

/** The films of the library, also while they change. A list that can't be read leaves the last one standing. */
export function useLibraryFilms(): LibraryFilms {
  const desktop = useDesktop()
  const [films, setFilms] = useState<LibraryFilms['films']>(null)
  const [reload, setReload] = useState<() => void>(() => () => undefined)
  useEffect(() => {
    const following = followFilms(desktop, setFilms)
    setReload(() => following.reload)
    return following.end
  }, [desktop])
  return { films, reload }
}

function followFilms(
  desktop: Pick<Desktop, 'onLibraryChanged' | 'searchListLibrary'>,
  show: (films: readonly ListedLibraryVideo[]) => void,
) {
  let isFollowing = true
  let isLoading = false
  /** Something changed while the list was on its way. */
  let isOutdated = false
  let lastAt = Number.NEGATIVE_INFINITY
  let waiting: Timer | null = null
  const load = async () => {
    waiting = null
    lastAt = pageTimers.now()
    isLoading = true
    const films = await desktop.searchListLibrary().catch(() => null)
    isLoading = false
    if (!isFollowing) return
    if (films) show(films)
    if (isOutdated) reload()
  }
  const reload = () => {
    // A list of slow drives takes its time; asking again would only put it off.
    isOutdated = isLoading
    if (isLoading) return
    waiting ??= pageTimers.after(Math.max(0, lastAt + reloadEveryMs - pageTimers.now()), () => void load())
  }
  void load()
  const ends = [desktop.onLibraryChanged(reload), followBatch(reload)]
  return {
    reload,
    end: () => {
      isFollowing = false
      waiting?.cancel()
      for (const end of ends) end()
    },
  }
}

/** Each film of a batch is in the list as soon as it has been analysed. */
function followBatch(onFilm: () => void): () => void {
  let last = sourceIndexStatus.get()
  return sourceIndexStatus.subscribe(() => {
    const now = sourceIndexStatus.get()
    if (now.done !== last.done || now.busy !== last.busy) onFilm()
    last = now
  })
}
