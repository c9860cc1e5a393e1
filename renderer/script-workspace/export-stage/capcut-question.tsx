/*
 * Asks whether to go on with an export for as long as the production store has capcutInTheWay set,
 * and passes the answer on as a start or a refusal.
 */
import { ConfirmDialog } from '../../kit/dialogs/confirm.tsx'
import { useStore } from '../../kit/use-store.ts'
import { useScriptSession } from '../script-session.ts'
import { declineExport, startExport } from './start-export.ts'

/** Asked when CapCut is running while a draft is to be put into it. */
export function CapcutQuestion() {
  const session = useScriptSession()
  const isAsked = useStore(session.production, ({ capcutInTheWay }) => capcutInTheWay)
  // No open state is kept here, so the question goes away only when the store's flag does.
  if (!isAsked) return null
  return (
    <ConfirmDialog
      options={{
        title: '⚡ 캡컷이 실행 중이에요',
        description: (
          <>
            캡컷이 켜져 있으면 프로젝트 폴더를 잡고 있어서 <b>드래프트 추가가 실패</b>하거나, 추가돼도 목록에 바로 안
            보일 수 있어요. <b>캡컷을 완전히 종료한 뒤</b> 내보내는 걸 권장해요.
          </>
        ),
        confirmLabel: '캡컷으로 내보내기 →',
        danger: false,
      }}
      onSettle={(goOn) => {
        if (goOn) void startExport(session, false)
        else declineExport(session)
      }}
    />
  )
}
