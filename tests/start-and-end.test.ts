import { spawn } from 'node:child_process'
import { mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { expect, test } from 'vitest'
import { findBrowsers } from '../main/platform/browser/find-browser.ts'
import { launchService, startApplication, until } from './application.ts'

test('whoever quits during the start ends the application in order', async () => {
  const service = await launchService()
  await service.connect()
  service.process.kill('SIGTERM')
  expect(await service.exited).toBe(0)
  await service.dispose()
})

test('a start right after the end waits for it, and a reader that went away ends nothing', async () => {
  const first = await startApplication()
  first.service.kill('SIGTERM')
  const next = await startApplication({ home: first.home })
  next.service.stdout?.destroy()
  next.service.stderr?.destroy()
  for (let line = 0; line < 5; line += 1) await next.page.evaluate('desktop.debugLog("info", "nobody reads this")')
  await until(async () => expect(await next.page.evaluate('desktop.ping("a")')).toMatchObject({ reply: 'a' }))
  expect(await next.quit()).toBe(0)
  await next.dispose()
  await first.dispose()
})

test('without a browser the application says so and ends', async () => {
  const service = await launchService({
    env: { KESTRELBY_BROWSER: '/no/such/browser', DISPLAY: '', WAYLAND_DISPLAY: '' },
  })
  expect(await service.exited).toBe(1)
  expect(service.output()).toContain('Chrome, Edge, Chromium 가운데 하나로 창을 띄워요.')
  await service.dispose()
})

test('a browser that an organisation restricts is followed by the next one', async () => {
  const programs = mkdtempSync(path.join(os.tmpdir(), 'tallowin-browsers-'))
  const refuse = `#!${process.execPath}
    const { createReadStream, writeSync } = require('node:fs')
    createReadStream(null, { fd: 3 }).on('data', (commands) => {
      for (const command of String(commands).split('\\0').filter(Boolean)) {
        writeSync(4, JSON.stringify({ id: JSON.parse(command).id, error: { message: 'Not allowed' } }) + '\\0')
      }
    })`
  writeFileSync(path.join(programs, 'chromium'), refuse, { mode: 0o755 })
  symlinkSync(findBrowsers('linux', process.env)[0] ?? '', path.join(programs, 'google-chrome-stable'))
  const application = await startApplication({ env: { PATH: `${programs}:${process.env.PATH}` } })
  expect(application.output()).toContain('[browser] BrowserManaged')
  expect(await application.quit()).toBe(0)
  await application.dispose()
  rmSync(programs, { recursive: true })
})

test('a browser that crashes is no wish to quit: the user hears of it', async () => {
  const { browser, service, output, dispose } = await startApplication()
  const { processInfo } = await (await browser.target().createCDPSession()).send('SystemInfo.getProcessInfo')
  const ended = new Promise((resolve) => service.once('exit', resolve))
  process.kill(processInfo.find(({ type }) => type === 'browser')?.id ?? 0, 'SIGKILL')
  expect(await ended).toBe(1)
  expect(output()).toContain('창을 띄우는 브라우저가 갑자기 꺼졌어요. Tallowin을 다시 켜 주세요.')
  await dispose()
})

test.skipIf(process.platform === 'win32')('whoever ends `npm start` ends everything that it started', async () => {
  const userData = mkdtempSync(path.join(os.tmpdir(), 'tallowin-npm-'))
  const npm = spawn('npm', ['start'], {
    cwd: path.resolve(import.meta.dirname, '..'),
    env: { ...process.env, KESTRELBY_HEADLESS: '1', KESTRELBY_USER_DATA: userData },
    stdio: ['ignore', 'pipe', 'ignore'],
  })
  // The pipe stays open for as long as any of them lives.
  const allEnded = new Promise((resolve) => npm.once('close', resolve))
  await new Promise<void>((resolve) => {
    npm.stdout.on('data', (text) => String(text).includes('development build') && resolve())
  })
  npm.kill('SIGTERM')
  await allEnded
  rmSync(userData, { recursive: true, force: true, maxRetries: 5 })
})
