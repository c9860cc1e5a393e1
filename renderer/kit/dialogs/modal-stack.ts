import { focusableIn } from '../fields/focusable.ts'

/** A layer that Escape closes, as long as no other was opened after it. */
export interface OpenLayer {
  readonly element: HTMLElement
  /** Escape was pressed while this was the topmost layer. */
  readonly onEscape: () => void
  /** Takes the focus, keeps Tab inside and gives the focus back; false for a panel beside the page's own content. */
  readonly modal: boolean
}

/** Parts of the window that lie above every dialog keep their own Tab order. */
export const aboveDialogs = { 'data-above-dialogs': '' } as const

interface StackedLayer extends OpenLayer {
  returnFocusTo: Element | null
  /** Where that stood. */
  readonly place: Element | null
}

/**
 * The open layers of one window, the topmost last. It alone listens for Escape and Tab, before any other handler, so
 * that a key never reaches the layer below.
 */
class ModalStack {
  readonly #window: Window & typeof globalThis
  readonly #layers: StackedLayer[] = []

  constructor(page: Window & typeof globalThis) {
    this.#window = page
  }

  get topmost(): OpenLayer | undefined {
    return this.#layers.at(-1)
  }

  /** Remembers where the focus was; the function it gives closes the layer and puts the focus back. */
  open(layer: OpenLayer): () => void {
    const opener = this.#window.document.activeElement
    const entry: StackedLayer = { ...layer, returnFocusTo: opener, place: opener?.parentElement ?? null }
    if (this.#layers.length === 0) this.#window.addEventListener('keydown', this.#onKeyDown, true)
    this.#layers.push(entry)
    return () => this.#close(entry)
  }

  #close(entry: StackedLayer): void {
    const index = this.#layers.indexOf(entry)
    if (index < 0) return
    const wasTopmost = index === this.#layers.length - 1
    this.#layers.splice(index, 1)
    if (this.#layers.length === 0) this.#window.removeEventListener('keydown', this.#onKeyDown, true)
    if (!entry.modal) return
    if (wasTopmost) {
      if (entry.returnFocusTo?.isConnected) focusElement(entry.returnFocusTo)
      else queueMicrotask(() => focusWhatCame(entry.place))
      return
    }
    // A layer above this one still has the focus, and would later give it to an element that is going away now.
    for (const other of this.#layers) {
      if (other.returnFocusTo && entry.element.contains(other.returnFocusTo)) other.returnFocusTo = entry.returnFocusTo
    }
  }

  readonly #onKeyDown = (event: KeyboardEvent): void => {
    const layer = this.topmost
    // While a syllable is being composed, Escape and Tab belong to the input method.
    if (!layer || event.isComposing) return
    if (event.key === 'Escape') {
      event.preventDefault()
      event.stopImmediatePropagation()
      layer.onEscape()
    } else if (event.key === 'Tab') {
      const modal = this.#layers.findLast((open) => open.modal)
      if (modal) keepTabInside(modal.element, event)
    }
  }
}

function keepTabInside(layer: HTMLElement, event: KeyboardEvent): void {
  const active = layer.ownerDocument.activeElement
  if (active?.closest('[data-above-dialogs]')) return
  const inside = focusableIn(layer)
  const first = inside[0]
  const last = inside.at(-1)
  if (!first || !last) {
    event.preventDefault()
    layer.focus()
    return
  }
  if (active === layer.ownerDocument.body) {
    // What had the focus is gone, as a row that was pressed may be. Only the browser knows its place and goes on there.
    bringBackFrom(layer, event.shiftKey ? last : first)
    return
  }
  const outside = !active || active === layer || !layer.contains(active)
  if (event.shiftKey ? outside || active === first : outside || active === last) {
    event.preventDefault()
    const target = event.shiftKey ? last : first
    target.focus()
  }
}

/** The key that is being pressed may not move the focus out of the layer. */
function bringBackFrom(layer: HTMLElement, end: HTMLElement): void {
  const page = layer.ownerDocument
  const onFocus = ({ target }: FocusEvent) => {
    if (target instanceof Element && !layer.contains(target)) end.focus()
  }
  page.addEventListener('focusin', onFocus, { once: true })
  requestAnimationFrame(() => page.removeEventListener('focusin', onFocus))
}

let windowStack: ModalStack | null = null

/** The window's one stack, made on first use so that this module can be loaded anywhere. */
export function modalStack(): ModalStack {
  windowStack ??= new ModalStack(window)
  return windowStack
}

/** In place of the button that asked for it now stands what was chosen. */
function focusWhatCame(place: Element | null): void {
  if (place?.isConnected && place.ownerDocument.activeElement === place.ownerDocument.body)
    focusableIn(place)[0]?.focus()
}

function focusElement(element: Element | null): void {
  if (element?.isConnected && 'focus' in element && typeof element.focus === 'function') element.focus()
}
