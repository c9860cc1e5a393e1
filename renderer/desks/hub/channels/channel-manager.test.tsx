// @vitest-environment happy-dom
import { act } from 'react'
import { expect, it } from 'vitest'
import { call, simulateServices } from '../../../../stand-ins/simulated-monitors.ts'
import { findByText, mountForTest, press, pressKey, typeInto } from '../../../kit/mount-for-test.tsx'
import { unsavedWork } from '../../../kit/saving/unsaved-work.tsx'
import { createHubFolder } from '../folders/folder-actions.ts'
import { everywhere, hubServicesForTests, me, sitDownAtHub } from '../hub-for-tests.ts'
import { HubContext } from '../state/hub.ts'
import { selectFolder } from '../state/stored-choices.ts'
import { ChannelManagerPanel } from './channel-manager-panel.tsx'

const given = hubServicesForTests(simulateServices)

/**
 * Lets one simulated second pass inside act, so that React has drawn the outcome before the next
 * check.
 */
const settled = () => act(async () => given.services.pass(1_000))
/**
 * Matches the beginning of the label, so a placeholder can be given without its examples. Throwing
 * names the missing field, where a null would fail later and less clearly.
 */
const field = (label: string) => {
  const found = document.querySelector<HTMLInputElement>(`input[aria-label^="${label}"]`)
  if (!found) throw new Error(`no field "${label}"`)
  return found
}

// An empty list and a failed reading look alike in the data, and only the record's note of what is
// known tells them apart.
it('says that the channels couldn’t be read, and not that there are none', async () => {
  const { services } = given
  const desk = await sitDownAtHub(given, { answers: { monitorGetConfig: () => Promise.reject(new Error('HTTP 503')) } })
  const page = await mountForTest(
    <HubContext value={desk.hub}>
      <ChannelManagerPanel tabs={null} />
    </HubContext>,
  )
  expect(page.container.textContent).toContain('목록을 불러오지 못했어요')
  // The monitor's own news says how it is.
  await act(async () => {
    // Reading the configuration still fails at this point. What the panel learns now has to come
    // through the monitor's messages, and it turns the notice into the sentence for an empty list.
    await desk.computer.monitorAddSchedule(call, 9, 30, me)
    await desk.computer.monitorCheckNow(call, me)
    await services.pass(1_000)
  })
  expect(page.container.textContent).toContain('아직 등록한 채널이 없어요.')
  await page.unmount()
})

