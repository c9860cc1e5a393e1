import { spawn } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
import path from 'node:path'
import type { Page } from 'puppeteer-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type RunningApplication, startApplication, until } from './application.ts'

let application: RunningApplication
let page: Page
beforeAll(async () => {
  application = await startApplication()
  page = application.page
})
afterAll(() => application?.dispose())

const text = () => page.evaluate(() => document.body.innerText)

/** Presses keys together, the last one by its physical name. */
async function press(...keys: readonly string[]): Promise<void> {
  const held = keys.slice(0, -1) as ('Control' | 'Alt' | 'Shift')[]
  for (const key of held) await page.keyboard.down(key)
  await page.keyboard.press(keys.at(-1) as 'KeyL')
  for (const key of held.toReversed()) await page.keyboard.up(key)
}

test('the main window opens signed in, in the size it should have, and nothing else is left open', async () => {
  await until(async () => expect(await text()).toContain('하늘 스튜디오'))
  const place = () => page.evaluate(() => [window.innerWidth, window.innerHeight, location.href])
  await until(async () => expect(await place()).toEqual([1200, 800, 'http://tallowin.localhost/']))
  await until(async () => expect(await application.browser.pages()).toHaveLength(1))
})

test('the page reaches the runner, also after the runner was killed', async () => {
  await press('Control', 'Alt', 'KeyL')
  await press('Control', 'Alt', 'KeyS')
  const ping = async () => {
    const button = await page.waitForSelector('::-p-text(Ping Python runner)')
    await button?.click()
    await until(async () => expect(await text()).toMatch(/pid\s+\d+/))
    return /pid\s+(\d+)/.exec(await text())?.[1]
  }
  const first = await ping()
  process.kill(Number(first), 'SIGKILL')
  await until(() => expect(application.output()).toContain('runner exited'))
  await until(async () => expect(await ping()).not.toBe(first))
  await press('Control', 'Alt', 'KeyL')
})

test('no other document of the same origin is answered', async () => {
  const answer = await page.evaluate(
    () =>
      new Promise((resolve) => {
        const socket = new WebSocket('ws://tallowin.localhost/service')
        socket.onopen = () => {
          socket.send(JSON.stringify({ kind: 'hello', key: null }))
          socket.send(JSON.stringify({ kind: 'call', id: 1, operation: 'accountSession', args: [] }))
        }
        socket.onmessage = (event) => resolve(JSON.parse(event.data))
      }),
  )
  expect(answer).toEqual({ kind: 'failure', id: 1, message: '허용되지 않은 화면에서 온 요청이에요.' })
  // The document that has the key took it out of everybody's reach.
  expect(await page.evaluate(() => Reflect.get(window, '__tallowinKey'))).toBeUndefined()
})

test('other programs of this computer are not answered', async () => {
  const port = /MAP tallowin\.localhost 127\.0\.0\.1:(\d+)/.exec(browserCommandLine())?.[1]
  const answer = await fetch(`http://127.0.0.1:${port}/`, { headers: { host: 'tallowin.localhost' } })
  expect(answer.status).toBe(403)
})

function browserCommandLine(): string {
  const { pid } = application.service
  const children = readFileSync(`/proc/${pid}/task/${pid}/children`, 'utf8').trim().split(' ')
  return children.map((child) => readFileSync(`/proc/${child}/cmdline`, 'utf8').replaceAll('\0', ' ')).join('\n')
}

test('the window stays on its page whatever a link or a script tries', async () => {
  await page.evaluate(() => {
    location.href = 'https://example.com/away'
  })
  await page.evaluate(() => {
    window.open('https://example.com/new')
    const link = document.createElement('a')
    link.href = 'mailto:someone@example.com'
    document.body.append(link)
    link.click()
    link.remove()
  })
  await until(() => {
    const log = application.output()
    expect(log.match(/\[nav-guard\] 창 이동 막음/g)).toHaveLength(2)
    expect(log).toContain('[nav-guard] 새 창 막음')
    expect(log).toContain('(버림: mailto:)')
  })
  expect(page.url()).toBe('http://tallowin.localhost/')
  expect(await application.browser.pages()).toHaveLength(1)
})

test('the zoom island zooms the whole window in half steps', async () => {
  const grip = await page.waitForSelector('::-p-aria(화면 배율 패널 열기)')
  await grip?.focus()
  await page.keyboard.press('Enter')
  const zoomIn = await page.waitForSelector('::-p-aria(확대)')
  // The island slides down first.
  await until(() => zoomIn?.click())
  await until(async () => expect(await text()).toContain('110%'))
  expect(await page.evaluate(() => window.innerWidth)).toBe(Math.round(1200 / 1.2 ** 0.5))
  await (await page.waitForSelector('::-p-aria(원래 크기)'))?.click()
  await until(async () => expect(await page.evaluate(() => window.innerWidth)).toBe(1200))
  await page.keyboard.press('Escape')
})

test('the edit menu pastes into a field', async () => {
  await press('Control', 'Shift', 'KeyD')
  const search = await page.waitForSelector('input[placeholder="search…"]')
  await page.evaluate(() => navigator.clipboard.writeText('붙인 글'))
  await search?.click({ button: 'right' })
  // The menu lives in a closed shadow tree, where only people and their aids find it.
  await (await page.waitForSelector('::-p-aria(붙여넣기 Ctrl+V)'))?.click()
  await until(async () => expect(await search?.evaluate((field) => (field as HTMLInputElement).value)).toBe('붙인 글'))
  await press('Control', 'Shift', 'KeyD')
})

test('a second start hands over to the first and ends', async () => {
  const second = spawn(process.execPath, [path.join(import.meta.dirname, '..', 'dist', 'service', 'service.js')], {
    env: { ...process.env, KESTRELBY_USER_DATA: application.userData, KESTRELBY_HEADLESS: '1' },
    stdio: ['ignore', 'ignore', 'pipe'],
  })
  const said: string[] = []
  second.stderr.on('data', (chunk) => said.push(String(chunk)))
  expect(await new Promise((resolve) => second.once('exit', resolve))).toBe(0)
  expect(said.join('')).toContain('이미 실행 중인 창이 있어 이 인스턴스를 종료합니다.')
})

test('quitting ends the runner and the browser and leaves the last log lines on the disk', async () => {
  const children = browserCommandLine()
  expect(children).toContain('stand-ins/runner')
  expect(await application.quit()).toBe(0)
  expect(readFileSync(path.join(application.userData, 'logs', 'app.log'), 'utf8')).toContain('nav-guard')
  expect(existsSync(`/proc/${application.service.pid}`)).toBe(false)
})
