/** A short notice in the corner of the main window. */
export interface ToastRecord {
  readonly kind: 'success' | 'info' | 'error'
  readonly text: string
  readonly action?: ToastAction
  /** Keep the notice up longer. */
  readonly hold?: boolean
}

export interface ToastAction {
  readonly label: string
  /** "download" opens the address in the system's browser. */
  readonly go: string
  readonly url: string
}
