import { useOfficeRoom } from '../../../office/shell/office-room.ts'
import type { OriginalWork } from '../../../office/state/member-state.ts'
import { OriginalPicker } from '../originals/originals-picker.tsx'
import { canAskArchive } from '../run/ask-archive.ts'

interface WorkPickerProps {
  readonly member: string
  /** One episode of a broadcast in place of a whole film or series. */
  readonly episodes?: boolean | undefined
  readonly onPick: (work: OriginalWork) => void
  readonly onClose: () => void
}

/** Chooses the original that a remake takes its scenes from. */
export function WorkPicker({ member, episodes = false, onPick, onClose }: WorkPickerProps) {
  const { openArchiveDesk, context } = useOfficeRoom()
  return (
    <OriginalPicker
      faceId={member}
      workWord={episodes ? '방송' : '영화'}
      perFile={episodes}
      onPick={(work) => {
        onPick(work)
        onClose()
      }}
      onClose={onClose}
      onGoToWarehouse={canAskArchive(context) ? openArchiveDesk : undefined}
    />
  )
}
