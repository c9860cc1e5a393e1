// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import { accountScopeId } from '../../../../common/account/account-scope.ts'
import { takeAllCriteria } from '../../../../common/monitor/collection-criteria.ts'
import { patchStore } from '../../../../common/store.ts'
import { call, simulateServices } from '../../../../stand-ins/simulated-monitors.ts'
import { enterAccount } from '../../../kit/account/account-resets.ts'
import { keepText, unfinishedText } from '../../../kit/saving/unfinished-texts.ts'
import { unsavedWork } from '../../../kit/saving/unsaved-work.tsx'
import { createHubFolder } from '../folders/folder-actions.ts'
import { everywhere, hubServicesForTests, me, sitDownAtHub } from '../hub-for-tests.ts'
import type { HubPlace } from '../state/hub-record.ts'
import { keepUnsent } from '../state/unsent-texts.ts'
import { labelPlace, memoPlace, putOnLabel, saveChannelMemo, takeOffLabel } from './channel-settings.ts'
import { registerChannel } from './register-channel.ts'
import { whileKept } from './registration-order.ts'
import { typeLink } from './registration-state.ts'
import { unregisterChannel } from './unregister-channel.ts'

/**
 * Both places copy everywhere and differ only in their category, so a test that moves from one to
 * the other changes nothing but the tab.
 */
const variety: HubPlace = { ...everywhere, category: { id: 'variety', hubFolder: '예능' } }
const movie: HubPlace = { ...everywhere, category: { id: 'movie', hubFolder: '영화' } }

const given = hubServicesForTests(simulateServices)

type Desk = Awaited<ReturnType<typeof sitDownAtHub>>

/**
 * Sets the link straight in the store rather than through typeLink, so nothing is kept as
 * unfinished text. The simulated second after the registration lets follow-up work run before the
 * state is read.
 */
async function register({ hub }: Desk, link: string) {
  patchStore(hub.registration, { link })
  await registerChannel(hub)
  await given.services.pass(1_000)
  return hub.registration.get()
}

it('a channel lands in the tab’s own folder, which is made for it', async () => {
  const desk = await sitDownAtHub(given, { place: variety })
  expect(await register(desk, ' @one ')).toMatchObject({ link: '', isBusy: false, problem: null })
  const { hub, channels, registrationsToday } = desk.record()
  expect(hub.folders).toMatchObject([{ name: '예능', category: 'variety' }])
  expect(hub.folderCriteria[hub.folders[0]?.id ?? '']).toEqual(takeAllCriteria)
  expect(Object.keys(hub.channelFolder)).toEqual(channels.map(({ id }) => id))
  expect(registrationsToday).toBe(1)
  expect(given.toasts).toEqual(['이제 새 영상을 알아서 담아둘게요. 버튼 안 눌러도 계속 확인해요.'])

  // The second registration of the same link must change nothing: the toast names the channel as
  // already here, and the day's count stays at 1.
  await register(desk, '@one')
  expect(given.toasts.at(-1)).toMatch(/는 이미 이 탭에 있어요\.$/)
  expect(desk.record().registrationsToday).toBe(1)
})

it('a channel of another tab moves only when the user says so', async () => {
  // The confirm callback reads this variable at each call, so setting it to true later changes the
  // answer without a new desk.
  let wantsMove = false
  const desk = await sitDownAtHub(given, { place: variety, confirm: () => wantsMove })
  await register(desk, '@one')
  const before = desk.record().hub.channelFolder
  desk.close()
  desk.open(movie)
  await given.services.pass(1_000)
  // After a refusal the link stays in the field, so the user can try again without typing it anew;
  // the folder placements must equal those taken before the question.
  expect((await register(desk, '@one')).link).toBe('@one')
  expect(desk.questions).toMatchObject([{ confirmLabel: '여기로 옮기기' }])
  expect(desk.record().hub.channelFolder).toEqual(before)

  wantsMove = true
  expect((await register(desk, '@one')).link).toBe('')
  const { hub } = desk.record()
  // Just one channel is registered here, so the first value of channelFolder is the folder it was
  // moved to.
  expect(hub.folders.find(({ id }) => id === Object.values(hub.channelFolder)[0])?.category).toBe('movie')
})

it('a registration goes on when its desk is left, and leaves alone what was typed meanwhile', async () => {
  const desk = await sitDownAtHub(given, { place: variety })
  typeLink(desk.hub, '@one')
  const registering = registerChannel(desk.hub)
  typeLink(desk.hub, '@two')
  desk.close()
  await registering
  expect(desk.hub.registration.get().link).toBe('@two')
  desk.open(variety)
  await given.services.pass(60_000)
  expect(Object.values(desk.record().hub.channelFolder)).toHaveLength(1)
  expect(desk.record().hub.folders[0]?.category).toBe('variety')
})

