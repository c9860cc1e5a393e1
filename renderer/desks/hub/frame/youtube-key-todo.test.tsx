// @vitest-environment happy-dom
import { act } from 'react'
import { expect, it } from 'vitest'
import { call, simulateServices } from '../../../../stand-ins/simulated-monitors.ts'
import { findByText, mountForTest, press, typeInto } from '../../../kit/mount-for-test.tsx'
import { hubServicesForTests, me, sitDownAtHub } from '../hub-for-tests.ts'
import { registerChannel } from '../registration/register-channel.ts'
import { typeLink } from '../registration/registration-state.ts'
import { HubContext } from '../state/hub.ts'
import { YoutubeKeyTodoCard } from './youtube-key-todo.tsx'

const given = hubServicesForTests(simulateServices)

it('asks for another key when the platform no longer takes the one that is stored', async () => {
  const desk = await sitDownAtHub(given, {
    answers: {
      getYoutubeDataApiKey: () => 'stored',
      setYoutubeDataApiKey: (key) => {
        desk.computer.signedIn.key = String(key)
      },
    },
  })
  await desk.computer.monitorAddChannel(call, '@one', me)
  const page = await mountForTest(
    <HubContext value={desk.hub}>
      <YoutubeKeyTodoCard onOpenSettings={() => undefined} />
    </HubContext>,
    desk.hub.office.bridge,
  )
  expect(page.container.textContent).toContain('채널 불러올 준비 완료')
  desk.computer.signedIn.key = ''
  typeLink(desk.hub, '@two')
  await registerChannel(desk.hub)
  expect(desk.hub.registration.get().problem).toContain('키가 설정되지 않았습니다')
  desk.computer.signedIn.key = 'wrong'
  await act(async () => given.services.pass(5 * 60_000))
  await typeInto(findByText('input', '유튜브 API 키'), 'new-key')
  await press(findByText('button', '저장'))
  await act(async () => given.services.pass(1_000))
  expect(page.container.textContent).toMatch(/등록됨 ✓|준비 완료/)
  expect(desk.hub.registration.get()).toMatchObject({ link: '@two', problem: null })
  await page.unmount()
})
