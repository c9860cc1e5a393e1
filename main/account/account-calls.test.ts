import { mkdirSync, mkdtempSync, readFileSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { memberIds } from '../../common/staff/member-ids.ts'
import { type RunningAccountService, startAccountService } from '../../stand-ins/account-service/account-service.ts'
import { silentLog } from '../app-core/core-for-tests.ts'
import { createJsonStore } from '../files/json-store.ts'
import type { Call } from '../operations.ts'
import { createRecordedPlatform, type RecordedPlatform } from '../platform/recorded-platform.ts'
import { type AccountArea, createAccountArea } from './account-area.ts'
import { replacePresetVoices } from './voice-presets.ts'

const email = 'haneul@tallowin.example'
let service: RunningAccountService
let platform: RecordedPlatform
let userData: string
let call: Call

beforeEach(async () => {
  service = await startAccountService()
  platform = createRecordedPlatform({ folder: mkdtempSync(join(tmpdir(), 'tallowin-account-')) })
  userData = platform.system.folders.userData
  mkdirSync(userData, { recursive: true })
  call = {
    window: await platform.windows.create({ kind: 'application' }, { width: 1200, height: 800, background: '#fff' }),
  }
})
afterEach(() => service.close())

async function signedIn(): Promise<AccountArea> {
  const silent = () => {}
  const area = createAccountArea({
    platform,
    log: silentLog,
    page: { send: silent },
    json: createJsonStore(),
    devEnv: (name) => (name === 'KESTRELBY_ACCOUNT_URL' ? `${service.url}/` : undefined),
    keepOutOfLogs: silent,
    runsEnded: async () => {},
  })
  area.account.start()
  await area.account.settledSession()
  return area
}

const callsOf = (fn: string) => service.requests.filter(({ body }) => body.fn === fn).length

describe('staff operations', () => {
  it('hire and let go, and tell when the roster is full', async () => {
    const { operations } = await signedIn()
    const slot_limit = memberIds.length - 1
    service.account(email).team.slot_limit = slot_limit
    expect(await operations.staffFire(call, 'marlo')).toMatchObject({ ok: true })
    expect(await operations.staffHire(call, 'marlo')).toMatchObject({ ok: false, reason: 'slot_limit' })
    expect(await operations.staffFire(call, 'kembo')).toMatchObject({ ok: true })
    expect(await operations.staffHire(call, 'marlo')).toMatchObject({ ok: true, slot_limit })
  })

  it.each([
    [{ status: 403, reason: 'not_allowed' }, 'staff team_hire: not_allowed'],
    [{ status: 500, reason: '' }, 'staff team_hire: http 500'],
  ])('fail with the reason of %o', async (fail, message) => {
    const { operations } = await signedIn()
    service.faults.set('team_hire', { fail })
    await expect(operations.staffHire(call, 'marlo')).rejects.toThrow(message)
  })

  it('send nothing for an id that can be none', async () => {
    const { operations } = await signedIn()
    await expect((async () => operations.staffHire(call, 'x'.repeat(65)))()).rejects.toThrow('bad agent id')
    expect(callsOf('team_hire')).toBe(0)
  })
})

describe('voice presets', () => {
  const cacheFile = () => join(userData, 'fish_presets_cache.json')
  const hour = 60 * 60_000

  it('serve the old list at once and fetch a new one behind it', async () => {
    const kept = { config: {}, presets: [{ reference_id: 'old', label: '옛 목소리' }] }
    writeFileSync(cacheFile(), JSON.stringify({ fetched_at: platform.timers.now() - 13 * hour, payload: kept }))
    const { voicePresets } = await signedIn()
    expect(await voicePresets.voicePresets()).toEqual(kept)
    await expect.poll(async () => (await voicePresets.voicePresets())?.presets.length).toBeGreaterThan(1)
    expect(callsOf('fish_presets_list')).toBe(1)
    await expect.poll(() => readFileSync(cacheFile(), 'utf8')).toContain('stand-in-reviewer')
  })

  it('ask no more than once a minute while the service fails', async () => {
    const { voicePresets } = await signedIn()
    service.faults.set('fish_presets_list', { fail: { status: 500 } })
    expect(await Promise.all([voicePresets.voicePresets(), voicePresets.voicePresets()])).toEqual([null, null])
    await platform.timers.advance(30_000)
    expect(await voicePresets.voicePresets()).toBeNull()
    expect(callsOf('fish_presets_list')).toBe(1)
    service.faults.clear()
    await platform.timers.advance(30_000)
    expect(await voicePresets.voicePresets()).not.toBeNull()
  })

  it('give an export the model of its voice, and the page only voices for this version', async () => {
    const { voicePresets } = await signedIn()
    await voicePresets.refreshVoicePresetsNow()
    const model = (tts_voice: string) =>
      voicePresets.withPresetModel({ tts_provider: 'fishaudio', tts_voice }).tts_model
    expect(['stand-in-reviewer', 'stand-in-variety', 'somebody'].map(model)).toEqual(['s1-mini', 's1', undefined])
    const runnerVoices = { providers: [{ name: 'fishaudio', label: 'Fish', voices: [] }, { name: 'local' }] }
    expect(await voicePresets.mergeVoicePresets(runnerVoices, 'byok')).toMatchObject({
      providers: [{ name: 'fishaudio', label: 'Fish', default_voice: 'stand-in-narrator-calm' }, { name: 'local' }],
    })
    expect(JSON.stringify(await voicePresets.mergeVoicePresets(runnerVoices, 'byok'))).not.toContain('next-version')
    expect(replacePresetVoices(runnerVoices, [], 'byok')).toBe(runnerVoices)
    expect(replacePresetVoices(runnerVoices, [], 'company')).toEqual({ providers: [{ name: 'local' }] })
  })
})

describe('profile', () => {
  it('changes only what was given', async () => {
    const { account, operations } = await signedIn()
    const logo = join(userData, 'logo.png')
    writeFileSync(logo, 'picture')
    expect(await operations.profileUpdate(call, { companyName: '새 이름', logoPath: logo })).toMatchObject({
      ok: true,
      state: { status: 'valid', profile: { nickname: '하늘', company_name: '새 이름', avatar_url: null } },
    })
    const sent = service.requests.find(({ path }) => path === '/api/subscription/profile')?.body
    expect(Object.keys(sent ?? {}).sort()).toEqual(['company_name', 'device_token', 'logo_b64', 'logo_mime'])
    const address = account.session().profile.logo_url
    expect(await (await fetch(address ?? '')).text()).toBe('picture')
    expect(await operations.profileUpdate(call, { logoPath: null })).toMatchObject({
      state: { profile: { logo_url: null } },
    })
  })

  it.each([
    ['note.gif', 10, 'PNG/JPEG/WebP 이미지만 가능해요.'],
    ['large.png', 8 * 1024 * 1024 + 1, '이미지는 8MB 이하여야 해요.'],
    ['strange.webp', 3 * 1024 * 1024, '이미지를 처리하지 못했어요. 2MB 이하 이미지로 다시 시도해 주세요.'],
    ['missing.jpg', null, '이미지 파일을 읽지 못했어요.'],
  ])('refuses %s', async (name, size, message) => {
    const { operations } = await signedIn()
    platform.script.imageSize = null
    const avatarPath = join(userData, name)
    if (size !== null) writeFileSync(avatarPath, Buffer.alloc(size))
    expect(await operations.profileUpdate(call, { avatarPath })).toEqual({ ok: false, message })
  })

  it('is not taken over by an account that signed in meanwhile', async () => {
    const { account, operations } = await signedIn()
    service.faults.set('/api/subscription/profile', { delayMs: 100 })
    const update = operations.profileUpdate(call, { nickname: '다른 이름' })
    await account.signOut()
    expect(await update).toEqual({ ok: false, message: '계정이 변경되어 프로필 저장을 취소했어요.' })
    expect(await operations.profileUpdate(call, { nickname: '이름' })).toMatchObject({
      message: '로그인이 필요해요.',
    })
  })
})
