import { createHandDrivenTimers } from '../../../../common/hand-driven-timers.ts'
import { readReferenceExtract } from '../../../../common/production/remake-script.ts'
import { createDesktopDouble } from '../../../kit/desktop-double.ts'
import { openWizard } from './wizard.ts'
import type { ComposeSnapshot } from './wizard-record.ts'

export const extract = readReferenceExtract({
  title: '골목',
  top_text: '밤',
  segments: [{ timecode: '00:01', text: '안녕' }],
})

/** A wizard over a history that is kept in memory. Calls may be held back and answered by hand. */
export function openWizardForTests(answers: Parameters<typeof createDesktopDouble>[0] = {}) {
  const timers = createHandDrivenTimers()
  const entries = new Map<string, { edits: unknown; completion?: unknown }>()
  const double = createDesktopDouble({
    templatesList: () => [],
    modeCListPresets: () => ({ presets: [] }),
    getGeminiApiKey: () => 'handle',
    getDefaultWorkDir: (name) => `/videos/${name}`,
    modeBProbeSource: () => ({ is_long: false }),
    modeCProbeSource: () => ({ is_too_long: false }),
    modeCExtractSubtitles: () => extract,
    modeCRemakeExtractFrame: () => ({ mime_type: 'image/png', image_b64: 'AA' }),
    historyCreate: ({ edits }) => {
      const id = `sess_${entries.size}`
      entries.set(id, { edits })
      return { id }
    },
    historySaveEdits: (id, edits) => {
      const entry = entries.get(id)
      if (!entry) return null
      entries.set(id, { ...entry, edits })
      return { id }
    },
    historyMarkCompleted: (id, completion) => {
      const entry = entries.get(id)
      if (!entry) return null
      entries.set(id, { ...entry, completion })
      return { id }
    },
    historyLoad: (id) => {
      const entry = entries.get(id)
      return entry ? { entry: { id }, analysis: {}, edits: entry.edits } : null
    },
    historyDelete: (id) => entries.delete(id),
    monitorMarkRemade: () => undefined,
    runnerCancel: () => undefined,
    ...answers,
  })
  const { context, leave } = openWizard({
    bridge: double.desktop,
    confirm: async () => true,
    timers,
    owner: () => 'me@example.com',
  })
  const called = (name: string) => double.calls.filter(([operation]) => operation === name)
  return { context, leave, timers, entries, called, record: () => context.store.get() }
}

export const scriptOf = (...lines: string[]): ComposeSnapshot => ({
  lines,
  lineKinds: lines.map(() => 'subtitle'),
  lineRefSecs: lines.map(() => null),
  sourceKinds: [],
  screenTexts: [],
  topText: '밤',
  tts: null,
  origClips: null,
  scripts: null,
})
