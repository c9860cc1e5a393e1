import { namesAccount } from '../../common/account/account-scope.ts'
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
import { type JsonRecord, recordOf, textsOf } from '../../common/json-fields.ts'
import { flag, list, number, oneOf, orNull, shape, text } from '../../common/json-shape.ts'
import { readReferenceExtract } from '../../common/production/remake-script.ts'
import { activeStaff } from '../../common/staff/staff-roster.ts'
import { patchStore } from '../../common/store.ts'
import { AccountPreference } from '../kit/account-preference.ts'
import { onAccountDeparture } from '../kit/account-resets.ts'
import { arePreferencesStored } from '../kit/page-memory.ts'
import { Saver } from '../kit/saver.ts'
import type { DeskContext } from '../office/actions/desk-context.ts'
import { parseDraft, restoreDraft, serializeDraft } from '../production/draft/production-draft.ts'
import { onDraftChange } from '../production/draft/production-stores.ts'
import { isSaveRefused, markSaved, onSaveState } from '../production/saving/project-saving.ts'
import { emptyBoard, type ShortBoard } from './short-board.ts'
import type { ShortDesk } from './short-desk.ts'

/**
 * What lies on a desk and in no project is kept on this computer for its account, so that it is there again when the page
 * was loaded anew or the application has ended: a link that was typed, and the whole short where no project is made.
 */

type KeptBoard = Omit<
  ShortBoard,
  'project' | 'stall' | 'error' | 'exportOutcome' | 'longRef' | 'warnReopened' | 'lastExportStyle'
>

/** Each ends its desk's keeping for an account, with a last save. */
const endings = new Map<string, () => void>()
/** Links that were typed while nobody was signed in: they are for whoever signs in next. */
const handedOn = new Map<string, Pick<ShortBoard, 'url' | 'addText'>>()

/** Takes up what was kept for the account, and keeps what changes from now on. Returns the function that ends it. */
export function keepBoard({ timers, session }: Pick<DeskContext, 'timers' | 'session'>, desk: ShortDesk): () => void {
  const { member, board, progress } = desk
  const place = new AccountPreference(`kestrelby:short-board:${member}`)
  const kept = recordOf(place.readJson())
  const isEmpty = ({ url, card, project }: ShortBoard) => url === '' && card === null && project === null
  if (isEmpty(board.get())) takeUp(desk, kept)
  const typed = handedOn.get(member)
  handedOn.delete(member)
  if (typed?.url) patchStore(board, board.get().card ? { nextUrl: typed.url } : withNewerLink(typed, board.get()))
  if (!isEmpty(board.get()) && !board.get().project) markSaved(member, 'saved')
  const saving = new Saver<JsonRecord>({
    timers,
    what: `${activeStaff(member).name}의 작업`,
    stored: kept,
    work: () => recordOfBoard(desk),
    send: async (record) => {
      place.writeJson(record)
      return (await arePreferencesStored()) ? 'stored' : 'later'
    },
  })
  const changed = () => saving.changed()
  const leaves = [
    board.subscribe(changed),
    progress.subscribe(changed),
    onDraftChange((extract) => {
      if (extract === board.get().extract) changed()
    }),
    onSaveState(changed),
    saving.state.subscribe(() => {
      // A project says itself how it stands.
      if (board.get().project === null) markSaved(member, saving.state.get())
    }),
    onAccountDeparture(() => end()),
  ]
  const end = () => {
    if (endings.get(member) !== end) return
    endings.delete(member)
    endAll(leaves)
    const { url, addText, project, card } = board.get()
    if (!project) markSaved(member, null)
    if (!namesAccount(session())) {
      saving.drop()
      place.remove()
      handedOn.set(member, { url, addText })
    } else if (project && card) {
      // What the project refused lies here already. By now it is let go of, and says no more that it did.
      saving.drop()
    } else void saving.letGo()
  }
  endings.get(member)?.()
  endings.set(member, end)
  // What was cut off is said once.
  changed()
  return end
}

/** What was typed last is what the user sees, and what is read. */
function withNewerLink({ url, addText }: Pick<ShortBoard, 'url' | 'addText'>, before: ShortBoard): Partial<ShortBoard> {
  return { url, addText: addText || before.addText, error: null }
}

/** Empty for a bare desk, and while a project holds the work: not one that takes no save, or whose link is still read. */
function recordOfBoard({ board, progress, member }: ShortDesk): JsonRecord {
  const { project, stall, error, exportOutcome, longRef, warnReopened, lastExportStyle, ...kept } = board.get()
  const isHeld = project !== null && kept.card !== null && !isSaveRefused(member)
  if (isHeld || !(kept.card || kept.url || kept.nextUrl || kept.addText)) return {}
  const compose = kept.extract && serializeDraft(kept.extract)
  return { board: kept satisfies KeptBoard, compose, running: progress.get()?.stage ?? stall?.kind ?? null }
}

const readKeptBoard = shape<KeptBoard>({
  url: text,
  nextUrl: text,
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
})

function takeUp({ board }: ShortDesk, { board: stored, compose, running }: JsonRecord): void {
  if (!stored) return
  const kept = readKeptBoard(stored)
  const draft = parseDraft(compose)
  if (kept.extract && draft) restoreDraft(kept.extract, draft)
  board.set({ ...emptyBoard, ...kept, ...howItStands(kept, running) })
}

const readingCutOff = '레퍼런스를 읽다가 끊겼어요 — 링크는 그대로 있으니 「제작 시작」을 다시 눌러 주세요.'

/** Work that was under way has ended for the desk with the page that had ordered it. */
function howItStands(
  { card, result }: KeptBoard,
  running: unknown,
): Pick<ShortBoard, 'stall' | 'exportOutcome' | 'error'> {
  const error = !card && running === 'preparing' ? readingCutOff : null
  if (!card || typeof running !== 'string') return { stall: null, exportOutcome: result ? 'done' : 'none', error }
  return running === 'exporting' || running === 'export'
    ? { stall: { kind: 'export', detail: null }, exportOutcome: 'failed', error }
    : { stall: { kind: 'research', detail: null }, exportOutcome: 'none', error }
}
