import { endAll } from '../../common/end-all.ts'
import type { DeskContext } from '../office/actions/desk-context.ts'
import type { MemberProductionState } from '../office/state/member-state.ts'
import type { ShortDesk } from './short-desk.ts'

type Told = Pick<MemberProductionState, 'stage' | 'origMatching' | 'exp' | 'prodError'>

const idleExport = { phase: 'idle', pct: 0 } as const

/** How the desk's work stands, in the words in which the office knows it of everybody. */
function toldOf({ board, progress }: ShortDesk): Told {
  const { extract, confirmed, error, result } = board.get()
  const stage = progress.get()?.stage ?? null
  const phase = stage === 'exporting' ? 'exporting' : result ? 'done' : 'idle'
  const place = confirmed ? 'export' : extract ? 'compose' : 'input'
  return {
    stage: stage === 'preparing' ? 'analyzing' : place,
    origMatching: stage === 'clips' || stage === 'photos' || stage === 'scenes',
    exp: phase === 'idle' ? {} : { install: { ...idleExport, phase } },
    prodError: error,
  }
}

/** Lets everybody in the office see how the member's work goes. Returns the function that ends it. */
export function tellOffice(context: Pick<DeskContext, 'member' | 'patch'>, desk: ShortDesk): () => void {
  const tell = () => {
    const told = toldOf(desk)
    const known = context.member(desk.member)
    const isKnown =
      told.stage === known.stage &&
      told.origMatching === known.origMatching &&
      told.prodError === known.prodError &&
      told.exp.install?.phase === known.exp.install?.phase
    if (!isKnown) context.patch(desk.member, told)
  }
  tell()
  const leaves = [desk.board.subscribe(tell), desk.progress.subscribe(tell)]
  return () => endAll(leaves)
}
