import type { DeskOf } from '../../office/desk/desk-view-model.ts'
import { useOfficeRoom } from '../../office/shell/office-room.ts'
import type { LibraryPick } from '../../office/state/member-state.ts'
import { OriginalsPicker } from '../originals/originals-picker.tsx'

interface BroadcastPickerProps {
  readonly desk: DeskOf<'remake'>
  /** Gets the episode that the desk has now. */
  readonly onPicked?: (episode: LibraryPick) => void
  readonly onClose: () => void
}

/** Picks the one episode that a variety short was cut from. */
export function BroadcastPicker({ desk, onPicked, onClose }: BroadcastPickerProps) {
  const { openArchiveDesk } = useOfficeRoom()
  return (
    <OriginalsPicker
      faceId={desk.active}
      workWord="방송"
      perFile
      onPick={(work) => {
        desk.onRemakeWorkSet(work)
        onClose()
        const [episode] = work.files
        if (episode) onPicked?.(episode)
      }}
      onClose={onClose}
      onGoToWarehouse={openArchiveDesk}
    />
  )
}
