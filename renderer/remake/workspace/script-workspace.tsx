/*
 * Holds the session of work on one reference and shows the view that fits the desk's stage and
 * autopilot. Props are first filled up to a complete host, and session and host then reach the
 * parts below through two contexts. A session lasts as long as the extract stays the same record.
 * Effects tie it to the outside: undo keys, partial scripts while a run goes on, and the incoming
 * match of the original.
 */
import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import { ignoreFailure, useDesktop } from '../../kit/desktop-context.ts'
import { pageTimers } from '../../kit/page-timers.ts'
import { useStore } from '../../kit/use-store.ts'
import { referenceFirstFrame, rememberSrtWindows } from '../../production/draft/production-stores.ts'
import { MaterialsStage } from '../subtitle-shorts/materials-stage.tsx'
import { Autopilot } from './autopilot/autopilot.tsx'
import { AutopilotView } from './autopilot/autopilot-view.tsx'
import { isOnePassDesk } from './autopilot/next-action.ts'
import { OnePassCard } from './autopilot/one-pass-card.tsx'
import { ComposeStage } from './compose/compose-stage.tsx'
import { ExportStage } from './export-stage/export-stage.tsx'
import { compareSubtitles } from './original/subtitle-scorecard.ts'
import { createScriptSession, type ScriptSession, ScriptSessionContext } from './script-session.ts'
import { followUndoKeys } from './undo-keys.ts'
import { type ScriptWorkspaceProps, type WorkspaceHost, WorkspaceHostContext, workspaceHost } from './workspace-host.ts'
import { followPartialScripts, resumeWriting, settleParkedRequest } from './writing/write-scripts.ts'

/** Turns an analysed reference short into a final script, and hands that to the export. */
export function ScriptWorkspace(props: ScriptWorkspaceProps) {
  const host = workspaceHost(props)
  const session = useSession(host)
  useOriginalMatch(session, host)
  // Autopilot stands beside Stage, so a change of stage doesn't unmount it.
  return (
    <ScriptSessionContext value={session}>
      <WorkspaceHostContext value={host}>
        <Autopilot />
        <Stage {...host} />
      </WorkspaceHostContext>
    </ScriptSessionContext>
  )
}

function Stage({ stage, autoPilot, member }: WorkspaceHost) {
  // Comes first, so on these desks the autopilot's view covers the export stage as well.
  if (autoPilot && !isOnePassDesk(member)) return <AutopilotView />
  if (stage === 'export') return member === 'merrit' ? <MaterialsStage /> : <ExportStage />
  return autoPilot ? <OnePassCard /> : <ComposeStage />
}

/** The work on one reference; another reference begins anew. */
function useSession(host: WorkspaceHost): ScriptSession {
  const bridge = useDesktop()
  const latest = useRef(host)
  // Renewed at each render, so a session that calls host() after an await gets the current props
  // and callbacks.
  latest.current = host
  const begin = (variant: number) =>
    createScriptSession({ host: () => latest.current, bridge, timers: pageTimers }, variant)
  const [open, setOpen] = useState(() => begin(0))
  // Compared by identity: a copy of the extract would begin a new session. The chosen variant
  // number is carried over.
  const session = open.extract === host.extract ? open : begin(open.view.get().variant)
  // Set while rendering, so React renders again before children see the old session. The extracts
  // then match, and it ends there.
  if (session !== open) setOpen(session)

  const isWriting = useStore(session.writing, ({ run }) => run !== null)
  useLayoutEffect(() => {
    session.draft.keep()
    resumeWriting(session)
    return followUndoKeys(session.draft)
  }, [session])
  // Depends only on whether there is a run, so progress within it doesn't subscribe anew.
  useEffect(() => (isWriting ? followPartialScripts(session) : undefined), [session, isWriting])
  const { srcUrl } = host
  useEffect(() => {
    if (srcUrl) ignoreFailure(referenceFirstFrame(bridge, srcUrl))
  }, [bridge, srcUrl])
  return session
}

/** What follows from the match as it comes in. */
function useOriginalMatch(session: ScriptSession, { original, origMatching }: WorkspaceHost): void {
  useEffect(() => {
    // Goes first, because a script request reads the subtitle windows by member when it is sent.
    rememberSrtWindows(session.member, original)
    settleParkedRequest(session, { original, origMatching })
    return compareSubtitles(session, { original, origMatching })
  }, [session, original, origMatching])
}
