// @vitest-environment happy-dom
import { expect, it, test } from 'vitest'
import type { HubItem } from '../../../../common/monitor/hub-item.ts'
import { emptyHubState } from '../../../../common/monitor/hub-state.ts'
import { patchStore } from '../../../../common/store.ts'
import { call, simulateServices } from '../../../../stand-ins/simulated-monitors.ts'
import { typedAt } from '../../../office/state/typed-link.ts'
import { createHubFolder } from '../folders/folder-actions.ts'
import { placeChannels } from '../folders/folder-changes.ts'
import { everywhere, hubServicesForTests, me, sitDownAtHub } from '../hub-for-tests.ts'
import { handOverVideo, resolveHandoverTarget } from './hand-over.ts'
import { openItem } from './open-item.ts'

const short = { src: 'channel', channelId: 'UC1', form: 'shorts', durationSec: 30 } as HubItem
const hubState = {
  ...emptyHubState,
  folders: [{ id: 'f', name: '예능', form: 'shorts' as const }],
  channelFolder: { UC1: 'f' },
}

test.each([
  ['its form', hubState, short, 'merrit', '예능'],
  ['its length', hubState, { ...short, durationSec: 181 }, 'marlo', '예능'],
  ['the folder’s own', { ...hubState, folderAssignee: { f: 'quenna' } }, short, 'quenna', '예능'],
  ['nobody else’s', { ...hubState, folderAssignee: { f: 'kivra' } }, short, 'merrit', '예능'],
  ['those in no folder', { ...emptyHubState, folderAssignee: { unassigned: 'zorrow' } }, short, 'zorrow', '미분류'],
  ['a reference’s form', hubState, { src: 'direct', form: 'long' } as HubItem, 'marlo', '직접 담은 영상'],
])('the PD follows %s', (_what, state, item, pd, folderName) => {
  expect(resolveHandoverTarget(state, item)).toMatchObject({ pd: { id: pd }, folderName })
})

const given = hubServicesForTests(simulateServices)

it('a video goes to the PD’s desk, unless its channel has left the tab or the PD is at work', async () => {
  const desk = await sitDownAtHub(given, {
    place: { ...everywhere, category: { id: 'viral', hubFolder: '바이럴' } },
  })
  const { hub } = desk
  const { office } = hub
  const home = (await createHubFolder(hub, '', { ensureCategoryHome: true })) ?? ''
  await desk.computer.monitorAddChannel(call, '@one', me)
  await given.services.pass(5 * 60_000)
  const item = desk.record().items[0]
  if (!item) throw new Error('nothing was collected')
  patchStore(hub.store, { openItemId: item.id })
  expect(openItem(desk.record())).toBe(item)

  await handOverVideo(hub, 'merrit', item)
  expect(office.state()).toMatchObject({
    member: 'merrit',
    received: { merrit: { note: `Kivra 작가 영상 모으기 · ${item.title}`, link: item.url } },
  })
  expect(typedAt('merrit')).toBe(item.url)

  office.patch('merrit', { stage: 'analyzing' })
  const asked = desk.questions.length
  await handOverVideo(hub, 'merrit', item)
  expect(desk.questions.length).toBe(asked + 1)
  expect(office.member('merrit').stage).toBe('analyzing')

  const elsewhere = { id: 'x', name: '영화', form: 'shorts' as const, category: 'movie' }
  await hub.folders.change((state) =>
    placeChannels({ ...state, folders: [...state.folders, elsewhere] }, [item.channelId ?? ''], 'x'),
  )
  expect(desk.record().hub.folders[0]?.id).toBe(home)
  expect(openItem(desk.record())).toBeNull()
  office.patch('zorrow', { stage: 'input' })
  await handOverVideo(hub, 'zorrow', item)
  expect(office.state().member).toBe('merrit')
})
