/*
 * Binds the CapCut and Premiere functions to one platform, log, runner and set of system programs.
 * Operations take the call as their first argument and pass the work on; the CapCut launches and
 * force quits share a single CapcutApp, while the running check asks the system anew. Installing a
 * draft gets both CapCut checks handed in as functions.
 */
import { recordOf, textOrNull } from '../../common/json-fields.ts'
import type { Core } from '../app-core/core.ts'
import type { Call } from '../operations.ts'
import { CapcutApp } from './capcut-app.ts'
import { type CapcutInstallParts, installCapcutDraft } from './capcut-install.ts'
import { probeCapcutRunning } from './capcut-processes.ts'
import { isCapcutInstalled } from './capcut-program.ts'
import { isPremiereRunning, openPathWithTimeout } from './premiere.ts'
import { type SystemPrograms, systemPrograms } from './system-programs.ts'

export interface EditorParts {
  readonly noteDraftInstalled: CapcutInstallParts['noteDraftInstalled']
  /**
   * Left out, the real system programs are used.
   */
  readonly programs?: SystemPrograms
}

const askerLimit = 24

/** The video editors on the user's computer that finished work is handed to: CapCut and Premiere. */
export function createEditors(
  { platform, log, runner }: Pick<Core, 'platform' | 'log' | 'runner'>,
  { noteDraftInstalled, programs = systemPrograms }: EditorParts,
) {
  const system = platform.system.id
  // One instance for the life of the editors: a launch affects how a later one judges a CapCut
  // without a window.
  const capcut = new CapcutApp({ platform, programs, log })
  const isRunning = () => probeCapcutRunning(system, programs)
  const isInstalled = () => isCapcutInstalled({ platform, programs })

  const operations = {
    launchCapcut: (_call: Call, options?: { readonly checkLingering?: boolean } | null) =>
      capcut.startCapcutApp({ checkLingering: options?.checkLingering === true }),
    isCapcutRunning: (_call: Call) => isRunning(),
    /** Null when the runner can't say. */
    capcutLocate: async (_call: Call): Promise<{ readonly draftsDir: string | null } | null> => {
      try {
        // An empty folder name becomes null inside the object, which differs from the plain null
        // of a failed call.
        return { draftsDir: textOrNull(recordOf(await runner.call('capcut.locate', {})).drafts_dir) || null }
      } catch {
        return null
      }
    },
    capcutForceQuit: (_call: Call, from?: string) =>
      capcut.forceQuitCapcut(typeof from === 'string' ? from.slice(0, askerLimit) : ''),
    capcutInstallDraft: (_call: Call, draftPath: string) =>
      installCapcutDraft(draftPath, { runner, log, isRunning, isInstalled, noteDraftInstalled }),
    premiereIsRunning: (_call: Call) => isPremiereRunning(system, programs),
  }

  return {
    operations,
    isCapcutRunning: isRunning,
    openPathWithTimeout: (path: string) => openPathWithTimeout(path, platform),
  }
}
