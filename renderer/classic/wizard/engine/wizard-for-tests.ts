import { createHandDrivenTimers } from '../../../../common/hand-driven-timers.ts'
import { readReferenceExtract } from '../../../../common/production/remake-script.ts'
import { registerAccountReset } from '../../../kit/account/account-resets.ts'
import { createDesktopDouble } from '../../../kit/service/desktop-double.ts'
import { openWizard } from './wizard.ts'
import type { ComposeSnapshot } from './wizard-record.ts'

export const extract = readReferenceExtract({
  title: '골목',
  top_text: '밤',
  segments: [{ timecode: '00:01', text: '안녕' }],
})

type Answers = Parameters<typeof createDesktopDouble>[0]

/** A service process with a history that is kept in memory. */
export function historyForTests() {
  const entries = new Map<string, { edits: unknown; completion?: unknown }>()
  const answers = {
    modeCProbeSource: () => ({ is_too_long: false }),
    modeCExtractSubtitles: () => extract,
    historyCreate: ({ edits }: { readonly edits: unknown }) => {
      const id = `sess_${entries.size}`
      entries.set(id, { edits })
      return { id }
    },
    historySaveEdits: (id: string, edits: unknown) => {
      const entry = entries.get(id)
      if (!entry) return null
      entries.set(id, { ...entry, edits })
      return { id }
    },
    historyMarkCompleted: (id: string, completion: unknown) => {
      const entry = entries.get(id)
      if (!entry) return null
      entries.set(id, { ...entry, completion })
      return { id }
    },
    historyLoad: (id: string) => {
      const entry = entries.get(id)
      return entry ? { entry: { id }, analysis: {}, edits: entry.edits } : null
    },
    historyDelete: (id: string) => entries.delete(id),
    monitorMarkRemade: () => undefined,
  } satisfies Answers
  return { entries, answers }
}

/** A wizard over such a history. Calls may be held back and answered by hand. */
export function openWizardForTests(answers: Answers = {}) {
  const timers = createHandDrivenTimers()
  const { entries, answers: known } = historyForTests()
  const double = createDesktopDouble({
    templatesList: () => [],
    modeCListPresets: () => ({ presets: [] }),
    getGeminiApiKey: () => 'handle',
    getDefaultWorkDir: (name) => `/videos/${name}`,
    modeBProbeSource: () => ({ is_long: false }),
    modeCRemakeExtractFrame: () => ({ mime_type: 'image/png', image_b64: 'AA' }),
    runnerCancel: () => undefined,
    orderOpen: () => undefined,
    orderEnd: () => undefined,
    ...known,
    ...answers,
  })
  const { context, leave } = openWizard({
    bridge: double.desktop,
    confirm: async () => true,
    timers,
    owner: () => 'me@example.com',
  })
  // As the office does behind the wizard.
  registerAccountReset('office-runs', () => context.runs.leave())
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
