import type { EditAction, MenuEntry } from './edit-menu.ts'

/**
 * What travels between a page and the service process, as JSON texts over one socket. A page first says who it is; the
 * key proves that it is a window's own top document, for nothing else is given it.
 */
export type PageMessage =
  | { readonly kind: 'hello'; readonly key: string | null }
  | { readonly kind: 'call'; readonly id: number; readonly operation: string; readonly args: readonly unknown[] }
  | { readonly kind: 'window'; readonly news: WindowNews }

/** What the window's frame needs to know of its page. */
export type WindowNews =
  | { readonly type: 'ready' }
  | { readonly type: 'open-window'; readonly url: string }
  | { readonly type: 'leave'; readonly url: string }
  /** The outer size, once the user lets go of the window's edge. */
  | { readonly type: 'resized'; readonly width: number; readonly height: number }
  | { readonly type: 'battery'; readonly charging: boolean }
  | { readonly type: 'menu-action'; readonly action: EditAction }
  | {
      readonly type: 'context-menu'
      readonly x: number
      readonly y: number
      readonly editable: boolean
      readonly selection: string
      readonly can: Readonly<Record<EditAction, boolean>>
    }

export type ServiceMessage =
  | { readonly kind: 'answer'; readonly id: number; readonly value?: unknown }
  | { readonly kind: 'failure'; readonly id: number; readonly message: string }
  | { readonly kind: 'event'; readonly event: string; readonly payload?: unknown }
  | { readonly kind: 'swallow-keys'; readonly keys: readonly string[] }
  | { readonly kind: 'menu'; readonly x: number; readonly y: number; readonly entries: readonly MenuEntry[] }

/** The page's origin, the same in every run, so that its local storage survives restarts. */
export const pageOrigin = 'http://tallowin.localhost'

/** Path of the socket on the page's own origin. */
export const socketPath = '/service'

/** Addresses of local media as the service process hands them out, and where the page's origin serves them. */
export const mediaScheme = 'kestrelby-media:'
export const mediaPath = '/media/'

/** Name under which a window's top document finds its key. */
export const windowKeyName = '__tallowinKey'

/** Set beside the key in development builds, which let the developer tools use the page's `desktop`. */
export const developmentMarkName = '__tallowinDevelopment'

/** Name under which the page keeps dropped files until their paths are known. */
export const droppedFilesName = '__tallowinFiles'

/** A key press as one text: modifiers in a fixed order, then the physical key. */
export function keyPressName(press: {
  readonly control: boolean
  readonly meta: boolean
  readonly shift: boolean
  readonly alt: boolean
  readonly code: string
}): string {
  return `${press.control ? 'c' : ''}${press.meta ? 'm' : ''}${press.shift ? 's' : ''}${press.alt ? 'a' : ''}:${press.code}`
}
