import type { DeskViewModel } from '../../../office/desk/desk-view-model.ts'
import { useOfficeRoom } from '../../../office/shell/office-room.ts'
import type { LibraryPick } from '../../../office/state/member-state.ts'
import { OriginalPicker } from '../originals/originals-picker.tsx'
import { canAskArchive } from '../run/ask-archive.ts'

interface WorkPickerProps {
  readonly desk: DeskViewModel
  /** One episode of a broadcast in place of a whole film or series. */
  readonly episodes?: boolean | undefined
  /** Gets the first file of what the desk has now. */
  readonly onPicked?: (file: LibraryPick) => void
  readonly onClose: () => void
}

/** Chooses the original that a remake takes its scenes from. */
export function WorkPicker({ desk, episodes = false, onPicked, onClose }: WorkPickerProps) {
  const { openArchiveDesk, context } = useOfficeRoom()
  return (
    <OriginalPicker
      faceId={desk.member}
      workWord={episodes ? '방송' : '영화'}
      perFile={episodes}
      onPick={(work) => {
        context.patch(desk.member, { remakeWork: work })
        onClose()
        const [file] = work.files
        if (file) onPicked?.(file)
      }}
      onClose={onClose}
      onGoToWarehouse={canAskArchive(context) ? openArchiveDesk : undefined}
    />
  )
}
