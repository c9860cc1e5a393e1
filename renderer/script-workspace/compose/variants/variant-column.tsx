/*
 * Draws the second column, which shows either finished proposals or scripts being written. The run
 * in the writing store decides between the two. Each side has its own source and its own selected
 * tab: finished scripts come from the draft with the tab kept in the view store, partial ones from
 * the writing store together with partialTab.
 */
import { memo } from 'react'
import { patchStore } from '../../../../common/store.ts'
import { Button } from '../../../kit/button.tsx'
import { Spinner } from '../../../kit/progress.tsx'
import { useStore } from '../../../kit/use-store.ts'
import { ScriptColumn } from '../../columns/script-columns.tsx'
import { takeWholeVariant } from '../../script-actions.ts'
import { scriptVariantCount } from '../../script-rules.ts'
import { useScriptSession } from '../../script-session.ts'
import { useWorkspaceHost } from '../../workspace-host.ts'
import { GenerateButton } from './generate-button.tsx'
import styles from './variant-column.module.css'
import { LinesToCome, VariantLines } from './variant-lines.tsx'
import { VariantTabs } from './variant-tabs.tsx'
import { WritingNotice } from './writing-notice.tsx'

/** The scripts that are proposed to the user, or those in the making. */
export const VariantColumn = memo(function VariantColumn() {
  const { writing } = useScriptSession()
  const isWriting = useStore(writing, ({ run }) => run !== null)
  return isWriting ? <VariantsInTheMaking /> : <ProposedVariants />
})

function ProposedVariants() {
  const session = useScriptSession()
  // No scripts yet counts as an empty list, which leaves the tabs and the take-all button out.
  const variants = useStore(session.draft, ({ scripts }) => scripts)?.variants ?? []
  const chosen = useStore(session.view, ({ variant }) => variant)
  // The chosen tab may lie beyond a shorter list. With 3 variants a chosen 4 becomes 2; with none
  // the place is -1, so shown is undefined. The stored choice stays as it is.
  const place = Math.min(chosen, variants.length - 1)
  const shown = variants[place]
  return (
    <ScriptColumn
      name="variant"
      number={2}
      title="추천 대본"
      actions={
        <>
          {shown && (
            <Button look="tiny" onClick={() => takeWholeVariant(session, shown)}>
              전부 담기
            </Button>
          )}
          <GenerateButton />
        </>
      }
      above={
        shown && (
          <VariantTabs tabs={variants} selected={place} onSelect={(variant) => patchStore(session.view, { variant })} />
        )
      }
    >
      <WritingNotice />
      {shown && <VariantLines variant={shown} />}
    </ScriptColumn>
  )
}

function VariantsInTheMaking() {
  const { rules, writing } = useScriptSession()
  const { autoPilot } = useWorkspaceHost()
  const { partial, partialTab } = useStore(writing)
  // Tabs are reserved for the expected number, but never fewer than have arrived: 3 expected and 1
  // there gives 3 tabs and "1/3", while 4 arrived would give 4.
  const count = Math.max(scriptVariantCount(rules, autoPilot), partial.length)
  // Undefined while the selected script hasn't begun to arrive; nine grey lines then fill the
  // column. Once begun but not complete, it is followed by two.
  const shown = partial[partialTab]
  return (
    <ScriptColumn
      name="variant"
      number={2}
      title={
        <span className={styles.writing}>
          <Spinner small />
          {`추천 대본을 짜는 중…${partial.length > 0 ? ` ${partial.length}/${count}` : ''}`}
        </span>
      }
      actions={<GenerateButton />}
      above={
        <VariantTabs
          tabs={partial}
          count={count}
          selected={partialTab}
          onSelect={(tab) => patchStore(writing, { partialTab: tab })}
        />
      }
    >
      {shown ? <VariantLines variant={shown} live /> : <LinesToCome count={9} />}
      {shown && !shown.complete && <LinesToCome count={2} />}
    </ScriptColumn>
  )
}
