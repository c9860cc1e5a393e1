import { keyPressName, type MenuLine, type ServiceMessage, type WindowNews } from '../common/app/wire.ts'

/**
 * What a desktop window does around its page, where the browser would behave like a browser: no second windows, our own
 * edit menu, no browser shortcuts. The service process decides; this carries it out.
 */
export function installWindowFrame(
  page: Window & typeof globalThis,
  connection: {
    tellWindow(news: WindowNews): void
    onShellMessage(listener: (message: ServiceMessage) => void): void
  },
): void {
  let swallowed: ReadonlySet<string> = new Set()
  connection.onShellMessage((message) => {
    if (message.kind === 'swallow-keys') swallowed = new Set(message.keys)
    if (message.kind === 'menu')
      showMenu(page.document, message, (action) => connection.tellWindow({ type: 'menu-action', action }))
  })

  page.addEventListener(
    'keydown',
    (event) => {
      const press = {
        control: event.ctrlKey,
        meta: event.metaKey,
        shift: event.shiftKey,
        alt: event.altKey,
        code: event.code,
      }
      if (!swallowed.has(keyPressName(press))) return
      event.preventDefault()
      event.stopImmediatePropagation()
    },
    { capture: true },
  )
  page.addEventListener('keydown', (event) => {
    // A browser's own shortcuts (new window, print, save the page) have no place in an application.
    if ((event.ctrlKey || event.metaKey) && !event.altKey && browserShortcuts.has(event.code)) event.preventDefault()
  })

  page.open = (url) => {
    connection.tellWindow({ type: 'open-window', url: new URL(String(url ?? ''), page.location.href).href })
    return null
  }
  page.addEventListener('click', (event) => {
    const link = event.composedPath().find((node) => node instanceof page.HTMLAnchorElement)
    if (!link?.href || event.defaultPrevented) return
    const target = new URL(link.href)
    const newWindow = link.target !== '' && link.target !== '_self'
    const foreignScheme = target.protocol !== 'http:' && target.protocol !== 'https:' && target.protocol !== 'blob:'
    if (!newWindow && !foreignScheme) return
    if (link.hasAttribute('download')) return
    event.preventDefault()
    connection.tellWindow({ type: newWindow ? 'open-window' : 'leave', url: link.href })
  })
  // Files dropped beside a drop target would replace the page.
  page.addEventListener('dragover', (event) => event.preventDefault())
  page.addEventListener('drop', (event) => event.preventDefault())

  page.addEventListener('contextmenu', (event) => {
    if (event.defaultPrevented) return
    event.preventDefault()
    const field = event.composedPath()[0]
    const editable =
      (field instanceof page.HTMLElement && field.isContentEditable) ||
      field instanceof page.HTMLTextAreaElement ||
      (field instanceof page.HTMLInputElement && field.selectionStart !== undefined)
    const can = (command: string) => page.document.queryCommandEnabled(command)
    connection.tellWindow({
      type: 'context-menu',
      x: event.clientX,
      y: event.clientY,
      editable,
      selection: selectedText(page, field),
      can: {
        undo: can('undo'),
        redo: can('redo'),
        cut: can('cut'),
        copy: can('copy'),
        paste: editable,
        selectAll: can('selectAll'),
      },
    })
  })

  page.addEventListener('load', () => connection.tellWindow({ type: 'ready' }))
  let resized: ReturnType<typeof setTimeout> | undefined
  page.addEventListener('resize', () => {
    clearTimeout(resized)
    const tell = () => connection.tellWindow({ type: 'resized', width: page.outerWidth, height: page.outerHeight })
    resized = setTimeout(tell, 200)
  })
  watchBattery(page, (charging) => connection.tellWindow({ type: 'battery', charging }))
}

/** KeyF stays: finding text on the page is welcome. */
const browserShortcuts = new Set([
  'KeyN',
  'KeyT',
  'KeyP',
  'KeyS',
  'KeyO',
  'KeyU',
  'KeyH',
  'KeyJ',
  'KeyD',
  'KeyG',
  'KeyE',
])

function selectedText(page: Window & typeof globalThis, field: EventTarget | undefined): string {
  if (field instanceof page.HTMLTextAreaElement || field instanceof page.HTMLInputElement) {
    return field.value.slice(field.selectionStart ?? 0, field.selectionEnd ?? 0)
  }
  return page.getSelection()?.toString() ?? ''
}

interface Battery extends EventTarget {
  readonly charging: boolean
}

function watchBattery(page: Window, tell: (charging: boolean) => void): void {
  const navigator = page.navigator as Navigator & { getBattery?: () => Promise<Battery> }
  navigator
    .getBattery?.()
    .then((battery) => battery.addEventListener('chargingchange', () => tell(battery.charging)))
    // A computer without a battery has nothing to tell.
    .catch(() => undefined)
}

const menuStyle = `
  :host { all: initial }
  .menu { position: fixed; z-index: 2147483647; min-width: 190px; padding: 4px; border-radius: 8px; background: #22242b;
    color: #f2f2f5; border: 1px solid #383a42; box-shadow: 0 8px 24px rgb(0 0 0 / 40%); font: 13px Pretendard, sans-serif;
    user-select: none }
  button { all: unset; box-sizing: border-box; display: flex; justify-content: space-between; gap: 24px; width: 100%;
    padding: 6px 10px; border-radius: 5px; white-space: nowrap }
  button:hover:not(:disabled), button:focus-visible { background: #3a3d47 }
  button:disabled { opacity: .4 }
  span { color: #a6a7ae }
  hr { border: 0; border-top: 1px solid #383a42; margin: 4px 6px }
`

function showMenu(
  document: Document,
  menu: { readonly x: number; readonly y: number; readonly entries: readonly MenuLine[] },
  choose: (action: string) => void,
): void {
  const host = document.createElement('div')
  const root = host.attachShadow({ mode: 'closed' })
  const style = document.createElement('style')
  style.textContent = menuStyle
  const box = document.createElement('div')
  box.className = 'menu'
  box.setAttribute('role', 'menu')
  const close = () => {
    host.remove()
    document.removeEventListener('keydown', onKey, true)
  }
  const onKey = (event: KeyboardEvent) => {
    if (event.key !== 'Escape') return
    event.stopImmediatePropagation()
    close()
  }
  for (const entry of menu.entries) {
    if (entry.kind === 'separator') {
      box.append(document.createElement('hr'))
      continue
    }
    const item = document.createElement('button')
    item.setAttribute('role', 'menuitem')
    item.disabled = !entry.enabled
    const shortcut = document.createElement('span')
    shortcut.textContent = entry.shortcut
    item.append(entry.label, shortcut)
    // The field keeps its focus and its selection, so the edit action reaches it.
    item.addEventListener('pointerdown', (event) => event.preventDefault())
    item.addEventListener('click', () => {
      close()
      choose(entry.action)
    })
    box.append(item)
  }
  root.append(style, box)
  document.body.append(host)
  box.style.left = `${Math.max(0, Math.min(menu.x, document.documentElement.clientWidth - box.offsetWidth - 4))}px`
  box.style.top = `${Math.max(0, Math.min(menu.y, document.documentElement.clientHeight - box.offsetHeight - 4))}px`
  document.addEventListener('keydown', onKey, true)
  setTimeout(() => {
    const outside = (event: Event) => {
      if (event.composedPath().includes(host)) return
      document.removeEventListener('pointerdown', outside, true)
      close()
    }
    document.addEventListener('pointerdown', outside, true)
  })
}
