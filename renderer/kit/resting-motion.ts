/**
 * What moves only to please stands still while the user works elsewhere; page.css hands `--motion` to it. An open
 * window would otherwise be drawn anew sixty times a second, all day long. Returns the function that ends it.
 */
export function restMotionWithoutFocus(page: Window): () => void {
  const { documentElement } = page.document
  const follow = () => documentElement.toggleAttribute('data-away', !page.document.hasFocus())
  follow()
  for (const event of ['focus', 'blur']) page.addEventListener(event, follow)
  return () => {
    for (const event of ['focus', 'blur']) page.removeEventListener(event, follow)
  }
}
