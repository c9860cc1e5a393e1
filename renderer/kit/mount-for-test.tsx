import { act, type ReactNode } from 'react'
import { createRoot } from 'react-dom/client'
import { type Desktop, DesktopContext } from './service/desktop-context.ts'
import { createDesktopDouble } from './service/desktop-double.ts'

Reflect.set(globalThis, 'IS_REACT_ACT_ENVIRONMENT', true)

export interface MountedForTest {
  readonly container: HTMLElement
  render(content: ReactNode): Promise<void>
  unmount(): Promise<void>
}

/** Draws a component as the page does; everything it sets off at once has happened when the promise resolves. */
export async function mountForTest(
  content: ReactNode,
  desktop: Desktop = createDesktopDouble().desktop,
): Promise<MountedForTest> {
  const container = document.createElement('div')
  document.body.append(container)
  const root = createRoot(container)
  const render = (next: ReactNode) =>
    act(async () => root.render(<DesktopContext value={desktop}>{next}</DesktopContext>))
  await render(content)
  return {
    container,
    render,
    unmount: async () => {
      await act(async () => root.unmount())
      container.remove()
    },
  }
}

/** The one element that is named or labelled so, anywhere in the window; the beginning will do where no other has it. */
export function findByText(selector: string, text: string): HTMLElement {
  const named = [...document.querySelectorAll<HTMLElement>(selector)].map((element) => ({
    element,
    names: [element.textContent?.trim() ?? '', element.getAttribute('aria-label') ?? ''],
  }))
  const [whole] = named.filter(({ names }) => names.includes(text))
  const [begun, ...others] = named.filter(({ names }) => names.some((name) => name.startsWith(text)))
  const found = whole ?? (others.length === 0 ? begun : undefined)
  if (!found) throw new Error(`${others.length > 0 ? 'more than one' : 'no'} ${selector} "${text}"`)
  return found.element
}

export function press(element: HTMLElement): Promise<void> {
  return act(async () => element.click())
}

export function pressKey(key: string, options: KeyboardEventInit = {}): Promise<void> {
  return act(async () => {
    const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true, ...options })
    const target = document.activeElement ?? document.body
    target.dispatchEvent(event)
  })
}

/** Puts the text into the field at once, as typing or sliding would step by step. */
export function typeInto(field: HTMLElement, text: string): Promise<void> {
  return act(async () => {
    // React watches the field's own property, so the text has to go past it.
    Object.getOwnPropertyDescriptor(Object.getPrototypeOf(field), 'value')?.set?.call(field, text)
    field.dispatchEvent(new Event('input', { bubbles: true }))
  })
}