it('an open memo follows another computer, and is stored only when something was written', async () => {
  const { services } = given
  const desk = await sitDownAtHub(given)
  const { channel } = await desk.computer.monitorAddChannel(call, '@one', me)
  // A second computer of the same user, whose changes must reach the open panel.
  const there = services.computer(me)
  await there.monitor.start()
  await given.services.pass(60_000)
  const page = await mountForTest(
    <HubContext value={desk.hub}>
      <ChannelManagerPanel tabs={null} />
    </HubContext>,
  )
  // Looked up anew each time, since the editor may have been closed and opened in between.
  const memo = () => field('이 채널에 대한 메모')
  const pass = (ms: number) => act(async () => services.pass(ms))
  await press(findByText('button', '＋ 메모'))
  await typeInto(memo(), '여기서 쓴 메모')
  // Leaving the field is what stores a memo, so the blur stands for saving throughout these tests.
  await act(async () => memo().blur())
  await pass(1_000)
  await there.monitorSetChannelMemo(call, channel.id, '저기서 고친 메모', me)
  // Time enough for the other computer's change to arrive here.
  await pass(120_000)
  expect(memo().value).toBe('저기서 고친 메모')
  // Going in and out without typing must not send back the text written here earlier, which would
  // undo the newer memo.
  await act(async () => memo().focus())
  await act(async () => memo().blur())
  await pass(1_000)
  expect(desk.record().channels[0]?.memo).toBe('저기서 고친 메모')

  // A refused one that the user takes back is not sent again.
  services.state.trouble = ({ fn }) => (fn === 'monitor_channel_patch' ? { status: 429 } : null)
  // From here on the service refuses to store memos, so the text stays behind as unsaved work.
  await act(async () => memo().focus())
  await typeInto(memo(), '거절된 메모')
  await act(async () => memo().blur())
  await pass(1_000)
  expect(unsavedWork.get().size).toBe(1)
  // Escape drops the refused text, and with it the entry that would have offered to send it again.
  await pressKey('Escape')
  expect(unsavedWork.get().size).toBe(0)

  // One that is to go still is, whoever looks into its field before the service has heard of it.
  await press(findByText('button', '저기서 고친 메모'))
  // Emptying is a change like any other. It is refused too and has to be kept as an empty text,
  // not mistaken for nothing typed.
  await typeInto(memo(), '')
  await act(async () => memo().blur())
  await pass(1_000)
  // A visit without typing must not throw away the emptying that is still waiting to be sent.
  await act(async () => memo().focus())
  await act(async () => memo().blur())
  await pass(1_000)
  expect(memo().value).toBe('')
  services.state.trouble = () => null
  await pass(120_000)
  // Sends again whatever is still unsaved, now that the service accepts it.
  for (const { retry } of unsavedWork.get().values()) retry()
  await pass(1_000)
  // An emptied memo may be stored as an empty text or be missing; both are fine.
  expect(desk.record().channels[0]?.memo ?? '').toBe('')

  // Once it is stored, an emptied field follows other computers again, too.
  await there.monitorSetChannelMemo(call, channel.id, '저기서 새로 쓴 메모', me)
  await pass(120_000)
  expect(memo().value).toBe('저기서 새로 쓴 메모')
  // The emptied text has been stored, so this visit must not send it a second time over the newer
  // memo.
  await act(async () => memo().focus())
  await act(async () => memo().blur())
  await pass(1_000)
  expect(desk.record().channels[0]?.memo).toBe('저기서 새로 쓴 메모')

  // Nor does one that was refused stand in the way of what is newer.
  services.state.trouble = ({ fn }) => (fn === 'monitor_channel_patch' ? { status: 429 } : null)
  await act(async () => memo().focus())
  await typeInto(memo(), '')
  await act(async () => memo().blur())
  await pass(1_000)
  services.state.trouble = () => null
  // The service works again for a minute before the other computer writes, which makes that memo
  // the newer one.
  await pass(60_000)
  await there.monitorSetChannelMemo(call, channel.id, '저기서 고쳐 쓴 메모', me)
  await pass(120_000)
  expect(memo().value).toBe('저기서 고쳐 쓴 메모')
  await page.unmount()
})

it('a memo that is emptied while what was typed before is still being stored stays empty', async () => {
  const { services } = given
  // Keeps the first storing under way until the test lets it go.
  const held = Promise.withResolvers<void>()
  const desk = await sitDownAtHub(given, {
    answers: {
      // Only calls from the hub wait here. They then go on to the simulated computer, so the memo
      // really is stored.
      monitorSetChannelMemo: async (id: string, text: string, owner: string): Promise<unknown> => {
        await held.promise
        return desk.computer.monitorSetChannelMemo(call, id, text, owner)
      },
    },
  })
  await desk.computer.monitorAddChannel(call, '@one', me)
  await services.pass(60_000)
  const page = await mountForTest(
    <HubContext value={desk.hub}>
      <ChannelManagerPanel tabs={null} />
    </HubContext>,
  )
  const memo = () => field('이 채널에 대한 메모')
  await press(findByText('button', '＋ 메모'))
  await typeInto(memo(), '먼저 쓴 메모')
  // Starts the storing that hangs, after which the same field is entered again and emptied.
  await act(async () => memo().blur())
  await act(async () => memo().focus())
  await typeInto(memo(), '')
  held.resolve()
  await settled()
  // The earlier text arrives in the record, yet the field must go on showing what the user has
  // done since.
  expect(desk.record().channels[0]?.memo).toBe('먼저 쓴 메모')
  expect(memo().value).toBe('')
  // Only now is the empty text sent, as the second change.
  await act(async () => memo().blur())
  await settled()
  expect(desk.record().channels[0]?.memo ?? '').toBe('')
  await page.unmount()
})

