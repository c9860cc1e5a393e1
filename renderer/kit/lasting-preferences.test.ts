// @vitest-environment happy-dom
import { beforeEach, expect, it } from 'vitest'
import { createHandDrivenTimers } from '../../common/hand-driven-timers.ts'
import { createDesktopDouble } from './desktop-double.ts'
import { bringBackPreferences, copyPreferences } from './lasting-preferences.ts'
import { preferences } from './preferences.ts'
import { unsavedWork } from './unsaved-work.tsx'

beforeEach(() => localStorage.clear())

/**
 * Stands in for the service process: `copy` is what it has stored, and while `disk.isFull` is set
 * it answers false and leaves `copy` as it was.
 */
function openService() {
  const copy: Record<string, unknown> = {}
  const disk = { isFull: false }
  const { desktop } = createDesktopDouble({
    pageMemoryRead: () => copy,
    pageMemoryKeep: (changes) => {
      if (!disk.isFull) Object.assign(copy, changes)
      return !disk.isFull
    },
  })
  return { copy, disk, desktop, timers: createHandDrivenTimers() }
}

it('has everything back after the browser has thrown its storage away', async () => {
  const { copy, desktop, timers } = openService()
  preferences.write('style', '크게')
  preferences.write('kestrelby.tts.fishaudioKey', 'secret')
  // Nothing was lost, as the copy is still empty, but this call sets the mark that later calls
  // look for.
  expect(await bringBackPreferences(desktop)).toBe(false)
  const end = copyPreferences(desktop, timers)
  await timers.advance(5_000)
  // The first copy is out by now, so this change goes with a timer of its own, 1,000 ms later.
  preferences.write('draft', '반쯤 쓴 말')
  await timers.advance(1_000)
  end()
  // The entry whose name ends in `Key` stays out of the copy, and so does the mark.
  expect(copy).toEqual({ style: '크게', draft: '반쯤 쓴 말' })
  expect(await bringBackPreferences(desktop)).toBe(false)

  // Takes the mark away too, without which the next call would not ask for the copy.
  localStorage.clear()
  expect(await bringBackPreferences(desktop)).toBe(true)
  expect([preferences.read('style'), preferences.read('draft')]).toEqual(['크게', '반쯤 쓴 말'])
  expect(await bringBackPreferences(desktop)).toBe(false)
})

it('says so while the disk takes nothing, and sends it again', async () => {
  const { copy, disk, desktop, timers } = openService()
  const end = copyPreferences(desktop, timers)
  disk.isFull = true
  preferences.write('draft', '새 말')
  // The write doesn't shorten the wait: the timer of the first copy is already running and is
  // kept.
  await timers.advance(5_000)
  const [refused] = unsavedWork.get().values()
  expect(refused?.what).toBe('화면에 적어 둔 글과 설정')
  disk.isFull = false
  // Sends without a timer, since the refused entries were put back among the changed ones.
  refused?.retry()
  await timers.advance(0)
  expect([copy.draft, unsavedWork.get().size]).toEqual(['새 말', 0])
  end()
})
