import { type RefObject, useEffect, useRef } from 'react'

/** Asks a list to show a voice; each new record does so once. */
export interface VoiceFocus {
  /** The voice's key. */
  readonly key: string
}

type ElementRef = RefObject<HTMLElement | null>

/** What is asked for when the list opens is in view anyway. */
export function useVoiceFocus(focus: VoiceFocus | undefined, list: ElementRef, sections: ElementRef): void {
  const handled = useRef(focus)
  useEffect(() => {
    if (!focus || handled.current === focus || !list.current || !sections.current) return
    handled.current = focus
    const rows = [...list.current.querySelectorAll<HTMLElement>('[data-voice]')]
    flashVoiceRows(
      rows.filter((row) => row.dataset.voice === focus.key),
      sections.current,
    )
  }, [focus, list, sections])
}

const flashId = 'voice-focus'

const ring = (alpha: number) => `inset 0 0 0 1.5px rgb(240 198 116 / ${alpha})`
const lit = { boxShadow: ring(0.95), backgroundColor: 'rgb(240 198 116 / 0.18)' }

/** Shows the user where a voice is: the first row in the container comes to its middle, and all of them light up. */
function flashVoiceRows(rows: readonly HTMLElement[], container: HTMLElement): void {
  const first = rows.find((row) => container.contains(row))
  if (first) {
    const row = first.getBoundingClientRect()
    const offset = row.top - container.getBoundingClientRect().top
    container.scrollBy({ top: offset - (container.clientHeight - row.height) / 2 })
  }
  for (const row of rows) {
    for (const flash of row.getAnimations()) if (flash.id === flashId) flash.cancel()
    const keyframes = [lit, { ...lit, offset: 0.55 }, { boxShadow: ring(0) }]
    row.animate(keyframes, { id: flashId, duration: 2_200, easing: 'ease-out' })
  }
}
