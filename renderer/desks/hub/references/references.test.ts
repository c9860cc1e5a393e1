// @vitest-environment happy-dom
import { expect, it, test } from 'vitest'
import { accountScopeId } from '../../../../common/account/account-scope.ts'
import type { ReferenceItem } from '../../../../common/references/reference-records.ts'
import { patchStore } from '../../../../common/store.ts'
import { simulateServices } from '../../../../stand-ins/simulated-monitors.ts'
import { enterAccount } from '../../../kit/account/account-resets.ts'
import { keepText, unfinishedText } from '../../../kit/saving/unfinished-texts.ts'
import { unsavedWork } from '../../../kit/saving/unsaved-work.tsx'
import { everywhere, hubServicesForTests, sitDownAtHub } from '../hub-for-tests.ts'
import { refreshHubData } from '../state/hub-videos.ts'
import {
  addTag,
  chatExportLinks,
  openAddDialog,
  saveReferenceLink,
  saveReferenceLinks,
  typeInAddDialog,
} from './add-references.ts'
import { askToRemove, confirmRemoval } from './reference-layers.ts'
import { hasUnsavedNote, isFavorite, saveReference, toggleFavorite, writeNote } from './saved-references.ts'

// Of the five addresses two are kept. The first two name the same video, the fourth has no http or
// https in front, and the last is on another host.
test('each video of a pasted chat is taken once, by the link that came first', () => {
  // The closing > and the quotation mark end a match, so they don't become part of the url.
  const pasted = `[하늘] https://youtu.be/abcdefghijk <https://www.youtube.com/watch?v=abcdefghijk>
    "https://m.youtube.com/shorts/ABCDEFGHIJK" www.youtube.com/watch?v=nothing1234 https://example.org/watch?v=x`
  // The two ids differ only in case and still count as two videos.
  expect(chatExportLinks(pasted)).toEqual([
    { videoId: 'abcdefghijk', url: 'https://youtu.be/abcdefghijk' },
    { videoId: 'ABCDEFGHIJK', url: 'https://m.youtube.com/shorts/ABCDEFGHIJK' },
  ])
})

const given = hubServicesForTests(simulateServices)

/**
 * Some fields are filled and others null, so a save that drops a value or turns null into
 * something else shows up. What is passed in `fields` wins over these defaults.
 */
const reference = (id: string, fields: Partial<ReferenceItem> = {}): ReferenceItem => ({
  id,
  video_id: `video-${id}`,
  url: `https://youtu.be/video-${id}`,
  title: id,
  bucket: null,
  yt_type: null,
  country: null,
  category: null,
  subtype: '공포',
  score: '',
  feature: '반전이 빠름',
  comment: null,
  ref_date: '2026-01-01',
  favorite: false,
  origin: 'mine',
  created_by: '',
  created_at: '',
  updated_at: '',
  ...fields,
})

const atTembrys = { place: { ...everywhere, member: 'tembry', source: 'direct' } as const }

// The user's own references and the recommended ones are stored by different calls, `a` by the
// first and `b` by the second. In both, a null has to stay null.
it('leaving a note changes nothing that the user hasn’t touched', async () => {
  const desk = await sitDownAtHub(given, {
    ...atTembrys,
    answers: {
      referenceListV2: () => [reference('a'), reference('b', { origin: 'base' })],
      referenceUserItemSave: () => null,
      referenceOverlayUpsert: () => null,
    },
  })
  // The latest call of any kind, so it has to be read right after the save it belongs to.
  const sent = () => desk.calls.at(-1)
  await saveReference(desk.hub, 'a')
  // Only the missing bucket is filled in. Fields that aren't named here may be sent as well, since
  // the match is partial.
  expect(sent()).toMatchObject([
    'referenceUserItemSave',
    { category: null, subtype: '공포', comment: null, feature: '반전이 빠름', yt_type: null, bucket: '레퍼런스' },
  ])
  await saveReference(desk.hub, 'b')
  // Compared in full, unlike the call above: sending `feature` along with a recommended video
  // would fail here.
  expect(sent()).toEqual([
    'referenceOverlayUpsert',
    'b',
    { yt_type: null, category: null, subtype: '공포', score: '', comment: null },
  ])
  const [item] = desk.record().items
  if (item) writeNote(desk.hub, item, ' 첫 3초 ')
  // Lets the simulated time run on; whatever happens meanwhile must leave the text as it was
  // typed, spaces included.
  await given.services.pass(120_000)
  expect(desk.record().items[0]?.note).toBe(' 첫 3초 ')
  // Trimming belongs to the saving: ' 첫 3초 ' stays in the record and '첫 3초' is sent.
  await saveReference(desk.hub, 'a')
  expect(sent()).toMatchObject(['referenceUserItemSave', { comment: '첫 3초', subtype: '공포' }])
})