it('a page that is loaded anew puts the channel into the folder that was chosen', async () => {
  const before = await sitDownAtHub(given, {
    place: variety,
    // The page is gone before the answer comes.
    answers: { monitorAddChannel: () => new Promise(() => {}) },
  })
  await createHubFolder(before.hub, '예능 · 둘째')
  typeLink(before.hub, '@one')
  // The stubbed answer never comes, so awaiting this would hang the test.
  void registerChannel(before.hub)
  // The stub keeps the desk's own request from the simulated computer. Calling it here plays a
  // request that did arrive and whose answer alone was lost.
  await before.computer.monitorAddChannel(call, '@one', me)
  before.close()
  // The new page opens on the movie tab on purpose: the channel must still land in the folder
  // chosen before, so its target can't come from the tab that happens to be open.
  const after = await sitDownAtHub(given, { place: movie })
  await given.services.pass(60_000)
  const { hub, channels } = after.record()
  expect(hub.folders.find(({ id }) => id === hub.channelFolder[channels[0]?.id ?? ''])?.name).toBe('예능 · 둘째')
  expect(after.hub.registration.get()).toMatchObject({ link: '', isBusy: false, problem: null })
})

it('a page that is loaded anew says nothing of a channel that had reached its folder', async () => {
  const before = await sitDownAtHub(given, { place: variety })
  await register(before, '@one')
  // Registration has already emptied the field, so the link is typed again to restore what a page
  // would hold just before it hears of the end.
  typeLink(before.hub, '@one')
  // The page goes before it hears of the end.
  void whileKept(before.hub, { typed: '@one', category: null, folderId: '' }, () => new Promise(() => {}))
  before.close()
  // Drops the toasts of the successful registration, so that the last check sees only what the
  // newly loaded page says.
  given.toasts.length = 0
  const after = await sitDownAtHub(given)
  expect(after.hub.registration.get()).toMatchObject({ link: '', isBusy: false, problem: null })
  expect(given.toasts).toEqual([])
})

it('a memo or label that is refused is named and kept until the account service has it', async () => {
  const desk = await sitDownAtHub(given)
  await register(desk, '@one')
  const [channel] = desk.record().channels
  const id = channel?.id ?? ''
  // Only the call that stores channel settings is refused, with 429, which leaves the work waiting
  // for a retry. The refusals with 422 further down are given up at once.
  given.services.state.trouble = ({ fn }) => (fn === 'monitor_channel_patch' ? { status: 429 } : null)
  keepText(memoPlace(id), '편집 톤')
  await saveChannelMemo(desk.hub, id, '편집 톤')
  // The draft keeps its leading blank for as long as it is unsaved, while the tag that is finally
  // stored is trimmed to '나중에'.
  keepText(labelPlace(id), ' 나중에')
  await putOnLabel(desk.hub, id, ' 나중에')
  const title = `「${channel?.title}」 채널`
  expect([...unsavedWork.get().values()]).toMatchObject([{ what: `${title} 메모` }, { what: `${title} 라벨` }])
  expect(desk.hub.registration.get().settingsProblem).toMatch(/[가-힣]/)
  expect([memoPlace(id), labelPlace(id)].map(unfinishedText)).toEqual(['편집 톤', ' 나중에'])
  given.services.state.trouble = () => null
  await given.services.pass(120_000)
  // The calls to retry are not awaited; the simulated second after them gives the answers time to
  // arrive before the drafts and the waiting work are checked.
  for (const { retry } of unsavedWork.get().values()) retry()
  await given.services.pass(1_000)
  expect(unsavedWork.get().size).toBe(0)
  expect([memoPlace(id), labelPlace(id)].map(unfinishedText)).toEqual(['', ''])
  expect(desk.record().channels[0]).toMatchObject({ memo: '편집 톤', tags: ['나중에'] })
})

it('a refused memo is not sent again over what another computer has written since', async () => {
  const { services } = given
  const desk = await sitDownAtHub(given)
  await register(desk, '@one')
  const id = desk.record().channels[0]?.id ?? ''
  // A second computer of the same account, started so that it can write a memo of its own while
  // the desk's memo waits.
  const there = services.computer(me)
  await there.monitor.start()
  services.state.trouble = ({ fn }) => (fn === 'monitor_channel_patch' ? { status: 429 } : null)
  keepUnsent(memoPlace(id), '여기서 쓴 메모', '')
  await saveChannelMemo(desk.hub, id, '여기서 쓴 메모')
  services.state.trouble = () => null
  await services.pass(60_000)
  await there.monitorSetChannelMemo(call, id, '저기서 쓴 메모', me)
  await services.pass(120_000)
  // The desk must have heard of the other memo before the retry. Only then does the check below
  // show that the retry gives way to it and clears the waiting work instead of overwriting.
  expect(desk.record().channels[0]?.memo).toBe('저기서 쓴 메모')
  for (const { retry } of unsavedWork.get().values()) retry()
  await services.pass(1_000)
  expect([desk.record().channels[0]?.memo, unsavedWork.get().size]).toEqual(['저기서 쓴 메모', 0])
})

