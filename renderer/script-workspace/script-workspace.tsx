import { type ComponentType, useEffect } from 'react'
import { AutopilotView } from './autopilot/autopilot-view.tsx'
import { OnePassCard } from './autopilot/one-pass-card.tsx'
import { ComposeStage } from './compose/compose-stage.tsx'
import { ExportStage } from './export-stage/export-stage.tsx'
import { type ScriptSession, ScriptSessionContext } from './script-session.ts'
import { followUndoKeys } from './undo-keys.ts'
import { useWorkspaceHost } from './workspace-host.ts'

interface ScriptWorkspaceProps {
  readonly session: ScriptSession
  /** For desks that do something else with a confirmed script than to export it at once. */
  readonly ExportScreen?: ComponentType
}

/**
 * Turns an analysed reference short into a final script, and hands that to the export. `script-session.ts` is the work
 * itself, which goes on without this screen.
 *
 *     draft/           the script in the making, its edits and undo
 *     writing/         proposals of the AI, as they are asked for in `script-requests/`
 *     compose/         the screen of the three columns, which stand in `columns/`
 *     original/        the film that the short was cut from; `original-panels/` shows the ways on
 *     pictures/        pictures for shorts without an original
 *     autopilot/       everything from the script to the editor without the user
 *     export-stage/    the confirmed script on its way into an editor
 */
export function ScriptWorkspace({ session, ExportScreen = ExportStage }: ScriptWorkspaceProps) {
  useEffect(() => followUndoKeys(session.draft), [session])
  return (
    <ScriptSessionContext value={session}>
      <Stage ExportScreen={ExportScreen} onePass={session.rules.onePass !== null} />
    </ScriptSessionContext>
  )
}

function Stage({ ExportScreen, onePass }: { readonly ExportScreen: ComponentType; readonly onePass: boolean }) {
  const { stage, autoPilot } = useWorkspaceHost()
  if (autoPilot && !onePass) return <AutopilotView />
  if (stage === 'export') return <ExportScreen />
  return autoPilot ? <OnePassCard /> : <ComposeStage />
}
