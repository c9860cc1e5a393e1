import type { Timer } from '../../../common/races.ts'
import type { ListedLibraryVideo } from '../../../common/search/library-video.ts'
import { pageTimers } from '../../kit/page-timers.ts'
import type { Desktop } from '../../kit/service/desktop-context.ts'
import { failureSentence } from '../../kit/texts/task-errors.ts'

/** While thousands of films are taken in the library changes all the time; it is read anew at most this often. */
const reloadEveryMs = 1_000
/** A list that can't be read is tried again: its file may only be busy. */
const retryAfterMs = 5_000

interface LibraryFollower {
  readonly onListed: (films: readonly ListedLibraryVideo[]) => void
  /** The last list still stands. */
  readonly onFailed?: (message: string) => void
}

/** Reads the films that the archive keeps, now and whenever they have changed. */
export function followLibrary(
  desktop: Pick<Desktop, 'onLibraryChanged' | 'searchListLibrary'>,
  { onListed, onFailed }: LibraryFollower,
): { readonly reload: () => void; readonly end: () => void } {
  let isFollowing = true
  let isLoading = false
  /** Something changed while the list was on its way. */
  let isOutdated = false
  let lastAt = Number.NEGATIVE_INFINITY
  let waiting: Timer | null = null
  let retry: Timer | null = null
  const load = async () => {
    waiting = null
    retry?.cancel()
    lastAt = pageTimers.now()
    isLoading = true
    try {
      const films = await desktop.searchListLibrary()
      if (isFollowing) onListed(films)
    } catch (failure) {
      if (isFollowing) {
        onFailed?.(failureSentence(failure))
        retry = pageTimers.after(retryAfterMs, reload)
      }
    }
    isLoading = false
    if (isFollowing && isOutdated) reload()
  }
  const reload = () => {
    // A list of slow drives takes its time; asking again would only put it off.
    isOutdated = isLoading
    if (isLoading) return
    waiting ??= pageTimers.after(Math.max(0, lastAt + reloadEveryMs - pageTimers.now()), () => void load())
  }
  void load()
  const unsubscribe = desktop.onLibraryChanged(reload)
  return {
    reload,
    end: () => {
      isFollowing = false
      waiting?.cancel()
      retry?.cancel()
      unsubscribe()
    },
  }
}
