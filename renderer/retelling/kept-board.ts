import { endAll } from '../../common/end-all.ts'
import {
  type FactCard,
  readIssueClip,
  readIssueExport,
  readIssuePhoto,
  readIssueReference,
  readIssueScript,
  readPhotoCandidate,
  readSceneArticle,
  readSceneUnit,
} from '../../common/issue/issue-records.ts'
import { type JsonRecord, recordOf, textOrNull, textsOf } from '../../common/json-fields.ts'
import { flag, list, number, oneOf, orNull, shape, text } from '../../common/json-shape.ts'
import { readReferenceExtract } from '../../common/production/remake-script.ts'
import { activeStaff } from '../../common/staff/staff-roster.ts'
import { AccountPreference } from '../kit/account/account-preference.ts'
import { accountScope, onAccountDeparture } from '../kit/account/account-resets.ts'
import { arePreferencesStored } from '../kit/saving/page-memory.ts'
import { Saver } from '../kit/saving/saver.ts'
import { unsentSince } from '../kit/saving/unsent-work.ts'
import type { DeskContext } from '../office/actions/desk-context.ts'
import { parseDraft, restoreDraft, serializeDraft } from '../production/draft/production-draft.ts'
import { onDraftChange } from '../production/draft/production-stores.ts'
import { isSaveRefused, markSaved, onSaveState } from '../production/saving/project-saving.ts'
import { putTypedBack } from './link/typed-for-short.ts'
import { emptyBoard, type ShortBoard, type Stall } from './short-board.ts'
import type { ShortDesk } from './short-desk.ts'

/**
 * A short that lies on a desk and in no project is kept on this computer for its account, so that it is there again when
 * the page was loaded anew or the application has ended.
 */

type KeptBoard = Omit<
  ShortBoard,
  'project' | 'error' | 'exportOutcome' | 'longRef' | 'warnReopened' | 'lastExportStyle'
>

/** Each ends its desk's keeping for an account, with a last save. */
const endings = new Map<string, () => void>()

/** Takes up what was kept for the account, and keeps what changes from now on. Returns the function that ends it. */
export function keepBoard({ timers }: Pick<DeskContext, 'timers'>, desk: ShortDesk): () => void {
  const { member, board } = desk
  const place = new AccountPreference(`kestrelby:short-board:${member}`)
  const kept = recordOf(place.readJson())
  const unsentAs = `short of ${member}:${accountScope()}`
  if (!board.get().card && !board.get().project) takeUp(desk, recordOf(unsentSince(unsentAs, number(kept.at)) ?? kept))
  const saving = new Saver<JsonRecord>({
    timers,
    what: `${activeStaff(member).name}의 작업`,
    unsentAs: () => unsentAs,
    work: () => recordOfBoard(desk),
    send: async (record) => {
      place.writeJson({ ...record, at: timers.now() })
      const storing = arePreferencesStored()
      // A bare desk has nothing to lose, and nothing to call saved.
      if (!record.board) return null
      return (await storing) ? 'stored' : 'later'
    },
  })
  const changed = () => saving.changed()
  const tell = () => {
    // A project says itself how it stands, and nothing more once it was deleted.
    if (board.get().project === null) markSaved(member, saving.state.get())
  }
  const leaves = [
    board.subscribe(changed),
    onDraftChange((extract) => {
      if (extract === board.get().extract) changed()
    }),
    onSaveState(() => {
      tell()
      changed()
    }),
    saving.state.subscribe(tell),
    onAccountDeparture(() => end()),
  ]
  const end = () => {
    if (endings.get(member) !== end) return
    endings.delete(member)
    endAll(leaves)
    const { project, card } = board.get()
    if (!project) markSaved(member, null)
    if (project && card) {
      // What the project refused is kept here. The notice that named it as unsaved goes with the saver.
      saving.drop()
    } else void saving.letGo()
  }
  endings.get(member)?.()
  endings.set(member, end)
  // What earlier versions kept here is in its fields by now.
  changed()
  return end
}

/** Empty for a bare desk, and while a project takes the work. */
function recordOfBoard({ board, member }: ShortDesk): JsonRecord {
  const { project, error, exportOutcome, longRef, warnReopened, lastExportStyle, ...kept } = board.get()
  if (!kept.card || (project && !isSaveRefused(member))) return {}
  return { board: kept satisfies KeptBoard, compose: kept.extract && serializeDraft(kept.extract) }
}

const readKeptBoard = shape<KeptBoard>({
  url: text,
  addText: text,
  tone: oneOf('story', 'news'),
  targetSec: (value) => number(value) || emptyBoard.targetSec,
  mode: oneOf('reference', 'arlith'),
  workDir: orNull(text),
  reference: orNull(readIssueReference),
  card: orNull<FactCard>(recordOf),
  extract: orNull(readReferenceExtract),
  script: orNull(readIssueScript),
  confirmed: flag,
  photos: orNull(list(readIssuePhoto)),
  photoQuery: text,
  photoOff: textsOf,
  photoCands: list(readPhotoCandidate),
  candPath: (value) => Object.fromEntries(Object.entries(recordOf(value)).map(([key, path]) => [key, text(path)])),
  clipPool: orNull(list(readIssueClip)),
  clipOn: textsOf,
  clipSplit: number,
  clipQueries: textsOf,
  materials: () => null,
  scenes: orNull(list(readSceneUnit)),
  sceneLook: text,
  sceneArticles: list(readSceneArticle),
  scenesChanged: flag,
  warnPrepare: textsOf,
  warnPhotos: textsOf,
  warnClips: textsOf,
  warnScenes: textsOf,
  result: orNull(readIssueExport),
  isDelivered: flag,
  stall: orNull(shape<Stall>({ kind: oneOf('research', 'export'), detail: textOrNull })),
})

function takeUp({ board, member }: ShortDesk, { board: stored, compose }: JsonRecord): void {
  if (!stored) return
  const kept = readKeptBoard(stored)
  // Earlier versions kept here what was typed for the next short.
  const typed = kept.card ? { url: text(recordOf(stored).nextUrl), addText: '' } : kept
  if (typed.url) putTypedBack(member, typed)
  if (!kept.card) return
  const draft = parseDraft(compose)
  if (kept.extract && draft) restoreDraft(kept.extract, draft)
  const { result, stall, isDelivered } = kept
  const exportOutcome = stall?.kind === 'export' ? 'failed' : result ? 'done' : 'none'
  board.set({ ...emptyBoard, ...kept, exportOutcome, isDelivered: isDelivered || result !== null })
}
