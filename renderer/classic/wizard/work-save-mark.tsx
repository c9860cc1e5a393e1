import { createStore } from '../../../common/store.ts'
import { SaveMark, type SaveState } from '../../kit/saving/unsaved-work.tsx'
import { useStore } from '../../kit/use-store.ts'
import { useWizardRecord, useWizardRoom } from './wizard-room.ts'
import styles from './work-save-mark.module.css'

const nothingToSave = createStore<SaveState | null>(null)

/** How the work on screen stands in the history. It lies in the upper right corner of whatever shows the work. */
export function WorkSaveMark() {
  const { kept } = useWizardRoom().wizard
  // The writer changes with the work.
  useWizardRecord(({ produce }) => produce)
  const state = useStore((kept.remake ?? kept.cuts)?.saving ?? nothingToSave)
  return (
    <p className={styles.mark}>
      <SaveMark state={state} />
    </p>
  )
}
