/*
 * Draws the first column: top text, lines and screen texts of the reference. The lines and their
 * kinds come from the draft, because the user can change them, while the top text and screen texts
 * come straight from the extract.
 */
import { memo } from 'react'
import { useStore } from '../../../kit/use-store.ts'
import { ScriptColumn } from '../../columns/script-columns.tsx'
import { useScriptSession } from '../../script-session.ts'
import { TopTextRow } from '../line-parts.tsx'
import { ProposedScreenTexts } from '../proposed-screen-texts.tsx'
import { DialogueShare } from './dialogue-share.tsx'
import { LastReferenceGap, ReferenceRow } from './reference-row.tsx'

/** What the reference short says, with the lines that the user added. */
export const ReferenceColumn = memo(function ReferenceColumn() {
  const { draft, extract, rules } = useScriptSession()
  const lines = useStore(draft, ({ refLines }) => refLines)
  // Runs parallel to refLines, so the same index means the same line. A line without an entry
  // counts as 'subtitle' in its row.
  const kinds = useStore(draft, ({ refKinds }) => refKinds)
  return (
    <ScriptColumn
      name="reference"
      number={1}
      title="레퍼런스 대본"
      above={rules.showsDialogueShare && lines.length > 0 && <DialogueShare kinds={kinds} />}
    >
      <TopTextRow text={extract.top_text} />
      {lines.map((line, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a row is its place in the table
        <ReferenceRow key={index} index={index} line={line} kind={kinds[index] ?? 'subtitle'} />
      ))}
      {rules.marksLines && <LastReferenceGap index={lines.length} />}
      <ProposedScreenTexts texts={extract.screen_texts} showKind />
    </ScriptColumn>
  )
})