it('a memo that fails after its account has left is named to nobody', async () => {
  // Lets the test decide when the request fails, which has to be after the account has changed.
  const answer = Promise.withResolvers<never>()
  const desk = await sitDownAtHub(given, { answers: { monitorSetChannelMemo: () => answer.promise } })
  await register(desk, '@one')
  const saving = saveChannelMemo(desk.hub, desk.record().channels[0]?.id ?? '', '편집 톤')
  await given.services.pass(1_000)
  enterAccount('user-next')
  // The account is not part of the desk, so closing the desk wouldn't bring it back; the way back
  // is handed over for the tests that follow.
  given.leavers.push(() => enterAccount(accountScopeId(null)))
  answer.reject(new Error('계정이 바뀌어 모니터 작업을 취소했습니다.'))
  // The save has to settle normally in spite of the rejected answer, since a rejection here would
  // fail the test.
  await saving
  expect(unsavedWork.get().size).toBe(0)
})

it('what the account service says of a refusal is what the user reads', async () => {
  const desk = await sitDownAtHub(given)
  const message = '채널은 300개까지 담을 수 있어요.'
  const full = { status: 422, reason: 'channel_limit', message }
  given.services.state.trouble = ({ fn }) => (fn === 'monitor_channel_add' ? full : null)
  expect((await register(desk, '@one')).problem).toBe(message)
  given.services.state.trouble = ({ fn }) => (fn === 'monitor_channel_patch' ? full : null)
  await register(desk, '@two')
  const [channel] = desk.record().channels
  await saveChannelMemo(desk.hub, channel?.id ?? '', '편집 톤')
  expect([given.toasts.at(-1), unsavedWork.get().size]).toEqual([`「${channel?.title}」 채널 메모: ${message}`, 0])
})

it('a label that the account service will never take is told once and not sent again', async () => {
  const desk = await sitDownAtHub(given)
  await register(desk, '@one')
  const id = desk.record().channels[0]?.id ?? ''
  // This refusal carries no message of its own, unlike the one in the test before, so the toast
  // has to fall back on a general sentence.
  given.services.state.trouble = ({ fn }) =>
    fn === 'monitor_channel_patch' ? { status: 422, reason: 'too_long' } : null
  keepText(labelPlace(id), '긴 라벨')
  await putOnLabel(desk.hub, id, '긴 라벨')
  expect(unsavedWork.get().size).toBe(0)
  expect(given.toasts.at(-1)).toContain('서버가 받아 주지 않아')
  // Nothing waits for a retry, yet the typed text is kept so that the user can shorten it.
  expect(unfinishedText(labelPlace(id))).toBe('긴 라벨')
})

it('what can’t be put away is told, and the channel stays registered or removed', async () => {
  const desk = await sitDownAtHub(given)
  await createHubFolder(desk.hub, '폴더')
  await given.services.pass(60_000)
  patchStore(desk.hub.store, { registrationFolder: desk.record().hub.folders[0]?.id ?? '' })
  // Only storing the folders fails. The channel itself is added, and the problem must say that the
  // registration succeeded and the placement didn't.
  given.services.state.trouble = ({ fn }) => (fn === 'monitor_hub_state_update' ? { status: 500 } : null)
  expect((await register(desk, '@one')).problem).toMatch(/^채널 등록은 완료됐지만 폴더 배치만/)
  const [channel] = desk.record().channels
  expect(channel).toBeDefined()

  given.services.state.trouble = () => null
  await given.services.pass(60_000)
  // Sent without waiting for one another. The blank label is dropped and ' 나중에' is the same as
  // '나중에' once trimmed, so three remain; taking off two leaves ['나중에'].
  for (const label of ['나중에', ' 나중에', '', '지금', '언젠가']) void putOnLabel(desk.hub, channel?.id ?? '', label)
  // Two are taken off one after the other, before either answer has come.
  void takeOffLabel(desk.hub, channel?.id ?? '', '지금')
  await takeOffLabel(desk.hub, channel?.id ?? '', '언젠가')
  await saveChannelMemo(desk.hub, channel?.id ?? '', '편집 톤')
  expect(desk.record().channels[0]).toMatchObject({ tags: ['나중에'], memo: '편집 톤' })

  // Gives the monitor time to collect videos. Without them the later check that the items are gone
  // would prove nothing.
  await given.services.pass(5 * 60_000)
  expect(desk.record().items.length).toBeGreaterThan(0)
  given.services.state.trouble = ({ fn }) => (fn === 'monitor_channel_remove' ? { status: 400 } : null)
  await unregisterChannel(desk.hub, channel?.id ?? '')
  expect([desk.record().channels.length, given.toasts.at(-1)]).toEqual([1, desk.hub.registration.get().problem])

  given.services.state.trouble = () => null
  // With sync no longer 'ready', canEditHub is false and the folder can't be left. The channel and
  // its videos must go all the same, with a single note about the folder.
  patchStore(desk.hub.store, { sync: 'loading' })
  await unregisterChannel(desk.hub, channel?.id ?? '')
  expect(desk.record().channels).toEqual([])
  expect(desk.record().items).toEqual([])
  expect(given.toasts.at(-1)).toBe('채널 삭제는 완료됐지만 폴더 소속 정리를 서버에 저장하지 못했습니다.')
})
