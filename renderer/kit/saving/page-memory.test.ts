// @vitest-environment happy-dom
import { afterEach, expect, it } from 'vitest'
import { createHandDrivenTimers } from '../../../common/hand-driven-timers.ts'
import { enterAccount } from '../account/account-resets.ts'
import { createDesktopDouble } from '../service/desktop-double.ts'
import { RunnerRuns } from '../service/runner-runs.ts'
import { arePreferencesStored, openPageMemory } from './page-memory.ts'
import { preferences } from './preferences.ts'
import { unsavedWork } from './unsaved-work.tsx'

let end = () => {}
afterEach(() => {
  end()
  localStorage.clear()
})

/** A computer with a disk and a browser, on which the page can be opened again and again. */
function computer(texts: Record<string, unknown> = {}) {
  const disk = { texts, count: 0, isFull: false, isGone: false }
  const timers = createHandDrivenTimers()
  const service = {
    pageMemoryKeep: async (changes: { readonly texts: object; readonly count: number }) => {
      if (disk.isFull) return false
      disk.texts = { ...disk.texts, ...changes.texts }
      disk.count = changes.count
      return true
    },
  }
  return {
    disk,
    timers,
    open: () => {
      end()
      for (const name of preferences.keys()) preferences.remove(name)
      const stored = disk.isGone ? null : { texts: disk.texts, count: disk.count }
      end = openPageMemory(stored, service, localStorage, timers)
    },
  }
}

it('has what was typed on a full disk after the browser has brought an older text back', async () => {
  const { disk, timers, open } = computer()
  open()
  preferences.write('draft', '옛 글')
  const older = { ...localStorage }
  await timers.advance(1_000)
  disk.isFull = true
  preferences.write('draft', '새 글')
  await timers.advance(1_000)
  // It belongs to the computer, and whoever comes next hears of it, too.
  enterAccount('user-next')
  enterAccount('signed-out')
  await timers.advance(0)
  expect([...unsavedWork.get().values()]).toMatchObject([{ what: '화면에 적어 둔 글과 설정' }])
  disk.isFull = false
  for (const { retry } of unsavedWork.get().values()) retry()
  await timers.advance(0)
  expect(unsavedWork.get().size).toBe(0)
  // Nothing that the browser was to write or to remove has reached its disk.
  localStorage.clear()
  for (const [name, text] of Object.entries(older)) localStorage.setItem(name, text)
  open()
  expect(preferences.read('draft')).toBe('새 글')
})

it('has the last letter though the service process ended before it could take it', async () => {
  const { disk, timers, open } = computer()
  open()
  for (const name of ['draft', 'link']) preferences.write(name, '글')
  await timers.advance(1_000)
  preferences.write('draft', '글 끝')
  preferences.remove('link')
  open()
  expect([preferences.read('draft'), preferences.read('link')]).toEqual(['글 끝', null])
  await timers.advance(1_000)
  expect([disk.texts.draft, disk.texts.link, localStorage.length]).toEqual(['글 끝', null, 0])
})

it('takes over what earlier versions kept in the browser, without keys and without what their copy knows better', async () => {
  const { disk, timers, open } = computer({ draft: '새 글' })
  localStorage.setItem('draft', '옛 글')
  localStorage.setItem('style', '크게')
  localStorage.setItem('kestrelby.tts.fishaudioKey', 'secret')
  open()
  expect([preferences.read('draft'), preferences.read('style')]).toEqual(['새 글', '크게'])
  preferences.remove('style')
  await timers.advance(1_000)
  open()
  expect(preferences.read('style')).toBeNull()
  expect([JSON.stringify(disk.texts).includes('secret'), Object.keys(localStorage)]).toEqual([
    false,
    ['kestrelby.tts.fishaudioKey'],
  ])
})

it('replaces nothing by less where its file could not be read', async () => {
  const { disk, timers, open } = computer({ texts: '많은 글' })
  disk.isGone = true
  open()
  expect(unsavedWork.get().size).toBe(1)
  preferences.write('texts', '한 글')
  await timers.advance(1_000)
  expect(await arePreferencesStored()).toBe(false)
  disk.isGone = false
  open()
  expect(unsavedWork.get().size).toBe(0)
  await timers.advance(1_000)
  expect([preferences.read('texts'), disk.texts.texts]).toEqual(['많은 글', '많은 글'])
})

it('has what an order has brought before the order is over', () => {
  const { disk, timers, open } = computer()
  open()
  const onDisk: unknown[] = []
  const { desktop } = createDesktopDouble({ orderOpen: () => {}, orderEnd: () => void onDisk.push(disk.texts) })
  const runs = new RunnerRuns(desktop, timers)
  runs.begin({ id: 'run-one', kind: 'plotNarration', member: 'plotpd', startedAt: 0, facts: { no: 1 } })
  preferences.write('narration', '글')
  runs.end('run-one')
  expect(onDisk).toEqual([{ narration: '글' }])
})
