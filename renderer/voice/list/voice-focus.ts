import { type RefObject, useEffect, useRef } from 'react'

/** Asks a list to show a voice; each new record does so once. */
export interface VoiceFocus {
  /** The voice's key. */
  readonly key: string
}

/** Lights up every row of the voice, so that the user sees where it is. Its place in the list has come into view before. */
export function useVoiceFocus(focus: VoiceFocus | undefined, list: RefObject<HTMLElement | null>): void {
  const handled = useRef(focus)
  useEffect(() => {
    if (!focus || handled.current === focus) return
    handled.current = focus
    // Rows that came into view just now are drawn with the next picture.
    requestAnimationFrame(() => {
      const rows = list.current?.querySelectorAll<HTMLElement>('[data-voice]') ?? []
      for (const row of rows) if (row.dataset.voice === focus.key) flashVoiceRow(row)
    })
  }, [focus, list])
}

const flashId = 'voice-focus'

const ring = (alpha: number) => `inset 0 0 0 1.5px rgb(240 198 116 / ${alpha})`
const lit = { boxShadow: ring(0.95), backgroundColor: 'rgb(240 198 116 / 0.18)' }

function flashVoiceRow(row: HTMLElement): void {
  for (const flash of row.getAnimations()) if (flash.id === flashId) flash.cancel()
  const keyframes = [lit, { ...lit, offset: 0.55 }, { boxShadow: ring(0) }]
  row.animate(keyframes, { id: flashId, duration: 2_200, easing: 'ease-out' })
}
