import { execFileSync } from 'node:child_process'
import { writeFileSync } from 'node:fs'
import path from 'node:path'
import type { Page } from 'puppeteer-core'
import { recordOf, textOrNull } from '../common/json-fields.ts'
import { longformSourceFile } from '../common/projects/project-files.ts'

type CallDesktop = (operation: string, ...args: readonly unknown[]) => Promise<unknown>

/** A long video of one sentence, as a writer and an assembly leave it behind. */
export async function makeFinishedVideo(desktop: CallDesktop) {
  const project = recordOf(await desktop('longformNewProject', { member: 'marlo' }))
  const folder = textOrNull(project.dir) ?? ''
  const [picture, sound] = ['testsrc2=size=320x180:rate=2:duration=20', 'sine=frequency=300:duration=20']
  const film = path.join(folder, longformSourceFile)
  execFileSync('ffmpeg', ['-v', 'error', '-f', 'lavfi', '-i', picture, '-f', 'lavfi', '-i', sound, film])
  const options = [
    { top: '처음 온', bottom: '서울' },
    { top: '아무도 몰랐던', bottom: '첫날 밤' },
  ]
  const files = {
    '나레이션_자막.txt': '처음 온 서울이에요.',
    'plan.json': JSON.stringify({ clips: [] }),
    'meta.json': JSON.stringify({ title: '서울' }),
    'thumbs.json': JSON.stringify({ options }),
  }
  for (const [name, content] of Object.entries(files)) writeFileSync(path.join(folder, name), content)
  const profile = { voiceId: 'clone:MEL-OR', voiceProvider: 'local', editor: 'capcut' }
  await desktop('longformExecute', { dir: folder, draftName: '서울의 첫날', profile, ttsSpeed: 1 })
  return { dir: folder, openToken: textOrNull(project.openToken) }
}

/** Opens the video from the recent projects, and waits until its thumbnail can be worked on. */
export async function openThumbnailEditor(page: Page, dir: string): Promise<void> {
  const press = async (selector: string) => (await page.waitForSelector(selector))?.click()
  await press('::-p-text(롱폼 해외반응)')
  await press(`::-p-text(${path.basename(dir)})`)
  await press('::-p-text(그래도 열기)')
  await press('[role="tab"] ::-p-text(썸네일)')
  await page.waitForSelector('button[title$="바탕 그림을 이 장면으로"]')
  await page.waitForSelector('[aria-busy="false"] canvas')
}
