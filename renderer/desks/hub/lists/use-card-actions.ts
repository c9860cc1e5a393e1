/*
 * Builds the actions of the video cards once per hub, so cards get the same object at each render.
 */
import { useMemo } from 'react'
import type { VideoCardActions } from '../../../video-cards/video-card.tsx'
import { useHub } from '../state/hub.ts'
import { cardActions } from './card-actions.ts'

export function useCardActions(): VideoCardActions {
  const hub = useHub()
  return useMemo(() => cardActions(hub), [hub])
}
