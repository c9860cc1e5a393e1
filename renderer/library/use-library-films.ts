import { useEffect, useState } from 'react'
import type { ListedLibraryVideo } from '../../common/search/library-video.ts'
import { useDesktop } from '../kit/service/desktop-context.ts'
import { followLibrary } from '../production/library-picker/follow-library.ts'
import { sourceIndexStatus } from './index-batch.ts'

export interface LibraryFilms {
  /** Null until they have been read for the first time. */
  readonly films: readonly ListedLibraryVideo[] | null
  /** The last attempt to read them has failed. */
  readonly isUnreadable: boolean
  readonly reload: () => void
}

/** The films of the library, also while a batch takes in more. A list that can't be read leaves the last one standing. */
export function useLibraryFilms(): LibraryFilms {
  const desktop = useDesktop()
  const [films, setFilms] = useState<LibraryFilms['films']>(null)
  const [isUnreadable, setIsUnreadable] = useState(false)
  const [reload, setReload] = useState<() => void>(() => () => undefined)
  useEffect(() => {
    const following = followLibrary(desktop, {
      onListed: (listed) => {
        setFilms(listed)
        setIsUnreadable(false)
      },
      onFailed: () => setIsUnreadable(true),
    })
    const leaveBatch = followBatch(following.reload)
    setReload(() => following.reload)
    return () => {
      leaveBatch()
      following.end()
    }
  }, [desktop])
  return { films, isUnreadable, reload }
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
