import type { ToolReply } from '../../../../common/assistant/app-tools.ts'
import type { AssistantEdition } from '../../../../common/assistant/editions.ts'
import type { Timers } from '../../../../common/races.ts'
import type { Desktop } from '../../../kit/service/desktop-context.ts'
import type { PresetsContext } from '../presets/preset-sync.ts'

/** What the agent's tools work with. */
export interface AppToolsContext extends PresetsContext {
  readonly bridge: PresetsContext['bridge'] &
    Pick<
      Desktop,
      'pobbinToolReply' | 'longformProbe' | 'longformFetchSource' | 'longformExecute' | 'runnerCancel' | 'onProgress'
    >
  readonly timers: Timers
  /** Of the listed conversation that works in the folder. */
  readonly editionOf: (folder: string) => AssistantEdition | null
  /** The edition of the desk on show. */
  readonly desk: () => AssistantEdition | null
  /** The conversation goes on with that preset. */
  readonly followPreset: (threadId: string, presetId: string) => void
}

export const refusal = (text: string): ToolReply => ({ text, isError: true })
