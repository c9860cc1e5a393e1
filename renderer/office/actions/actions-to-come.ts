import type { LongformActions, MonitorActions } from './desk-actions.ts'
import type { DeskContext } from './desk-context.ts'
import { tell } from './desk-questions.ts'

type ActionsToCome = LongformActions & MonitorActions

/** Work that nobody in the office can do yet. Whoever asks for it is told so, and nothing else changes. */
export function actionsToCome(context: Pick<DeskContext, 'choose'>): ActionsToCome {
  const tellUser = () =>
    tell(
      context,
      '이 일은 아직 못 해요',
      '담당자가 준비하고 있어요. 맡기신 것은 바뀌지 않았고, 준비되면 바로 맡기실 수 있어요.',
    )
  return {
    writeLongform: tellUser,
    cancelLongformWrite: tellUser,
    probeLongformDir: tellUser,
    runLongform: tellUser,
    fillLongformSource: tellUser,
    revealLongformProject: tellUser,
    runTeodinProduce: tellUser,
    rerunTeodin: tellUser,
    monAddChannel: tellUser,
    monCheckNow: tellUser,
    monPromote: tellUser,
  }
}
