import { keyPressName, type ServiceMessage, type WindowNews } from '../common/app/wire.ts'
import { createEditMenu } from './edit-menu.ts'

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
  const menu = createEditMenu(page, (action) => connection.tellWindow({ type: 'menu-action', action }))
  connection.onShellMessage((message) => {
    if (message.kind === 'swallow-keys') swallowed = new Set(message.keys)
    if (message.kind === 'menu') menu.show(message)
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
      if (!swallowed.has(keyPressName(press)) && !menu.takesKey(event)) return
      event.preventDefault()
      event.stopImmediatePropagation()
    },
    { capture: true },
  )
  page.addEventListener('keydown', (event) => {
    // A browser's own shortcuts (new window, print, task manager, clearing its data) have no place in an application.
    const control = (event.ctrlKey || event.metaKey) && !event.altKey
    const shortcuts = control ? browserShortcuts : browserKeys
    const withShift = event.shiftKey && event.code === (control ? 'Delete' : 'Escape')
    if (shortcuts.has(event.code) || withShift) event.preventDefault()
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
    const editable = field instanceof page.Element && field.matches(':read-write')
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

/** Alone they open the browser's help and its way to read with a text cursor. */
const browserKeys = new Set(['F1', 'F7'])

/** With Ctrl or Cmd. KeyF stays: finding text on the page is welcome. */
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
