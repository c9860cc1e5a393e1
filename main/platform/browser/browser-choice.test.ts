import { mkdtempSync, rmSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { BrowserChoice, BrowserMissing, browserFault } from './browser-choice.ts'
import { findBrowsers } from './find-browser.ts'

const profile = mkdtempSync(path.join(os.tmpdir(), 'tallowin-choice-'))
afterAll(() => rmSync(profile, { recursive: true }))

test('one browser of each maker is tried, the likeliest first, and nothing beside the setting', () => {
  const environment = { ProgramFiles: 'C:\\Programs', 'ProgramFiles(x86)': 'C:\\Old', LOCALAPPDATA: 'C:\\Own' }
  const missing = 'C:\\Programs\\Microsoft\\Edge\\Application\\msedge.exe'
  expect(findBrowsers('win32', environment, (file) => file !== missing)).toEqual([
    'C:\\Programs\\Google\\Chrome\\Application\\chrome.exe',
    'C:\\Programs\\Chromium\\Application\\chrome.exe',
    'C:\\Old\\Microsoft\\Edge\\Application\\msedge.exe',
  ])
  const chosen = { ...environment, KESTRELBY_BROWSER: 'D:\\mine.exe' }
  expect(findBrowsers('win32', chosen, () => true)).toEqual(['D:\\mine.exe'])
})

test('the browser that worked comes first the next time, and the first refusal is what the user hears', () => {
  const usual = new BrowserChoice(profile, ['chrome', 'edge'])
  expect(usual.next()).toBe('chrome')
  const refusal = browserFault('chrome', new Error('Loading of unpacked extensions is disabled by the administrator.'))
  expect(refusal).toMatchObject({ name: 'BrowserManaged', message: 'chrome' })
  usual.failed(refusal)
  expect(usual.next()).toBe('edge')
  usual.worked('edge')
  usual.failed(browserFault('edge', new Error('ended')))
  expect(() => usual.next()).toThrow(refusal)

  const once = new BrowserChoice(profile, ['edge', 'chrome'])
  once.failed(browserFault(once.next(), new Error('the browser is gone')))
  once.worked(once.next())

  const nextTime = new BrowserChoice(profile, ['chrome', 'edge'])
  expect([nextTime.next(), nextTime.next()]).toEqual(['edge', 'chrome'])
  expect(new BrowserChoice(profile, ['chrome']).next()).toBe('chrome')
  expect(() => new BrowserChoice(profile, []).next()).toThrow(BrowserMissing)
})
