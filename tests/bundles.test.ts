import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { recordOf } from '../common/json-fields.ts'
import { type RunningApplication, startApplication, until } from './application.ts'

/** A project on its way from one computer to another, as one zip file. */

const folder = mkdtempSync(path.join(os.tmpdir(), 'tallowin-bundles-'))
const zip = path.join(folder, '한강.zip')
const dialogAnswer = path.join(folder, 'dialog-answer')
/** Stands for the system's file dialogs: whatever is asked, the user picks the file that the answer names. */
const dialogs = path.join(folder, 'dialogs')
writeFileSync(dialogs, `#!/bin/sh\ncat '${dialogAnswer}'\n`, { mode: 0o755 })

let application: RunningApplication | null = null
afterAll(async () => {
  await application?.dispose()
  rmSync(folder, { recursive: true, force: true, maxRetries: 5 })
})

async function startComputer(name: string) {
  await application?.dispose()
  const home = path.join(folder, name)
  mkdirSync(path.join(home, 'Documents'), { recursive: true })
  application = await startApplication({ home, env: { KESTRELBY_ZENITY: dialogs } })
  const { page } = application
  const choose = async (label: string, role = 'button') => {
    const entry = await page.waitForSelector(`::-p-aria([name="${label}"][role="${role}"])`)
    await entry?.focus()
    await page.keyboard.press('Enter')
  }
  const desktop = (operation: string, ...args: readonly unknown[]): Promise<unknown> =>
    page.evaluate((called, given) => Reflect.get(window, 'desktop')[called](...given), operation, args)
  const shows = (words: string) =>
    until(async () => expect(await page.evaluate(() => document.body.innerText)).toContain(words))
  return { home, choose, desktop, shows }
}

test('a project leaves one computer as a zip file and opens on another', async () => {
  const here = await startComputer('here')
  const { dir } = recordOf(await here.desktop('longformNewProject', { member: 'marlo' }))
  const project = String(dir)
  writeFileSync(path.join(project, 'meta.json'), '{"title":"한강의 밤"}')
  writeFileSync(path.join(project, '나레이션_자막.txt'), '한강은 밤에도 흐릅니다.')
  writeFileSync(path.join(project, 'plan.json'), '{}')
  writeFileSync(dialogAnswer, project)
  await here.desktop('projectsAdoptFolder', { member: 'marlo' })
  writeFileSync(dialogAnswer, zip)
  await here.choose('롱폼 해외반응')
  await here.choose('프로젝트 메뉴')
  await here.choose('내보내기', 'menuitem')
  await here.shows('프로젝트 파일 3개')
  await here.choose('저장할 곳 고르기')
  await here.shows('「한강.zip」')
  expect(existsSync(zip)).toBe(true)

  const there = await startComputer('there')
  await there.choose('롱폼 해외반응')
  await there.choose('최근 프로젝트 메뉴')
  await there.choose('zip 가져오기 · Marlo PD', 'menuitem')
  await there.shows('모두 3개')
  await there.choose('그래도 열까요? — 열기')
  await there.choose('그래도 열기')
  await there.shows('아직 조립 전이에요')
  await there.shows('받음')
  const received = path.join(there.home, 'Documents', 'Tallowin', 'workspace', 'marlo_received')
  const [imported = ''] = readdirSync(received)
  expect(readFileSync(path.join(received, imported, '나레이션_자막.txt'), 'utf8')).toBe('한강은 밤에도 흐릅니다.')
})
