import { useCallback, useEffect, useState } from 'react'
import { Generation } from '../../common/races.ts'
import type { FollowedChannel, ReferenceItem, TaxonomyEntry } from '../../common/references/reference-records.ts'
import { useDesktop } from '../kit/desktop-context.ts'
import { cleanInvokeError } from '../kit/error-text.ts'

export interface Archive {
  readonly items: readonly ReferenceItem[]
  readonly taxonomy: readonly TaxonomyEntry[]
  readonly isLoading: boolean
  readonly problem: string | null
  readonly reload: () => void
  readonly toggleFavorite: (item: ReferenceItem) => void
}

/** The archive as the account sees it. Of loads that overlap only the newest counts. */
export function useArchive(): Archive {
  const desktop = useDesktop()
  const [loads] = useState(() => new Generation())
  const [content, setContent] = useState<Pick<Archive, 'items' | 'taxonomy'>>({ items: [], taxonomy: [] })
  const [isLoading, setIsLoading] = useState(true)
  const [problem, setProblem] = useState<string | null>(null)
  const load = useCallback(async () => {
    const run = loads.begin()
    setIsLoading(true)
    setProblem(null)
    try {
      const [items, taxonomy] = await Promise.all([desktop.referenceListV2(), desktop.referenceTaxonomyList()])
      if (!loads.isStale(run)) setContent({ items, taxonomy })
    } catch (failure) {
      if (!loads.isStale(run)) setProblem(cleanInvokeError(failure) || '레퍼런스를 불러오지 못했습니다.')
    }
    if (!loads.isStale(run)) setIsLoading(false)
  }, [desktop, loads])
  useEffect(() => {
    void load()
    return () => void loads.begin()
  }, [load, loads])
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
  const [loads] = useState(() => new Generation())
  const [channels, setChannels] = useState<readonly FollowedChannel[]>([])
  const [isLoading, setIsLoading] = useState(true)
  const load = useCallback(async () => {
    const run = loads.begin()
    setIsLoading(true)
    const listed = await desktop.referenceListChannelSubs().catch(() => null)
    if (loads.isStale(run)) return
    if (listed) setChannels(listed)
    setIsLoading(false)
  }, [desktop, loads])
  useEffect(() => {
    void load()
    return () => void loads.begin()
  }, [load, loads])
  return { channels, isLoading, reload: () => void load() }
}
