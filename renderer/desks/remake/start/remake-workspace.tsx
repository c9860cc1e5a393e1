import { NoteBox } from '../../../kit/notices/note-box.tsx'
import type { DeskViewModel } from '../../../office/desk/desk-view-model.ts'
import { viewOnlyNewerText } from '../../../office/projects/reopen-texts.ts'
import { useOfficeRoom } from '../../../office/shell/office-room.ts'
import { StartOverCard } from '../../../production/start-over-card.tsx'
import { useDeskScript } from '../../../script-workspace/script-session.ts'
import { ScriptWorkspace } from '../../../script-workspace/script-workspace.tsx'
import { remakeDeskOf } from '../remake-desks.ts'
import { startRemakeOver } from '../run/start-over.ts'
import { MaterialsStage } from '../subtitle-shorts/materials-stage.tsx'

/** The script workspace on a desk that has read its reference. */
export function RemakeWorkspace({ desk }: { readonly desk: DeskViewModel }) {
  const { context } = useOfficeRoom()
  const session = useDeskScript(desk.member)
  const usesPictures = remakeDeskOf(desk.member).scenes === 'reference'
  if (session) {
    return (
      <>
        {desk.work.rmViewOnly && <NoteBox note={viewOnlyNewerText} />}
        <ScriptWorkspace key={desk.member} session={session} {...(usesPictures && { ExportScreen: MaterialsStage })} />
      </>
    )
  }
  const materials = usesPictures ? '쇼츠 링크를 넣고 제작을 다시 시작해' : '원본과 레퍼런스를 넣고 다시 맡겨'
  return (
    <StartOverCard
      title="분석 결과가 없어요"
      text={`처음으로 돌아가 ${materials} 주세요.`}
      onStartOver={() => startRemakeOver(context, desk.member)}
    />
  )
}
