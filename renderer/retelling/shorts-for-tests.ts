import {
  readFoundClips,
  readFoundPhotos,
  readIssueExport,
  readIssuePhoto,
  readPhotoCandidate,
  readPreparedReference,
} from '../../common/issue/issue-records.ts'
import { answersByHand } from '../office/actions/answers-by-hand-for-tests.ts'
import { openOfficeForTests, type UserForTests } from '../office/actions/office-for-tests.ts'
import type { DeskTable } from '../office/desk/desk-kind.ts'
import { typeAt } from '../office/state/typed-link.ts'
import { draftCache } from '../production/draft/production-stores.ts'
import { prepareReference } from './making/prepare-reference.ts'
import { startOver } from './making/start-over.ts'
import type { ShortKind } from './short-kind.ts'

/** What the runner answers when short words will do. */
export const prepared = (title: string) =>
  readPreparedReference({
    reference: { url: `https://youtu.be/${title}`, title, top_text: '', cues: [{ start: 1, text: '첫 사실' }] },
    card: { title_hint: title, person: '홍길동' },
    warnings: [],
  })
const clipsOf = (ids: readonly string[]) => ids.map((video_id) => ({ video_id }))
export const foundClips = (clips: readonly string[], more: readonly string[] = []) =>
  readFoundClips({ clips: clipsOf(clips), more_clips: clipsOf(more), queries: ['홍길동'], warnings: [] })
export const foundPhotos = (paths: readonly string[], candidates: readonly string[] = []) =>
  readFoundPhotos({
    photos: paths.map((path) => ({ path })),
    query: '홍길동',
    warnings: [],
    more_photos: candidates.map((image_url) => ({ image_url })),
  })
export const photoOf = (path: string) => readIssuePhoto({ path })
export const candidateOf = (image_url: string) => readPhotoCandidate({ image_url })
export const made = readIssueExport({ target: 'capcut', installed: true, draft_path: '/drafts/1', duration_sec: 30 })

/** The desk of a kind in an office at work. The test is the runner, the user and the clock. */
export function openShortDesk(
  kind: ShortKind,
  answers: Parameters<typeof openOfficeForTests>[0] = {},
  user: UserForTests = {},
  kinds: Partial<DeskTable> = {},
) {
  const hand = answersByHand([
    'issuePrepare',
    'issueClips',
    'issuePhotos',
    'issuePhotoAdd',
    'issuePhotoSource',
    'issueExport',
    'shoppingScenes',
  ])
  let folders = 0
  const newFolder = () => {
    folders += 1
    return { dir: `/jobs/${folders}` }
  }
  const office = openOfficeForTests(
    {
      issueNewProject: () => ({ ...newFolder(), projectId: `p${folders}`, openToken: `t${folders}` }),
      shoppingNewWorkDir: newFolder,
      projectsPatchState: () => ({ ok: true, rev: 1 }),
      projectsClose: () => undefined,
      isCapcutRunning: () => false,
      ttsVoices: () => ({ providers: [], default_provider: null }),
      ...hand.answers,
      ...answers,
    },
    user,
    kinds,
  )
  const { context, calls, leave } = office
  const { desk } = kind
  const settled = () => office.timers.advance(0)
  return {
    ...office,
    hand,
    settled,
    board: () => desk.board.get(),
    side: () => desk.side.get(),
    stage: () => desk.progress.get()?.stage ?? null,
    asked: (operation: string) =>
      calls.filter(([name]) => name === operation).map(([, request]) => request as Record<string, unknown>),
    /** A link that was read. */
    prepare: async (title: string) => {
      typeAt(desk.member, `https://youtu.be/${title}`)
      void prepareReference(context, kind, desk.board.get().mode)
      await settled()
      await hand.answer('issuePrepare', prepared(title))
    },
    /** The user has put these lines together, and confirms them. */
    confirm: async (...lines: readonly string[]) => {
      kind.onScript(context, {
        title: '제목',
        hook_top: '',
        hook_bottom: '',
        tone: 'story',
        lines: lines.map((text) => ({ text, visual: {}, fact_refs: [] })),
      })
      await settled()
    },
    close: () => {
      const { extract } = desk.board.get()
      if (extract) draftCache.delete(extract)
      startOver(context, desk)
      typeAt(desk.member, '')
      desk.board.reset()
      leave()
    },
  }
}
