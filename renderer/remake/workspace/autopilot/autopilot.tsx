import { useEffect } from 'react'
import { patchStore } from '../../../../common/store.ts'
import { takeVariant } from '../draft/slot-edits.ts'
import { prepareFrame } from '../export-stage/default-frame.ts'
import { loadVoices } from '../export-stage/narration-voice.ts'
import { startExport } from '../export-stage/start-export.ts'
import { hasFinalText } from '../final-script.ts'
import { type ScriptSession, useScriptSession } from '../script-session.ts'
import { startGeneration } from '../writing/write-scripts.ts'
import { isOnePassDesk, type ProductionAction } from './next-action.ts'
import { useNextAction } from './use-next-action.ts'

const voicesRetryMs = 20_000

/** Goes on by itself wherever the desk may; draws nothing. */
export function Autopilot() {
  const session = useScriptSession()
  const action = useNextAction()
  const { production, timers } = session
  useEffect(() => {
    // What every export needs; the issue and shopping desks have exports of their own.
    if (session.host().onExport) {
      prepareFrame(session.extract)
      void loadVoices(session)
    }
    return () => production.reset()
  }, [session, production])
  useEffect(() => {
    if (action) carryOut[action](session)
    if (action !== 'load-voices') return undefined
    const clock = timers.every(voicesRetryMs, () => carryOut[action](session))
    return () => clock.cancel()
  }, [session, action, timers])
  return null
}

const carryOut: Readonly<Record<ProductionAction, (session: ScriptSession) => void>> = {
  write: (session) => {
    patchStore(session.production, { step: 'adopt' })
    // Some desks have begun on their own.
    if (!session.writing.get().run) startGeneration(session, false)
  },
  adopt: (session) => {
    const { draft, member } = session
    const { scripts, slots } = draft.get()
    const [first] = scripts?.variants ?? []
    // What the user has put together stays.
    if (first && !hasFinalText(slots)) draft.edit(takeVariant(first))
    patchStore(session.production, { step: 'export' })
    if (isOnePassDesk(member)) session.host().onTo('export')
  },
  'load-voices': (session) => void loadVoices(session),
  export: (session) => void startExport(session),
}

/** After a failure or a stop, from where it came to. */
export function resumeProduction(session: ScriptSession): void {
  const { scripts, slots } = session.draft.get()
  if (!scripts?.variants.length) startGeneration(session, true)
  else if (hasFinalText(slots)) void startExport(session)
  else patchStore(session.production, { step: 'adopt' })
}