it('a note that is written on stays while the record comes with what was stored of it', async () => {
  // The answer of the list reads this variable at each call, so a new value arrives with the next
  // refresh.
  let saved = reference('a')
  const desk = await sitDownAtHub(given, {
    ...atTembrys,
    answers: { referenceListV2: () => [saved, reference('b')], referenceUserItemSave: () => null },
  })
  const note = () => desk.record().items[0]?.note
  // Takes the item from the record each time, so the note is written on its current state.
  const write = (text: string) => {
    const [item] = desk.record().items
    if (item) writeNote(desk.hub, item, text)
  }
  write('첫 ')
  await saveReference(desk.hub, 'a')
  // Typed after '첫' was sent, so the refresh below brings back an older text than the one in the
  // field.
  write('첫 3초')
  saved = reference('a', { comment: '첫' })
  await refreshHubData(desk.hub)
  expect(note()).toBe('첫 3초')
  // The next start shows it too, unless another computer has written something else since.
  const next = await sitDownAtHub(given, { ...atTembrys, answers: { referenceListV2: () => [saved] } })
  expect(next.record().items[0]?.note).toBe('첫 3초')
  // This is neither the '첫' that was sent from here nor the text still waiting. It replaces the
  // waiting text, and nothing counts as unsaved any more.
  saved = reference('a', { comment: '저기서 쓴 메모' })
  await refreshHubData(next.hub)
  const [item] = next.record().items
  expect([item?.note, item && hasUnsavedNote(item)]).toEqual(['저기서 쓴 메모', false])
})

it('a note that fails after its account has left is named to nobody', async () => {
  // Keeps the save open until the test rejects it, which puts the change of account in between.
  const answer = Promise.withResolvers<never>()
  const desk = await sitDownAtHub(given, {
    ...atTembrys,
    answers: { referenceListV2: () => [reference('a')], referenceUserItemSave: () => answer.promise },
  })
  const saving = saveReference(desk.hub, 'a')
  enterAccount('user-next')
  // Handed to `leavers` and not called here, because the new account has to stay until the last
  // check.
  given.leavers.push(() => enterAccount(accountScopeId(null)))
  answer.reject(new Error('http 401'))
  await saving
  // The failed note belonged to the account before, so the next one must not find it among its
  // unsaved work.
  expect(unsavedWork.get().size).toBe(0)
})

it('stars and removals that can’t be stored are taken back or told', async () => {
  // Both refusing calls look at this flag, so the same desk can fail first and succeed later.
  let isBroken = true
  const refuse = () => {
    if (isBroken) throw new Error('서버가 쉬는 중')
  }
  const desk = await sitDownAtHub(given, {
    ...atTembrys,
    answers: {
      referenceListV2: () => [reference('a'), reference('b')],
      referenceFavoriteSet: refuse,
      referenceItemRemove: refuse,
    },
  })
  const [first] = desk.record().items
  if (!first) throw new Error('no reference')
  const starring = toggleFavorite(desk.hub, first)
  // The star shows before the answer has come. Once the call is refused, it is taken back.
  expect(isFavorite(desk.record(), first)).toBe(true)
  await starring
  expect(isFavorite(desk.record(), first)).toBe(false)

  // Opens the item, so that the last check can tell whether a removal closes it too.
  patchStore(desk.hub.store, { openItemId: 'a' })
  askToRemove(desk.hub, first, 'delete-mine')
  await confirmRemoval(desk.hub)
  // The question stays with its reason and is no longer busy, so confirming again needs no new
  // `askToRemove`.
  expect(desk.hub.referenceLayers.get().removal).toMatchObject({ isBusy: false, problem: '서버가 쉬는 중' })
  isBroken = false
  await confirmRemoval(desk.hub)
  expect(desk.hub.referenceLayers.get().removal).toBeNull()
  expect(desk.record()).toMatchObject({ items: [{ id: 'b' }], openItemId: null })
})

// The save itself goes through for the account that asked. Only the emptying of the fields
// afterwards has to be left out.
it('a link that is saved after its account has left empties no field of the next one', async () => {
  const saving = Promise.withResolvers<null>()
  const { hub, calls } = await sitDownAtHub(given, {
    ...atTembrys,
    answers: { searchYoutubeStatus: () => ({ alive: true }), referenceUserItemSave: () => saving.promise },
  })
  typeInAddDialog(hub, 'link', 'https://youtu.be/firstvideo1')
  const saved = saveReferenceLink(hub)
  // Waits until the request is out. If the account changed during the lookup, the save would stop
  // earlier and this case would not be reached.
  await expect.poll(() => calls.map(([name]) => name)).toContain('referenceUserItemSave')
  enterAccount('user-next')
  given.leavers.push(() => enterAccount(accountScopeId(null)))
  // The same place that add-references uses for the link, now written by the next account.
  const own = { desk: 'tembry', field: 'new-reference link' }
  keepText(own, 'https://youtu.be/secondvideo')
  saving.resolve(null)
  await saved
  expect(unfinishedText(own)).toBe('https://youtu.be/secondvideo')
})

