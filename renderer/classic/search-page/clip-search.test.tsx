// @vitest-environment happy-dom
import { act } from 'react'
import { expect, it } from 'vitest'
import { readStoredMatch } from '../../../common/search/search-result.ts'
import { runAccountResets } from '../../kit/account/account-resets.ts'
import { findByText, mountForTest, press, typeInto } from '../../kit/mount-for-test.tsx'
import { createDesktopDouble } from '../../kit/service/desktop-double.ts'
import LibrarySearchPage from './library-search-page.tsx'

it('looks for a clip while its page is away, until the user stops it, and has the link for another try', async () => {
  const asked: ((failure: Error) => void)[] = []
  const { desktop, calls } = createDesktopDouble({
    searchByUrl: () => new Promise((_, fail) => asked.push(fail)),
    searchListLibrary: () => [],
    searchListSubscriptions: () => [],
    searchChannelProgressAll: () => [],
    runnerCancel: () => undefined,
    onProgress: () => () => undefined,
  })
  const page = await mountForTest(<LibrarySearchPage />, desktop)
  const link = () => page.container.querySelector<HTMLInputElement>('form input')
  const field = link()
  if (!field) throw new Error('no field')
  await typeInto(field, 'https://youtu.be/clip0000001')
  await press(findByText('button', '찾기'))
  await page.render(null)
  await page.render(<LibrarySearchPage />)
  expect(calls.filter(([name]) => name === 'runnerCancel')).toEqual([])
  await press(findByText('button', '중단'))
  expect(calls.filter(([name]) => name === 'runnerCancel')).toHaveLength(1)
  await act(async () => asked[0]?.(new Error('cancelled by user')))
  expect(link()?.value).toBe('https://youtu.be/clip0000001')
  await page.unmount()
})

it('looks no further when a stopped search ends without a find', async () => {
  const heard = Promise.withResolvers<unknown>()
  const { desktop, calls } = createDesktopDouble({
    searchByUrl: () => heard.promise,
    searchVisualByUrl: () => new Promise(() => undefined),
    searchListLibrary: () => [],
    searchListSubscriptions: () => [],
    searchChannelProgressAll: () => [],
    runnerCancel: () => undefined,
    onProgress: () => () => undefined,
  })
  const page = await mountForTest(<LibrarySearchPage />, desktop)
  await typeInto(page.container.querySelector<HTMLInputElement>('form input') ?? expect.fail(), 'https://youtu.be/c')
  await press(findByText('button', '찾기'))
  await press(findByText('button', '중단'))
  await act(async () => heard.resolve(readStoredMatch({ segments: [] })))
  expect(calls.map(([name]) => name)).not.toContain('searchVisualByUrl')
  await page.unmount()
})

it('shows what was found again after a reload, until the user has done with it', async () => {
  const { desktop } = createDesktopDouble({
    searchByUrl: () => readStoredMatch({ segments: [{ video_id: 'a' }] }),
    searchListLibrary: () => [],
    searchListSubscriptions: () => [],
    searchChannelProgressAll: () => [],
    searchLocalThumbnail: () => null,
    onProgress: () => () => undefined,
  })
  const page = await mountForTest(<LibrarySearchPage />, desktop)
  await typeInto(page.container.querySelector<HTMLInputElement>('form input') ?? expect.fail(), 'https://youtu.be/b')
  await press(findByText('button', '찾기'))
  await page.render(null)
  runAccountResets()
  await page.render(<LibrarySearchPage />)
  expect(page.container.textContent).toContain('https://youtu.be/b')
  await press(findByText('button', '새 검색'))
  runAccountResets()
  await page.render(null)
  await page.render(<LibrarySearchPage />)
  expect(page.container.textContent).not.toContain('https://youtu.be/b')
  await page.unmount()
})
