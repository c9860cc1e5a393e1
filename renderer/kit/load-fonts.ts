const asked = new WeakSet<Window>()

/**
 * The main font comes in many parts, each fetched when a screen first needs one of its syllables. Fetched ahead in a
 * quiet moment, no later screen shows its text in another font first and jumps.
 */
export function loadWholeFont(page: Window, family = 'Pretendard Variable'): void {
  if (asked.has(page)) return
  asked.add(page)
  page.requestIdleCallback?.(
    () => {
      for (const face of page.document.fonts) {
        if (face.family.replaceAll('"', '') !== family) continue
        face.load().catch(() => {
          // The browser tries again when a text needs it.
        })
      }
    },
    { timeout: 5_000 },
  )
}
