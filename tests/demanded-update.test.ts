import { globSync, readFileSync } from 'node:fs'
import path from 'node:path'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { type RunningAccountService, startAccountService } from '../stand-ins/account-service/account-service.ts'
import { until } from './application.ts'
import { openRemakeDesk } from './remake-desk.ts'

let service: RunningAccountService
let desk: Awaited<ReturnType<typeof openRemakeDesk>>
beforeAll(async () => {
  service = await startAccountService()
  for (const name of ['ACCOUNT', 'SUPPORT', 'VIDEO_PLATFORM']) vi.stubEnv(`KESTRELBY_${name}_URL`, service.url)
  desk = await openRemakeDesk()
})
afterAll(async () => {
  await desk?.close()
  await service?.close()
  vi.unstubAllEnvs()
})

test('a demanded update stands in front of everything, and what was being typed is saved', async () => {
  await desk.choose('영화·드라마')
  await desk.startRun('https://youtu.be/night-walk1')
  await desk.choose('✦ 대본 생성')
  await desk.choose('전부 담기')
  await desk.shows('✓ 저장됨')
  const demand = { status: 426, reason: 'update_required', download_url: `${service.url}/download` }
  service.faults.set('/api/subscription/session', { fail: demand })
  const line = await desk.page().waitForSelector('textarea[aria-label$="최종 대본"]')
  await line?.click()
  await desk.page().keyboard.type('마지막 한마디')
  // The answer to any change of the account brings the demand along.
  await desk.desktop('profileUpdate', {})
  await desk.shows('이 버전 (v1.0.0)은 더 이상 사용할 수 없어요.')
  await desk.shows('다운로드 페이지 열기')
  const saved = () =>
    globSync('**/.tlw/project.json', { cwd: desk.home }).map((file) => readFileSync(path.join(desk.home, file), 'utf8'))
  await until(() => expect(saved().join()).toContain('마지막 한마디'))
})
