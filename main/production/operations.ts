/*
 * Gathers the groups of production operations into one object and adds a few single orders, such
 * as ping, cancel and quit. All groups work from the same parts, and so with the same runner and
 * run tokens. The order of the entries matters: the wrapped analyses, subtitle extraction and
 * script writing stand after the spread that brings their plain versions, because a later key
 * replaces an earlier one.
 */
import { flag, number, shape, text } from '../../common/json-shape.ts'
import type { Call } from '../operations.ts'
import { askRunner } from '../runner/ask-runner.ts'
import { completeParams } from './complete-params.ts'
import { cutOperations } from './cut-operations.ts'
import { materialOperations } from './material-operations.ts'
import type { RemakeParts } from './production-parts.ts'
import { remakeExportOperations } from './remake-exports.ts'
import { remakeOperations } from './remake-operations.ts'
import { soleWizardOrders } from './wizard-orders.ts'

const readPing = shape<{ reply: string; python_version: string; pid: number }>({
  reply: text,
  python_version: text,
  pid: number,
})

const readCancel = shape<{ requested: boolean }>({ requested: flag })

/** What the production desks ask of the runner. */
export function productionOperations(parts: RemakeParts) {
  const ask = askRunner(parts.runner)
  const { withDeviceToken } = completeParams(parts)
  // Guards against ordering the same work twice; the name passed along tells the operations apart.
  const sole = soleWizardOrders(parts.runs)
  const cuts = cutOperations(parts)
  const remakes = remakeOperations(parts)

  return {
    ...cuts,
    modeAAnalyze: sole('modeAAnalyze', cuts.modeAAnalyze),
    modeBAnalyze: sole('modeBAnalyze', cuts.modeBAnalyze),
    ...remakes,
    modeCExtractSubtitles: sole('modeCExtractSubtitles', remakes.modeCExtractSubtitles),
    modeCGenerateScripts: sole('modeCGenerateScripts', remakes.modeCGenerateScripts),
    ...remakeExportOperations(parts),
    ...materialOperations(parts),

    ping: (_call: Call, message: string) => ask('ping', readPing, { message }),
    /** Stops the one run that goes by the token. */
    runnerCancel: async (_call: Call, token: string): Promise<{ readonly requested: boolean }> => {
      // The token is cancelled in this process first. If that finds nothing to cancel, the runner
      // is not asked at all.
      if (!parts.runs.cancel(token)) return { requested: false }
      return ask('runner.cancel', readCancel, { target_run_token: token })
    },
    assistantChat: async (_call: Call, request: { readonly persona: string; readonly vars: object }) =>
      ask('assistant.chat', shape<{ text: string }>({ text }), await withDeviceToken(request)),

    videoProbeForm: (_call: Call, videoId: string) => parts.probeVideoForm(videoId),
    appQuit: () => {
      // The answer leaves first.
      parts.platform.timers.after(0, () => parts.platform.application.quit())
    },
  }
}
