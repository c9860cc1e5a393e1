import { type ComponentType, useEffect } from 'react'
import { NoteBox } from '../kit/notices/note-box.tsx'
import { useStore } from '../kit/use-store.ts'
import type { DeskViewModel } from '../office/desk/desk-view-model.ts'
import { viewOnlyNewerText } from '../office/projects/reopen-texts.ts'
import { useOfficeRoom } from '../office/shell/office-room.ts'
import { useDeskScript } from '../script-workspace/script-session.ts'
import { ScriptWorkspace } from '../script-workspace/script-workspace.tsx'
import { LinkView } from './link/link-view.tsx'
import { beginScript } from './making/script-work.ts'
import type { ShortKind } from './short-kind.ts'

interface ShortScreenProps {
  readonly desk: DeskViewModel
  readonly kind: ShortKind
  /** What the user sees between the confirmed script and the finished short. */
  readonly Material: ComponentType<{ readonly kind: ShortKind }>
}

/** A desk that makes a short out of a link: first the link, then the script, then what is shown with it. */
export function ShortScreen({ desk, kind, Material }: ShortScreenProps) {
  const { board } = kind.desk
  const hasScript = useStore(board, ({ card, extract }) => card !== null && extract !== null)
  const confirmed = useStore(board, (now) => now.confirmed)
  const viewOnly = useStore(board, ({ project }) => project?.viewOnly ?? false)
  if (!hasScript) return <LinkView desk={desk} kind={kind} />
  return (
    <>
      {viewOnly && <NoteBox note={viewOnlyNewerText} />}
      {confirmed ? <Material kind={kind} /> : <ScriptView kind={kind} />}
    </>
  )
}

function ScriptView({ kind }: { readonly kind: ShortKind }) {
  const { context } = useOfficeRoom()
  const session = useDeskScript(kind.desk.member)
  // The office may have been away since the script was begun.
  useEffect(() => {
    if (!session) beginScript(context, kind)
  }, [context, kind, session])
  return session && <ScriptWorkspace key={session.extract.style_id} session={session} />
}