it('a memo that was never sent gives way to what another computer has written since', async () => {
  const { services } = given
  const desk = await sitDownAtHub(given)
  const { channel } = await desk.computer.monitorAddChannel(call, '@one', me)
  await services.pass(60_000)
  const memo = () => field('이 채널에 대한 메모')
  const pass = (ms: number) => act(async () => services.pass(ms))
  // Takes the desk as an argument because this test sits down twice, before and after a restart.
  const mount = ({ hub }: typeof desk) =>
    mountForTest(
      <HubContext value={hub}>
        <ChannelManagerPanel tabs={null} />
      </HubContext>,
    )
  const before = await mount(desk)
  services.state.trouble = ({ fn }) => (fn === 'monitor_channel_patch' ? { status: 429 } : null)
  await press(findByText('button', '＋ 메모'))
  await typeInto(memo(), '못 보낸 메모')
  await act(async () => memo().blur())
  await pass(1_000)
  // Taking down the page, closing the desk and clearing the unsaved work in memory imitate the end
  // of the program. What comes back afterwards must have been kept elsewhere.
  await before.unmount()
  desk.close()
  services.state.trouble = () => null
  unsavedWork.reset()

  // The next start still has it, as long as nobody has written anything else.
  const next = await sitDownAtHub(given)
  await pass(120_000)
  const after = await mount(next)
  await press(findByText('button', '＋ 메모'))
  // The unsent text is offered again, since the memo has not been changed by anyone in the
  // meantime.
  expect(memo().value).toBe('못 보낸 메모')
  const there = services.computer(me)
  await there.monitor.start()
  await there.monitorSetChannelMemo(call, channel.id, '저기서 쓴 메모', me)
  await pass(120_000)
  // The other computer's memo replaces the unsent text even though the field is open.
  expect(memo().value).toBe('저기서 쓴 메모')
  // Leaving the field now must not bring the old text back.
  await act(async () => memo().blur())
  await pass(1_000)
  expect(next.record().channels[0]?.memo).toBe('저기서 쓴 메모')
  await after.unmount()
})

it('channels are labelled, moved together and kept when their folder goes', async () => {
  const desk = await sitDownAtHub(given, {
    place: { ...everywhere, category: { id: 'viral', hubFolder: '바이럴' } },
  })
  const { hub } = desk
  // Creates the folder that serves as the category's home, to which channels return when another
  // folder is deleted.
  const home = (await createHubFolder(hub, '', { ensureCategoryHome: true })) ?? ''
  for (const name of ['@one', '@two']) await desk.computer.monitorAddChannel(call, name, me)
  await given.services.pass(60_000)
  const second = (await createHubFolder(hub, '둘째')) ?? ''
  selectFolder(hub, home)
  const page = await mountForTest(
    <HubContext value={hub}>
      <ChannelManagerPanel tabs={null} />
    </HubContext>,
  )

  await press(findByText('button', '🏷 라벨'))
  // Typed only to be given up: the field has to be empty when it is opened for the second time.
  await typeInto(field('새 라벨'), '아니다')
  await pressKey('Escape')
  await press(findByText('button', '🏷 라벨'))
  expect(field('새 라벨').value).toBe('')
  // The spaces around the label must be gone once it is stored.
  await typeInto(field('새 라벨'), ' 나중에 ')
  await pressKey('Enter')
  await settled()
  expect(desk.record().channels.map(({ tags = [] }) => tags)).toEqual([['나중에'], []])
  await press(findByText('button', '＋ 메모'))
  await typeInto(field('이 채널에 대한 메모'), '그만')
  await pressKey('Escape')
  await settled()
  // Escape keeps the memo from being stored at all, so it is missing rather than empty.
  expect(desk.record().channels[0]?.memo).toBeUndefined()

  // Ticks both channels through their checkboxes, which are labelled with the channel's title.
  for (const { title } of desk.record().channels) await press(field(`${title} 선택`))
  expect(page.container.textContent).toContain('2개 선택')
  // The whole text has to match, which excludes buttons that merely contain the folder's name. If
  // there is none, the container is pressed instead and the check of the folders fails.
  const targets = [...page.container.querySelectorAll('button')].filter(({ textContent }) => textContent === '둘째')
  await press(targets[0] ?? page.container)
  await settled()
  expect(Object.values(desk.record().hub.channelFolder)).toEqual([second, second])
  // The first folder is still selected and has just lost both of its channels.
  expect(page.container.textContent).toContain('이 폴더엔 아직 채널이 없어요.')

  await act(async () => selectFolder(hub, second))
  await press(findByText('button', '⚙ 둘째 폴더 설정 ▼'))
  await press(findByText('button', '폴더 삭제'))
  await settled()
  // The question must name the number of channels and where they will go before anything is
  // deleted.
  expect(desk.questions.at(-1)).toMatchObject({
    title: "'둘째' 폴더를 삭제할까요?",
    description: '채널 2개를 같은 카테고리의 「바이럴」 폴더로 옮긴 뒤 삭제해요.',
  })
  // Both channels are back in the home folder: deleting a folder moves its channels and doesn't
  // remove them.
  expect(Object.values(desk.record().hub.channelFolder)).toEqual([home, home])
  expect(findByText('button', '기준 폴더')).toHaveProperty('disabled', true)
  await page.unmount()
})
