import { useEffect, useState } from 'react'
import { ignoreFailure } from '../kit/service/desktop-context.ts'

/** What the badge needs of the channel monitor. */
export interface MonitorBadgeSource {
  monitorGetMatches(owner: string): Promise<{ readonly newCount: number }>
  monitorMarkSeen(owner: string): Promise<unknown>
  onMonitorUpdate(listener: (update: { readonly owner: string | null; readonly newCount: number }) => void): () => void
}

/**
 * Follows the number of new videos. On the monitor's own page they count as seen at once. Returns the function that
 * ends it; an answer that comes later is dropped.
 */
function followMonitorBadge(
  source: MonitorBadgeSource,
  owner: string,
  onMonitorPage: boolean,
  show: (count: number) => void,
): () => void {
  if (!owner) {
    show(0)
    return () => undefined
  }
  if (onMonitorPage) show(0)
  let current = true
  const askCount = async () => {
    const { newCount } = await source.monitorGetMatches(owner)
    if (current && !onMonitorPage) show(newCount)
  }
  ignoreFailure(askCount())
  const endSubscription = source.onMonitorUpdate((update) => {
    if (update.owner !== owner) return
    if (onMonitorPage && update.newCount > 0) ignoreFailure(source.monitorMarkSeen(owner))
    show(onMonitorPage ? 0 : update.newCount)
  })
  return () => {
    current = false
    endSubscription()
  }
}

export function useMonitorBadge(source: MonitorBadgeSource, owner: string, onMonitorPage: boolean): number {
  const [count, setCount] = useState(0)
  useEffect(() => followMonitorBadge(source, owner, onMonitorPage, setCount), [source, owner, onMonitorPage])
  return count
}
