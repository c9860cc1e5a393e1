// @vitest-environment happy-dom
import { act } from 'react'
import { afterEach, expect, it } from 'vitest'
import type { ReferenceItem } from '../../../../common/references/reference-records.ts'
import { builtinOfficeConfig, officeConfigStore } from '../../../../common/staff/office-config.ts'
import { builtinTeamTabs } from '../../../../common/staff/office-tabs.ts'
import { appEvents, onAppEvent } from '../../../kit/app-events.ts'
import { findByText, press, typeInto } from '../../../kit/mount-for-test.tsx'
import { openDeskForTests } from '../../../office/shell/desk-for-tests.tsx'
import HubScreen from './hub-screen.tsx'

/** No tab of the built-in office has the desk of saved references. */

const reference = (id: string, fields: Partial<ReferenceItem>) =>
  ({
    id,
    video_id: '',
    url: '',
    title: id,
    origin: 'mine',
    yt_type: '쇼츠',
    favorite: false,
    ...fields,
  }) as ReferenceItem

/**
 * Two short videos and a long one. '드라마' occurs in both forms and '예능' only among the short ones,
 * which is what the narrowing test below rests on.
 */
const saved = [
  reference('첫 눈', { category: '드라마', comment: '편지가 나온다' }),
  reference('시장의 밤', { category: '예능', favorite: true, origin: 'base' }),
  reference('긴 이야기', { yt_type: '롱폼', category: '드라마' }),
]

/** An office in which somebody collects references. */
const tabs = builtinTeamTabs.map((tab) =>
  tab.category
    ? { ...tab, category: { ...tab.category, steps: [{ label: '자료', members: ['tembry' as const] }] } }
    : tab,
)

/**
 * What each test has to undo: the office config, the open desk and listeners.
 */
const leavers: (() => unknown)[] = []
afterEach(async () => {
  // splice(0) empties the list while handing over its entries, so the next test starts with none
  // and nothing is undone twice. They run one after another, in the order in which they were
  // added.
  for (const leave of leavers.splice(0)) await leave()
})

/**
 * The config is set before the desk opens, and its reset is noted at once, so that it is undone
 * even if opening fails. The given answers come after the default list and may replace it.
 */
async function openReferences(answers: Parameters<typeof openDeskForTests>[2] = {}) {
  officeConfigStore.set({ ...builtinOfficeConfig, tabs })
  leavers.push(() => officeConfigStore.reset())
  const desk = await openDeskForTests('tembry', HubScreen, { referenceListV2: () => saved, ...answers })
  leavers.push(desk.close)
  // Reads the titles from the labels of the cover buttons, in the order on the page. A button
  // without a label adds nothing, as flatMap drops the empty array.
  const titles = () =>
    [...document.querySelectorAll('article button:first-child')].flatMap(
      (cover) => cover.getAttribute('aria-label') ?? [],
    )
  return { ...desk, titles }
}

it('saved videos are narrowed by form, tag and words, and each empty list leads on', async () => {
  const { titles, text } = await openReferences()
  // The desk begins with the short form, so the long video is missing here.
  expect(titles()).toEqual(['첫 눈', '시장의 밤'])
  await press(findByText('button', '드라마'))
  expect(titles()).toEqual(['첫 눈'])
  await press(findByText('button', '롱폼 1'))
  // '드라마' exists in the long form too, so the tag may stay chosen through this switch.
  expect(titles()).toEqual(['긴 이야기'])
  // A tag that the other form doesn't have is let go.
  await press(findByText('button', '숏폼 2'))
  await press(findByText('button', '예능'))
  await press(findByText('button', '롱폼 1'))
  // Were '예능' still in force, the list would be empty, since the only long video is tagged '드라마'.
  expect(titles()).toEqual(['긴 이야기'])
  await press(findByText('button', '숏폼 2'))
  const search = document.querySelector<HTMLInputElement>('input[type=search]')
  if (search) await typeInto(search, '편지')
  // The word stands only in the comment of '첫 눈', so the search reaches beyond titles. That video
  // is no '예능' either, so the tag hasn't come back with the short form.
  expect(titles()).toEqual(['첫 눈'])
  if (search) await typeInto(search, '없는 말')
  expect(text()).toContain('숏폼 영상이 없어요.')
})

it('a star shows at once, and goes again when the archive refuses it', async () => {
  // Held open by the test, so that the star can be looked at while the archive hasn't answered
  // yet.
  const refusal = Promise.withResolvers<void>()
  await openReferences({ referenceFavoriteSet: () => refusal.promise })
  const star = () => document.querySelector('article button[aria-label="즐겨찾기"]')
  await press(findByText('article button', '즐겨찾기'))
  expect(star()?.getAttribute('aria-pressed')).toBe('true')
  refusal.reject(new Error('offline'))
  // The rejection takes effect only after some further turns, hence the polling.
  await expect.poll(() => star()?.getAttribute('aria-pressed')).toBe('false')
})

it('a note is stored once it has been written, and not by a look into its field', async () => {
  const { calls } = await openReferences({ referenceUserItemSave: () => null })
  const sent = () => calls.filter(([name]) => name === 'referenceUserItemSave')
  await press(findByText('article button', '첫 눈'))
  const note = document.querySelector('textarea')
  if (!note) throw new Error('no note')
  // Focus and blur each get their own act, so that React has handled the first before the second
  // comes.
  await act(async () => note.focus())
  await act(async () => note.blur())
  expect(sent()).toEqual([])
  await act(async () => note.focus())
  await typeInto(note, '첫 3초')
  await act(async () => note.blur())
  // The lengths must match as well, so this also proves that the note was sent exactly once.
  // Further fields in the saved item are allowed.
  expect(sent()).toMatchObject([[expect.any(String), { comment: '첫 3초' }]])
})

it('a refresh keeps what can’t be read, and says so', async () => {
  const toasts: unknown[] = []
  leavers.push(onAppEvent(appEvents.localToast, (toast) => toasts.push(toast)))
  // Looked up at each call of the answer below: the first load succeeds, and the refresh fails
  // once this is false.
  let isReachable = true
  const { titles } = await openReferences({
    referenceListV2: () => (isReachable ? saved : Promise.reject(new Error('offline'))),
  })
  isReachable = false
  await press(findByText('button', '↻ 새로고침'))
  await expect
    .poll(() => toasts)
    .toEqual([{ kind: 'error', text: '새로고침하지 못했어요. 기존 값은 그대로 유지했어요.' }])
  // Checked after the toast, when the failed refresh has run its course.
  expect(titles()).toEqual(['첫 눈', '시장의 밤'])
})