it('what is still being looked up when its account leaves is saved in nobody else’s archive', async () => {
  // Both saves wait for this one promise, so the account can change while each is still looking up
  // its video.
  const status = Promise.withResolvers<object>()
  const { hub, calls } = await sitDownAtHub(given, {
    ...atTembrys,
    answers: {
      searchYoutubeStatus: () => status.promise,
      referenceUserItemSave: () => null,
      referenceUserItemBulk: () => ({ inserted: 1, skipped: 0, errors: 0, failed: [] }),
    },
  })
  typeInAddDialog(hub, 'link', 'https://youtu.be/firstvideo1')
  typeInAddDialog(hub, 'pasted', 'https://youtu.be/secondvideo')
  const one = saveReferenceLink(hub)
  // The first save has marked the form as busy, which would turn the second away. Taking the mark
  // off lets both wait at once.
  patchStore(hub.addForm, { isSaving: false })
  const many = saveReferenceLinks(hub)
  enterAccount('user-next')
  given.leavers.push(() => enterAccount(accountScopeId(null)))
  status.resolve({ alive: true })
  await Promise.all([one, many])
  // The prefix covers the single save and the bulk save alike.
  expect(calls.filter(([name]) => String(name).startsWith('referenceUserItem'))).toEqual([])
})

it('links are saved with what the platform says of them, or without', async () => {
  const desk = await sitDownAtHub(given, {
    ...atTembrys,
    answers: {
      // Gives the first video a title with spaces around it, which must be trimmed, and the others
      // none.
      searchYoutubeStatus: (url) => ({ alive: true, title: url.includes('first') ? ' 제목 ' : null }),
      videoProbeForm: () => 'long',
      referenceUserItemSave: () => null,
      referenceUserItemBulk: () => ({
        inserted: 1,
        skipped: 0,
        errors: 1,
        failed: [{ idx: 1, video_id: '', error: '' }],
      }),
    },
  })
  const { hub } = desk
  const form = hub.addForm
  // The first argument of the latest call by that name.
  const saved = (name: string) => desk.calls.findLast(([call]) => call === name)?.[1]
  openAddDialog(hub)
  // Names no video, so the save ends with a problem before anything is looked up.
  patchStore(form, { link: 'https://example.org' })
  await saveReferenceLink(hub)
  expect(form.get().problem).toBe('유튜브 링크를 확인해 주세요.')
  // The note is a mere space and must not be sent as a comment; the full comparison below would
  // show it.
  patchStore(form, { link: ' https://youtu.be/firstvideo1 ', memo: ' ', pasted: '아직 안 담은 대화' })
  // Two of five remain: ' 공포 ' trims to a repeat, the empty one is passed over, and 스포츠 would be
  // the third where two are allowed.
  for (const tag of ['공포', ' 공포 ', '', '드라마', '스포츠']) addTag(hub, tag)
  await saveReferenceLink(hub)
  expect(saved('referenceUserItemSave')).toEqual({
    video_id: 'firstvideo1',
    url: 'https://youtu.be/firstvideo1',
    title: '제목',
    yt_type: '롱폼',
    category: '공포',
    subtype: '드라마',
  })
  expect(hub.referenceLayers.get().isAdding).toBe(false)
  // Only the side that was sent is emptied. The pasted chat waits for its own save.
  expect(form.get()).toMatchObject({ link: '', tags: [], pasted: '아직 안 담은 대화' })

  openAddDialog(hub)
  patchStore(form, { mode: 'bulk', pasted: 'https://youtu.be/secondvideo https://youtu.be/thirdvideo1' })
  await saveReferenceLinks(hub)
  // Without a title from the platform, the video's id stands in a made-up one.
  expect(saved('referenceUserItemBulk')).toMatchObject([{ title: '유튜브 영상 secondvideo' }, { yt_type: '롱폼' }])
  // One failure is enough to keep the form as it is, with the counts in `problem`. The failed
  // entry has a blank id, hence the words in its place.
  expect(form.get()).toMatchObject({ isSaving: false, problem: '1개 담음 · 실패 1 — (id 없음)' })
})
