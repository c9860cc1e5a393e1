// @vitest-environment happy-dom
import { act } from 'react'
import { expect, it } from 'vitest'
import { takeAllCriteria } from '../../../../common/monitor/collection-criteria.ts'
import { unassignedChannels } from '../../../../common/monitor/hub-state.ts'
import { simulateServices } from '../../../../stand-ins/simulated-monitors.ts'
import { findByText, mountForTest, press, typeInto } from '../../../kit/mount-for-test.tsx'
import { createHubFolder, setFolderForm } from '../folders/folder-actions.ts'
import { everywhere, hubServicesForTests, sitDownAtHub } from '../hub-for-tests.ts'
import { HubContext } from '../state/hub.ts'
import { CollectionCriteriaEditor } from './collection-criteria-editor.tsx'
import { setFolderCriteria } from './folder-criteria.ts'

const given = hubServicesForTests(simulateServices)

it('rules are edited where they stand, and asked for before they are replaced', async () => {
  const desk = await sitDownAtHub(given)
  const id = (await createHubFolder(desk.hub, '폴더')) ?? ''
  await setFolderForm(desk.hub, id, 'long', true)
  const rules = () => desk.record().hub.folderCriteria[id]
  const settled = () => act(async () => given.services.pass(1_000))
  const page = await mountForTest(
    <HubContext value={desk.hub}>
      <CollectionCriteriaEditor />
    </HubContext>,
  )
  expect(page.container.textContent).toContain('· 롱폼 · 7일 5,000↑ 또는 1일 1,000↑')
  await press(page.container.querySelector('button') ?? page.container)
  await press(findByText('button', '+10만'))
  await settled()
  expect(rules()).toEqual([
    { withinDays: 7, minViews: 105_000 },
    { withinDays: 1, minViews: 1_000 },
  ])
  const days = page.container.querySelector('input') ?? page.container
  await act(async () => days.focus())
  await typeInto(days, '9999일')
  await act(async () => days.blur())
  await settled()
  expect(rules()?.[0]?.withinDays).toBe(3_650)
  expect(page.container.querySelector('input')?.value).toBe('3650')

  await press(findByText('button', '이 조건 삭제'))
  await settled()
  await press(findByText('button', '📦 전부 담기 (날짜·문턱 없음)'))
  await settled()
  expect(desk.questions).toMatchObject([{ title: '「폴더」를 전부 담기로 바꿀까요?' }])
  expect(rules()).toEqual(takeAllCriteria)
  expect(page.container.textContent).toContain('← 현재')
  await page.unmount()
})

it('a folder’s first edit keeps the others as they were shown, and a home folder takes all again', async () => {
  const desk = await sitDownAtHub(given, {
    place: { ...everywhere, category: { id: 'variety', hubFolder: '예능' } },
  })
  const home = (await createHubFolder(desk.hub, '', { ensureCategoryHome: true })) ?? ''
  await setFolderCriteria(desk.hub, home, () => [{ withinDays: 1, minViews: 5 }])
  await given.services.pass(1_000)
  const { folderCriteria } = desk.record().hub
  expect(folderCriteria[home]).toEqual([{ withinDays: 1, minViews: 5 }])
  expect(folderCriteria[unassignedChannels]).toEqual([{ withinDays: 30, minViews: 0 }])
  desk.close()
  desk.open()
  await given.services.pass(60_000)
  expect(desk.record().hub.folderCriteria[home]).toEqual(takeAllCriteria)
})
