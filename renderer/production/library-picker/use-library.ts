import { useEffect, useState } from 'react'
import type { ListedLibraryVideo } from '../../../common/search/library-video.ts'
import { useDesktop } from '../../kit/service/desktop-context.ts'
import { followLibrary } from './follow-library.ts'

/** The films that the archive keeps, as far as they have been asked for. */
export type Library =
  | { readonly status: 'loading' }
  | { readonly status: 'failed'; readonly message: string }
  | { readonly status: 'listed'; readonly videos: readonly ListedLibraryVideo[] }

/** Also shows what is taken in meanwhile. */
export function useLibrary(): Library {
  const desktop = useDesktop()
  const [library, setLibrary] = useState<Library>({ status: 'loading' })
  useEffect(() => {
    const following = followLibrary(desktop, {
      onListed: (videos) => setLibrary({ status: 'listed', videos }),
      onFailed: (message) => setLibrary((last) => (last.status === 'listed' ? last : { status: 'failed', message })),
    })
    return following.end
  }, [desktop])
  return library
}

export function filterText(typed: string): string {
  return typed.normalize('NFC').trim().toLowerCase()
}
