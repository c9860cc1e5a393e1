import type { DeskViewModel } from '../../office/desk/desk-view-model.ts'
import { useOfficeRoom } from '../../office/shell/office-room.ts'
import { searchAgain, startResearch } from '../../retelling/making/research.ts'
import { MaterialView } from '../../retelling/material/material-view.tsx'
import { ShortScreen } from '../../retelling/short-screen.tsx'
import { issueBoard } from './issue-board.ts'
import { issueCard } from './issue-card.ts'
import { issueKind } from './issue-kind.ts'

/** The desk that makes shorts about people. */
export default function IssueScreen({ desk }: { readonly desk: DeskViewModel }) {
  return <ShortScreen desk={desk} kind={issueKind} Material={IssueMaterial} />
}

function IssueMaterial() {
  const { context } = useOfficeRoom()
  const { board } = issueBoard
  return (
    <MaterialView
      kind={issueKind}
      card={issueCard}
      onRetry={() => searchAgain(context, issueKind)}
      onResearch={() => {
        const { script } = board.get()
        if (script) void startResearch(context, issueKind, script)
      }}
    />
  )
}
