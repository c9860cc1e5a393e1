/*
 * Asks whether to go on writing scripts although no line is marked as narration. The dialog is
 * open as long as asksForNarration is set in the session's writing store, and the user's answer
 * goes to answerNarrationQuestion, which gets the session with it.
 */
import { ConfirmDialog } from '../../kit/dialogs/confirm.tsx'
import { useStore } from '../../kit/use-store.ts'
import { useScriptSession } from '../script-session.ts'
import { answerNarrationQuestion } from '../writing/write-scripts.ts'

export function NarrationQuestion() {
  const session = useScriptSession()
  const isOpen = useStore(session.writing, ({ asksForNarration }) => asksForNarration)
  if (!isOpen) return null
  return (
    <ConfirmDialog
      options={{
        title: 'NA(나레이션) 지정 없이 생성할까요?',
        description: (
          <>
            레퍼런스 대본에서 <b>NA로 지정한 줄이 하나도 없어요</b>. 이대로 생성하면 전부 [영상](자막) 줄이라 나레이션
            없는 추천 대본이 나와요. 줄 오른쪽의 <b>자막/NA 버튼</b>으로 나레이션 줄을 먼저 지정하는 걸 권장해요.
          </>
        ),
        confirmLabel: '그래도 생성 →',
        danger: false,
      }}
      onSettle={(goOn) => answerNarrationQuestion(session, goOn)}
    />
  )
}
