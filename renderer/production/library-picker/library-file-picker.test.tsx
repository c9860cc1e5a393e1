// @vitest-environment happy-dom
import { afterEach, expect, it, vi } from 'vitest'
import type { ListedLibraryVideo } from '../../../common/search/library-video.ts'
import { findByText, type MountedForTest, mountForTest, press, pressKey, typeInto } from '../../kit/mount-for-test.tsx'
import { createDesktopDouble } from '../../kit/service/desktop-double.ts'
import { LibraryFilePicker } from './library-file-picker.tsx'

let mounted: MountedForTest
// The queries search the whole document, so a dialog left over from one test would be found by the
// next.
afterEach(() => mounted.unmount())

const film = (name: string, more: Partial<ListedLibraryVideo> = {}): ListedLibraryVideo => ({
  local_video_id: `id of ${name}`,
  file_name: name,
  file_path: `D:\\원본\\${name}`,
  status: 'completed',
  chunks: 12,
  indexed_at: '2026-12-01',
  error: null,
  file_missing: false,
  ...more,
})

/**
 * Puts the dialog into `mounted`, which the next call overwrites. A test that opens twice has to
 * unmount in between, or the first dialog is never removed.
 */
async function open(videos: () => Promise<readonly ListedLibraryVideo[]>) {
  const onPick = vi.fn()
  const onClose = vi.fn()
  const { desktop } = createDesktopDouble({ searchListLibrary: videos })
  mounted = await mountForTest(<LibraryFilePicker onPick={onPick} onClose={onClose} />, desktop)
  return { onPick, onClose }
}

/**
 * Title and note are joined without a space once the icon is gone, which is why '01.mkv' runs
 * straight into '분석' below.
 */
const names = () => [...document.querySelectorAll('li')].map((row) => row.textContent?.replace('🎞️', ''))

const type = (text: string) => typeInto(findByText('input', '파일 이름 찾기'), text)

it('lists every file with its state, finds them by any letters, and hands over the chosen one', async () => {
  const { onPick, onClose } = await open(async () => [
    film('Tidewater 01.mkv'),
    film('별빛정원.mp4', { indexed_at: '', file_path: `D:\\원본\\${'별빛정원.mp4'.normalize('NFD')}` }),
    film('gone.mp4', { file_missing: true }),
  ])
  expect(names()).toEqual([
    'Tidewater 01.mkv분석 끝남 · 지문 12개',
    '별빛정원.mp4분석 전 (골라도 돼요 — 대조 때 지문을 만들어요)',
    'gone.mp4파일 없음 (이동·삭제됨)',
  ])
  // The third row is the missing file. Its button is disabled, so the press must not pick
  // anything.
  await press(document.querySelectorAll<HTMLElement>('li button')[2] ?? document.body)
  expect(onPick).not.toHaveBeenCalled()

  // Typed with decomposed letters and spaces around them; the filter is composed and trimmed
  // before it is compared with the names.
  await type('  별빛 '.normalize('NFD'))
  await press(document.querySelector<HTMLElement>('li button') ?? document.body)
  // The path has to come back decomposed, just as it was listed: only the filter text is
  // normalised, as a rewritten path might no longer lead to the file.
  expect(onPick).toHaveBeenCalledExactlyOnceWith({
    video_id: expect.any(String),
    file_name: '별빛정원.mp4',
    file_path: `D:\\원본\\${'별빛정원.mp4'.normalize('NFD')}`,
  })
  await type('TIDE')
  expect(names()).toHaveLength(1)
  await type('없는 것')
  expect(document.body.textContent).toContain('검색과 일치하는 파일이 없어요.')
  expect(document.activeElement).toBe(document.querySelector('input'))
  await pressKey('Escape')
  expect(onClose).toHaveBeenCalledOnce()
})

it('says why there is nothing to choose from', async () => {
  await open(async () => [])
  expect(document.body.textContent).toContain('분석해 둔 파일이 없어요 — ')
  await mounted.unmount()
  // Electron puts such a prefix before errors from the main process; the user is to see only the
  // sentence behind it.
  await open(async () => Promise.reject(new Error("Error invoking remote method 'x': Error: 목록이 깨졌어요")))
  expect(findByText('p', '목록을 불러오지 못했어요: 목록이 깨졌어요')).toBeTruthy()
})

it('draws only what is in sight of a large library', async () => {
  // All 5,000 files pass the empty filter, so only the list itself can keep the number of drawn
  // rows down.
  await open(async () => Array.from({ length: 5_000 }, (_, index) => film(`${index}.mp4`)))
  expect(names().length).toBeLessThan(40)
})
