import { useEffect, useState } from 'react'
import type { ListedLibraryVideo } from '../../../common/search/library-video.ts'
import { useDesktop } from '../../kit/desktop-context.ts'
import { cleanInvokeError } from '../../kit/error-text.ts'

/** The films that the archive keeps, as far as they have been asked for. */
export type Library =
  | { readonly status: 'loading' }
  | { readonly status: 'failed'; readonly message: string }
  | { readonly status: 'listed'; readonly videos: readonly ListedLibraryVideo[] }

/** Asks once, when the component appears. */
export function useLibrary(): Library {
  const desktop = useDesktop()
  const [library, setLibrary] = useState<Library>({ status: 'loading' })
  useEffect(() => {
    let wanted = true
    const show = (next: Library) => {
      if (wanted) setLibrary(next)
    }
    desktop.searchListLibrary().then(
      (videos) => show({ status: 'listed', videos: videos.map(withComposedName) }),
      (failure) => show({ status: 'failed', message: cleanInvokeError(failure) }),
    )
    return () => {
      wanted = false
    }
  }, [desktop])
  return library
}

/** Some systems store Korean names in single letters, which no typed text would match. */
function withComposedName(video: ListedLibraryVideo): ListedLibraryVideo {
  return { ...video, file_name: video.file_name.normalize('NFC') }
}

export function filterText(typed: string): string {
  return typed.trim().toLowerCase()
}
