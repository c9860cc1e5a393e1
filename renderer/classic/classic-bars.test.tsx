// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { findByText, mountForTest, press } from '../kit/mount-for-test.tsx'
import { createDesktopDouble } from '../kit/service/desktop-double.ts'
import { ClassicNavHeader } from './classic-nav-header.tsx'
import { ClassicTabBar } from './classic-tab-bar.tsx'

test.each([
  [0, '채널 모니터'],
  [3, '채널 모니터3'],
])('both bars tell of %d new videos and lead to their pages', async (count, tab) => {
  const onNavigate = vi.fn()
  const onTabChange = vi.fn()
  const { desktop } = createDesktopDouble({ getAppVersion: () => '1.2.3' })
  const page = await mountForTest(
    <>
      <ClassicNavHeader active="history" onNavigate={onNavigate} monitorBadge={count} />
      <ClassicTabBar active="help" onTabChange={onTabChange} onOpenSettings={() => undefined} monitorBadge={count} />
    </>,
    desktop,
  )
  const [card, ...others] = [...document.querySelectorAll('button')].filter((one) => one.textContent.startsWith('채널'))
  expect(card?.textContent).toBe(`채널 모니터구독 채널 새 영상 모니터링${count || ''}`)
  expect(others.map((one) => one.textContent)).toEqual([tab])
  await press(findByText('button', '내 결과물만든 결과물 보기·이어 편집'))
  expect(onNavigate).not.toHaveBeenCalled()
  await press(findByText('button', '새로 만들기'))
  expect(onTabChange).toHaveBeenCalledWith('home')
  expect(findByText('code', 'v1.2.3').title).toBe('TLW Desktop v1.2.3')
  await page.unmount()
})
