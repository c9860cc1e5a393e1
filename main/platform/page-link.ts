import type { AppWindow } from './platform.ts'

/** The road between the pages and the service process, apart from what the desktop itself offers. */
export interface PageLink {
  /** Answers every call that a page makes. */
  serveCalls(serve: (call: PageCall) => Promise<unknown>): void
  /** Sends news to the page of one window. Nothing happens when the page is not there. */
  send(window: AppWindow, event: string, payload: unknown): void
  /** Answers requests for local media; the token names a file that was registered before. */
  serveMedia(serve: (request: MediaRequest) => Promise<MediaAnswer>): void
  /** Local path of a file that was dropped onto a window's page, by the page's number for it. */
  droppedFilePath(window: AppWindow, fileNumber: number): Promise<string>
}

export interface PageCall {
  /** The page's own number for it, the same when it sends the call again because its connection broke. */
  readonly id: number
  readonly operation: string
  readonly args: readonly unknown[]
  readonly sender: CallSender
}

/** Who called, as far as it is proved. */
export interface CallSender {
  /** The window whose own top document made the call; null for any other page or frame. */
  readonly window: AppWindow | null
  /** Address of the calling page, null when it gave none. */
  readonly url: string | null
}

export interface MediaRequest {
  readonly token: string
  readonly range: string | null
}

export interface MediaAnswer {
  readonly status: number
  readonly headers: Readonly<Record<string, string>>
  readonly body: string | { readonly path: string; readonly start: number; readonly end: number } | null
}
