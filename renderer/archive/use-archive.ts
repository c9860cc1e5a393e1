import { useState } from 'react'
import type { FollowedChannel, ReferenceItem, TaxonomyEntry } from '../../common/references/reference-records.ts'
import { useDesktop } from '../kit/desktop-context.ts'
import { cleanInvokeError } from '../kit/error-text.ts'
import { useNewestLoad } from './use-newest-load.ts'

export interface Archive {
  readonly items: readonly ReferenceItem[]
  readonly taxonomy: readonly TaxonomyEntry[]
  readonly isLoading: boolean
  readonly problem: string | null
  readonly reload: () => void
  readonly toggleFavorite: (item: ReferenceItem) => void
}

/** The archive as the account sees it. */
export function useArchive(): Archive {
  const desktop = useDesktop()
  const [content, setContent] = useState<Pick<Archive, 'items' | 'taxonomy'>>({ items: [], taxonomy: [] })
  const [problem, setProblem] = useState<string | null>(null)
  const { isLoading, load } = useNewestLoad({
    read: () => {
      setProblem(null)
      return Promise.all([desktop.referenceListV2(), desktop.referenceTaxonomyList()])
    },
    loaded: ([items, taxonomy]) => setContent({ items, taxonomy }),
    failed: (failure) => setProblem(cleanInvokeError(failure) || '레퍼런스를 불러오지 못했습니다.'),
  })
  const toggleFavorite = ({ id, favorite }: ReferenceItem) => {
    setContent((now) => ({
      ...now,
      items: now.items.map((item) => (item.id === id ? { ...item, favorite: !favorite } : item)),
    }))
    // What is stored shows again when the star could not be set.
    desktop.referenceFavoriteSet(id, !favorite).catch(load)
  }
  return { ...content, isLoading, problem, reload: () => void load(), toggleFavorite }
}

export interface FollowedChannels {
  readonly channels: readonly FollowedChannel[]
  readonly isLoading: boolean
  readonly reload: () => void
}

export function useFollowedChannels(): FollowedChannels {
  const desktop = useDesktop()
  const [channels, setChannels] = useState<readonly FollowedChannel[]>([])
  const { isLoading, load } = useNewestLoad({ read: () => desktop.referenceListChannelSubs(), loaded: setChannels })
  return { channels, isLoading, reload: () => void load() }
}
