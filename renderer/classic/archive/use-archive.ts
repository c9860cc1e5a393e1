import { useRef, useState } from 'react'
import type { FollowedChannel, ReferenceItem, TaxonomyEntry } from '../../../common/references/reference-records.ts'
import { showToast } from '../../kit/notices/toast.tsx'
import { useDesktop } from '../../kit/service/desktop-context.ts'
import { cleanInvokeError } from '../../kit/texts/error-text.ts'
import { failureSentence, taskErrorText } from '../../kit/texts/task-errors.ts'
import { useNewestLoad } from './use-newest-load.ts'

export interface Archive {
  readonly items: readonly ReferenceItem[]
  readonly taxonomy: readonly TaxonomyEntry[]
  /** Before that nobody knows how much there is. */
  readonly isRead: boolean
  readonly isLoading: boolean
  readonly problem: string | null
  readonly reload: () => void
  readonly toggleFavorite: (item: ReferenceItem) => void
}

interface SetStar {
  readonly isOn: boolean
  isStored: boolean
}

/** The archive as the account sees it. */
export function useArchive(): Archive {
  const desktop = useDesktop()
  const [content, setContent] = useState<Pick<Archive, 'items' | 'taxonomy' | 'isRead'>>({
    items: [],
    taxonomy: [],
    isRead: false,
  })
  const [problem, setProblem] = useState<string | null>(null)
  const stars = useRef(new Map<string, SetStar>())
  const { isLoading, load } = useNewestLoad({
    read: () => {
      setProblem(null)
      for (const [id, { isStored }] of stars.current) if (isStored) stars.current.delete(id)
      return Promise.all([desktop.referenceListV2(), desktop.referenceTaxonomyList()])
    },
    loaded: ([items, taxonomy]) => {
      // A star that was set since the load began is newer than what comes back.
      const withStar = (item: ReferenceItem) => ({
        ...item,
        favorite: stars.current.get(item.id)?.isOn ?? item.favorite,
      })
      setContent({ items: items.map(withStar), taxonomy, isRead: true })
    },
    failed: (failure) =>
      setProblem(
        cleanInvokeError(failure) ? taskErrorText(failure, 'company').text : '레퍼런스를 불러오지 못했습니다.',
      ),
  })
  const toggleFavorite = ({ id, favorite }: ReferenceItem) => {
    setContent((now) => ({
      ...now,
      items: now.items.map((item) => (item.id === id ? { ...item, favorite: !favorite } : item)),
    }))
    const star: SetStar = { isOn: !favorite, isStored: false }
    stars.current.set(id, star)
    desktop.referenceFavoriteSet(id, star.isOn).then(
      () => {
        star.isStored = true
      },
      (failure) => {
        showToast({ kind: 'error', text: `즐겨찾기를 바꾸지 못했어요 — ${failureSentence(failure, 'company')}` })
        // What is stored shows again.
        if (stars.current.get(id) === star) stars.current.delete(id)
        void load()
      },
    )
  }
  return { ...content, isLoading, problem, reload: () => void load(), toggleFavorite }
}

export interface FollowedChannels {
  /** Null until they have been read for the first time. */
  readonly channels: readonly FollowedChannel[] | null
  readonly isLoading: boolean
  readonly reload: () => void
}

export function useFollowedChannels(): FollowedChannels {
  const desktop = useDesktop()
  const [channels, setChannels] = useState<FollowedChannels['channels']>(null)
  const { isLoading, load } = useNewestLoad({ read: () => desktop.referenceListChannelSubs(), loaded: setChannels })
  return { channels, isLoading, reload: () => void load() }
}
