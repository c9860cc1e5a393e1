import type { DeskMemberId } from '../../../common/staff/member-kinds.ts'
import { ProjectExportDialog } from './project-export-dialog.tsx'
import { ProjectImportDialog } from './project-import-dialog.tsx'

export type ZipTask =
  | { readonly kind: 'export'; readonly projectId: string; readonly title: string }
  /** Asked for by the member's desk; the project may turn out to be another's. */
  | { readonly kind: 'import'; readonly member: DeskMemberId }

interface ZipDialogProps {
  readonly task: ZipTask
  readonly memberName: (member: DeskMemberId) => string
  /** A project was taken in and is to be opened. */
  readonly onOpen: (projectId: string, member: DeskMemberId) => void
  readonly onClose: () => void
}

/** A project's way out into a zip file, or in from one. Loaded when somebody asks for it. */
export default function ZipDialog({ task, memberName, onOpen, onClose }: ZipDialogProps) {
  return task.kind === 'export' ? (
    <ProjectExportDialog projectId={task.projectId} title={task.title} onClose={onClose} />
  ) : (
    <ProjectImportDialog member={task.member} memberName={memberName} onOpen={onOpen} onClose={onClose} />
  )
}
