import type { EditAction, MenuEntry } from '../common/app/edit-menu.ts'

export interface EditMenu {
  show(menu: { readonly x: number; readonly y: number; readonly entries: readonly MenuEntry[] }): void
  /** True when the open menu took the key, so that nothing else may. */
  takesKey(event: KeyboardEvent): boolean
}

const menuStyle = `
  :host { all: initial }
  .menu { position: fixed; z-index: 2147483647; min-width: 190px; padding: 4px; border-radius: 8px; background: #22242b;
    color: #f2f2f5; border: 1px solid #383a42; box-shadow: 0 8px 24px rgb(0 0 0 / 40%);
    font: 13px "Pretendard Variable", Pretendard, sans-serif;
    user-select: none }
  button { all: unset; box-sizing: border-box; display: flex; justify-content: space-between; gap: 24px; width: 100%;
    padding: 6px 10px; border-radius: 5px; white-space: nowrap }
  .marked { background: #3a3d47 }
  button:disabled { opacity: .4 }
  span { color: #a6a7ae }
  hr { border: 0; border-top: 1px solid #383a42; margin: 4px 6px }
`

/**
 * The menu of a right click or of the menu key. The field below keeps the focus and the selection all the time, so that
 * the chosen action reaches it; the keys come through the window's frame.
 */
export function createEditMenu(page: Window & typeof globalThis, choose: (action: EditAction) => void): EditMenu {
  const { document } = page
  let items: readonly HTMLButtonElement[] = []
  let close = () => {}

  const marked = () => items.findIndex((item) => item.classList.contains('marked'))
  const mark = (index: number) => {
    for (const [place, item] of items.entries()) item.classList.toggle('marked', place === index)
  }

  const itemOf = (entry: Extract<MenuEntry, { kind: 'action' }>) => {
    const item = document.createElement('button')
    item.setAttribute('role', 'menuitem')
    item.disabled = !entry.enabled
    const shortcut = document.createElement('span')
    shortcut.textContent = entry.shortcut
    item.append(entry.label, shortcut)
    item.addEventListener('pointerdown', (event) => event.preventDefault())
    item.addEventListener('pointermove', () => mark(items.indexOf(item)))
    item.addEventListener('click', () => {
      close()
      choose(entry.action)
    })
    return item
  }

  return {
    show: ({ x, y, entries }) => {
      close()
      const host = document.createElement('div')
      const style = document.createElement('style')
      style.textContent = menuStyle
      const box = document.createElement('div')
      box.className = 'menu'
      box.setAttribute('role', 'menu')
      box.append(...entries.map((entry) => (entry.kind === 'action' ? itemOf(entry) : document.createElement('hr'))))
      host.attachShadow({ mode: 'closed' }).append(style, box)
      document.body.append(host)
      items = [...box.querySelectorAll<HTMLButtonElement>('button:enabled')]
      const { clientWidth, clientHeight } = document.documentElement
      box.style.left = `${Math.max(0, Math.min(x, clientWidth - box.offsetWidth - 4))}px`
      box.style.top = `${Math.max(0, Math.min(y, clientHeight - box.offsetHeight - 4))}px`

      const open = new AbortController()
      close = () => {
        open.abort()
        host.remove()
        items = []
        close = () => {}
      }
      const closeFromOutside = (event: Event) => {
        if (!event.composedPath().includes(host)) close()
      }
      for (const type of ['pointerdown', 'wheel', 'blur', 'resize']) {
        page.addEventListener(type, closeFromOutside, { capture: true, passive: true, signal: open.signal })
      }
    },
    takesKey: ({ key }) => {
      if (items.length === 0) return false
      if (key === 'ArrowDown') mark((marked() + 1) % items.length)
      else if (key === 'ArrowUp') mark((Math.max(marked(), 0) + items.length - 1) % items.length)
      else if (key === 'Enter' || key === ' ') items[marked()]?.click()
      else close()
      return true
    },
  }
}
