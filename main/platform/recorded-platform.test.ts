/*
 * Checks the in-memory desktop that other tests rely on: scripted dialog answers are used up in
 * order, a window passes its events to listeners, and timers run only when the clock is advanced.
 */
import { expect, it } from 'vitest'
import { createRecordedPlatform } from './recorded-platform.ts'

it('answers as scripted and writes down what was asked', async () => {
  const platform = createRecordedPlatform()
  platform.script.openAnswers.push(['/a.mp4'], new Error('no dialog'))
  const options = { title: '고르기', pick: 'file' } as const
  expect(await platform.dialogs.open(options)).toEqual(['/a.mp4'])
  await expect(platform.dialogs.open(options)).rejects.toThrow('no dialog')
  // Both scripted answers are used up, so this dialog counts as cancelled.
  expect(await platform.dialogs.open(options)).toEqual([])
  // A call is written down before it runs, so the one that failed is listed as well.
  expect(platform.callsTo('dialogs.open')).toEqual([[options], [options], [options]])
})

it('plays the life of a window', async () => {
  const platform = createRecordedPlatform()
  const news: string[] = []
  platform.windows.onAllClosed(() => news.push('all closed'))
  await platform.windows.create({ kind: 'application' }, { width: 1, height: 1, background: '#000', hidden: true })
  const [window] = platform.createdWindows
  window?.onNavigation(({ url }) => url.endsWith('/own'))
  expect(window?.navigate({ kind: 'navigate', url: 'http://elsewhere/' })).toBe(false)
  window?.onClosing(() => news.push('closing'))
  await window?.close()
  expect(news).toEqual(['closing', 'all closed'])
  expect(platform.windows.all()).toEqual([])
})

it('moves its clock only by hand', async () => {
  const { timers } = createRecordedPlatform()
  const runs: string[] = []
  timers.every(100, () => runs.push('every'))
  timers.after(250, () => runs.push('once'))
  const late = timers.after(300, () => runs.push('never'))
  await timers.advance(250)
  late.cancel()
  await timers.advance(50)
  // `every` runs at 100 and 200, `once` at 250; the third timer is cancelled there, so 300 brings
  // only `every` again.
  expect(runs).toEqual(['every', 'every', 'once', 'every'])
})
