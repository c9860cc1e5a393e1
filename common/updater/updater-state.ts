/** Where the application's own update stands. Nothing is downloaded or installed without the user asking. */
export type UpdaterState =
  /** Nothing newer is known; `checked` tells whether anybody has looked. */
  | { readonly status: 'idle'; readonly checked: boolean }
  | { readonly status: 'checking' }
  | { readonly status: 'available'; readonly version: string; readonly sizeBytes: number | null }
  | ({ readonly status: 'downloading'; readonly version: string } & UpdateProgress)
  | { readonly status: 'downloaded'; readonly version: string }
  | {
      readonly status: 'error'
      readonly phase: 'check' | 'download' | 'install'
      readonly message: string
      readonly version: string | null
    }
  /** This build does not update itself. */
  | { readonly status: 'unsupported' }

export interface UpdateProgress {
  /** 0 to 100. */
  readonly percent: number
  readonly bytesPerSecond: number
  readonly transferred: number
  readonly total: number
}

export type UpdaterEvent =
  | { readonly kind: 'unsupported' | 'checking' | 'not-available' | 'cancelled' }
  | { readonly kind: 'available'; readonly version: string; readonly sizeBytes: number | null }
  | ({ readonly kind: 'progress' } & Partial<UpdateProgress>)
  | { readonly kind: 'downloaded'; readonly version: string }
  | { readonly kind: 'error'; readonly message: string }

/** Returns the state itself when the event changes nothing. */
export function nextUpdaterState(state: UpdaterState, event: UpdaterEvent): UpdaterState {
  if (state.status === 'unsupported') return state
  const version = ('version' in state && state.version) || null
  const isBusy = state.status === 'downloading' || state.status === 'downloaded'
  switch (event.kind) {
    case 'unsupported':
      return { status: 'unsupported' }
    case 'checking':
      return isBusy ? state : { status: 'checking' }
    case 'not-available':
      return isBusy ? state : { status: 'idle', checked: true }
    case 'available':
      if (isBusy && version === event.version) return state
      return { status: 'available', version: event.version, sizeBytes: event.sizeBytes }
    case 'progress':
      if (version === null) return state
      return {
        status: 'downloading',
        version,
        percent: Math.min(100, amount(event.percent)),
        bytesPerSecond: amount(event.bytesPerSecond),
        transferred: amount(event.transferred),
        total: amount(event.total),
      }
    case 'downloaded':
      return { status: 'downloaded', version: event.version }
    case 'cancelled':
      return version === null ? { status: 'idle', checked: true } : { status: 'available', version, sizeBytes: null }
    case 'error':
      return { status: 'error', phase: failedPhase(state), message: event.message, version }
  }
}

const amount = (value: number | undefined) => (value !== undefined && value > 0 ? value : 0)

function failedPhase({ status }: UpdaterState): 'check' | 'download' | 'install' {
  if (status === 'downloading') return 'download'
  return status === 'downloaded' ? 'install' : 'check'
}
