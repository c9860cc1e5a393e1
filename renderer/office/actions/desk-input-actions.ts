import { ignoreFailure } from '../../kit/desktop-context.ts'
import { storeRemakeSrt } from '../../production/draft/production-stores.ts'
import { patchMember, showMember } from '../state/workspace-state.ts'
import type { DeskInputActions, LongformActions, RemakeActions, SearchActions } from './desk-actions.ts'
import type { DeskContext } from './desk-context.ts'
import { handOff } from './hand-off.ts'

type AreaActions = Pick<
  RemakeActions & SearchActions & LongformActions,
  'runRemake' | 'runFindOriginal' | 'probeLongformDir'
>

export function deskInputActions(context: DeskContext, areas: AreaActions): DeskInputActions {
  const { bridge, change, patch } = context
  /** A dialog that fails counts as closed without a choice. */
  const pick = async (dialog: () => Promise<string | null>, use: (path: string) => void) => {
    const path = await dialog().catch(() => null)
    if (path) use(path)
  }
  const openLink = (link: string) => ignoreFailure(bridge.searchOpenExternal(link))
  return {
    select: (member) => change(showMember(member)),
    setDraft: (draft) => change((state) => ({ ...state, draft })),
    startProc: (member) => context.simulated.start(member),
    setStage: (member, stage) => patch(member, stage === 'compose' ? { stage, exp: {} } : { stage }),
    handoff: (member, note, draft) => handOff(context, member, note, draft),
    openPath: (path) => ignoreFailure(bridge.shellOpenPath(path)),

    setOpenRef: (openRef) => patch(context.state().active, { openRef }),
    pickSearchFile: (member) =>
      pick(bridge.searchPickMediaFile, (searchFile) =>
        change((state) => ({ ...patchMember(member, { searchFile, searchError: null })(state), draft: '' })),
      ),
    clearSearchFile: (member) => patch(member, { searchFile: null }),
    searchClearChanIndex: () => patch('nolwen', { chanIndexUrl: null }),
    findOriginalViaNolwen: (url, script, note) => {
      handOff(context, 'nolwen', note)
      areas.runFindOriginal(url, script)
    },
    openMatch: (match) => {
      if (match.source === 'shared' && match.youtube_url) openLink(match.youtube_url)
    },

    pickLfSourceFile: (member) =>
      pick(bridge.longformPickSourceFile, (lfSourceFile) => patch(member, { lfSourceFile })),
    setLfSourceFile: (member, lfSourceFile) => patch(member, { lfSourceFile }),
    setLfNote: (member, lfNote) => patch(member, { lfNote }),
    pickLongformDir: (member) =>
      pick(bridge.longformPickDir, (lfDir) => {
        patch(member, { lfDir, lfError: null, lfProbe: null, lfResult: null, lfPhase: 'idle' })
        areas.probeLongformDir(member, lfDir)
      }),
    clearLongformDir: (member) => patch(member, { lfDir: null, lfProbe: null, lfError: null }),

    setOrigMode: (member, origMode) => patch(member, { origMode }),
    setOrigPick: (member, origPick) => patch(member, { origPick }),
    setRemakeWork: (member, remakeWork) => patch(member, { remakeWork }),
    setRemakeSrt: (member, remakeSrt) => {
      storeRemakeSrt(member, remakeSrt)
      patch(member, { remakeSrt })
    },
    runRemakeAuto: (member) => {
      patch(member, { autoPilot: true })
      areas.runRemake(member)
    },
    setAutoPilot: (member, autoPilot) => patch(member, { autoPilot }),

    monSelectBucket: (member, monSection) => patch(member, { monSection }),
    monOpen: openLink,
  }
}
