import type { Workshop } from '../use-workshop.ts'
import type { RenderOrder } from './recordings.ts'

type WhatToRender = Pick<RenderOrder, 'paragraph' | 'label' | 'audio' | 'srt'>

/** Has something recorded the way the workshop is set now. */
export function renderOrder(workshop: Workshop, what: WhatToRender): RenderOrder {
  const { tab, usualVoice, speed, sentOptions: options, gap } = workshop
  return { tab, usualVoice, speed, options, gap, ...what }
}
