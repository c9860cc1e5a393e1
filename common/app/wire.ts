/**
 * What travels between the page and the service process, as JSON texts over one socket. A page first says who it is;
 * the key proves that it is the main window's own top document.
 */
export type PageMessage =
  | { readonly kind: 'hello'; readonly key: string | null; readonly url: string; readonly top: boolean }
  | { readonly kind: 'call'; readonly id: number; readonly operation: string; readonly args: readonly unknown[] }

export type ServiceMessage =
  | { readonly kind: 'answer'; readonly id: number; readonly value?: unknown }
  | { readonly kind: 'failure'; readonly id: number; readonly message: string }
  | { readonly kind: 'event'; readonly event: string; readonly payload?: unknown }

/** The page's origin, the same in every run, so that its local storage survives restarts. */
export const pageOrigin = 'http://tallowin.localhost'

/** Path of the socket on the page's own origin. */
export const socketPath = '/service'
