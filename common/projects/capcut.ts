/** How a start of CapCut went. */
export type CapcutLaunch =
  | { readonly ok: true }
  | {
      readonly ok: false
      readonly error: string
      /** An earlier CapCut runs on without a window and must be ended first. */
      readonly lingering?: true
    }

export interface CapcutQuit {
  readonly ok: boolean
  readonly stillRunning: boolean
  readonly error?: string
}

/** What became of a draft that was to be put among CapCut's own. */
export type CapcutInstallResult =
  | {
      readonly status: 'installed' | 'same' | 'already'
      readonly installedPath: string
      readonly draftName: string
    }
  /**
   * first_run: CapCut was never opened, so it has no place for drafts yet. missing: the draft is gone. capcut_running: it
   * must be closed first.
   */
  | { readonly status: 'first_run' | 'no_capcut' | 'missing' | 'capcut_running' }
  | { readonly status: 'failed'; readonly error: string }
