import { mkdtempSync, readFileSync, renameSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, describe, expect, it } from 'vitest'
import { type RunningAccountService, startAccountService } from '../../stand-ins/account-service/account-service.ts'
import type { Logger, PageEvents } from '../app-core/core.ts'
import { createRecordedPlatform, type RecordedPlatform } from '../platform/recorded-platform.ts'
import { RunTokens } from '../runner/run-tokens.ts'
import { AccountClient } from './account-client.ts'
import { createAccountService } from './account-service.ts'
import { createAccountSwitch, type MonitorConnection } from './account-switch.ts'
import { UpdateRequiredError } from './update-required.ts'

const services: RunningAccountService[] = []
afterEach(async () => {
  for (const service of services.splice(0)) await service.close()
})

async function office(
  options: { folder?: string; service?: RunningAccountService; automaticSignIn?: boolean; locked?: boolean } = {},
) {
  const folder = options.folder ?? mkdtempSync(join(tmpdir(), 'tallowin-account-'))
  const service = options.service ?? (await startAccountService())
  if (!services.includes(service)) services.push(service)
  const platform = createRecordedPlatform({ folder })
  if (options.locked) platform.script.secureStorage = 'broken'
  const written: unknown[] = []
  const note = (...entry: unknown[]) => void written.push(entry)
  const log: Logger = { debug: note, info: note, warn: note, error: note }
  const page: PageEvents = { send: (event, payload) => void written.push([event, payload]) }
  const secrets: string[] = []
  const accountSwitch = createAccountSwitch(log)
  const runs = new RunTokens(platform.timers.now)
  const client = new AccountClient({
    platform,
    log,
    page,
    service: createAccountService(service.url),
    accountSwitch,
    runsEnded: () => runs.ended(),
    automaticSignIn: options.automaticSignIn ?? true,
    keepOutOfLogs: (secret) => void secrets.push(secret),
  })
  return { folder, service, platform, client, accountSwitch, runs, written, secrets }
}

async function signedInOffice() {
  const made = await office()
  made.client.start()
  await made.client.settledSession()
  return made
}

/** The address that the application asked the browser to open. */
async function openedPage(platform: RecordedPlatform, count = 1): Promise<string> {
  while (platform.callsTo('shell.openExternal').length < count) await new Promise(setImmediate)
  return String(platform.callsTo('shell.openExternal')[count - 1]?.[0])
}

const choose = (page: string, account: string) =>
  fetch(page, { method: 'POST', body: new URLSearchParams({ account }) })

describe('the signed-in account', () => {
  it('signs in to the stand-in by itself and is known at once after the next start', async () => {
    const first = await signedInOffice()
    expect(first.client.session()).toMatchObject({ status: 'valid', email: 'haneul@tallowin.example', role: 'admin' })
    expect(first.client.hasPermission('app.preview')).toBe(true)

    const credential = await first.client.deviceCredential()
    const file = readFileSync(join(first.platform.system.folders.userData, 'account.json'), 'utf8')
    expect(first.secrets).toContain(credential)
    expect(`${file}${JSON.stringify(first.written)}`).not.toContain(credential)

    const next = await office({ folder: first.folder, service: first.service, automaticSignIn: false })
    expect(next.client.session()).toMatchObject({ status: 'unvalidated', email: 'haneul@tallowin.example' })
    next.client.start()
    expect(await next.client.deviceCredential()).toBe(credential)
    expect(next.client.session()).toEqual(first.client.session())
  })

  it('signs in through the browser, and only with the answer that it asked for', async () => {
    const { client, platform } = await office({ automaticSignIn: false })
    client.start()
    const signIn = client.signIn()
    const page = await openedPage(platform)
    const answerAddress = new URL(page).searchParams.get('redirect_uri') ?? ''
    expect((await fetch(`${answerAddress}?code=stolen&state=guessed`)).status).toBe(400)

    const answer = await choose(page, 'bada@tallowin.example')
    expect(await answer.text()).toContain('확인했어요')
    expect(await signIn).toMatchObject({ ok: true, state: { status: 'valid', email: 'bada@tallowin.example' } })
    await expect(fetch(answerAddress)).rejects.toThrow()
  })

  it('ends a sign-in that the user refused, started anew or left alone', async () => {
    const { client, platform } = await office({ automaticSignIn: false })
    const first = client.signIn()
    await openedPage(platform)
    const second = client.signIn()
    expect(await first).toMatchObject({ ok: false, reason: 'cancelled' })
    await choose(await openedPage(platform, 2), '')
    expect(await second).toMatchObject({ ok: false, reason: 'denied' })
    const third = client.signIn()
    await openedPage(platform, 3)
    await platform.timers.advance(10 * 60_000)
    expect(await third).toMatchObject({ ok: false, reason: 'timed_out' })
    expect(client.session().status).toBe('none')
  })

  it.each([
    { fail: { status: 503 }, status: 'unvalidated', confirmed: false, usable: true },
    { drop: true, status: 'unvalidated', confirmed: false, usable: true },
    { fail: { status: 401, reason: 'session_invalid' }, status: 'invalid', confirmed: false, usable: false },
    {
      fail: { status: 426, reason: 'update_required', download_url: 'https://tallowin.example/new' },
      status: 'update_required',
      confirmed: false,
      usable: false,
    },
  ])('is $status when the check ends with $fail', async ({ status, confirmed, usable, ...fault }) => {
    const { client, service } = await signedInOffice()
    service.faults.set('/api/subscription/session', fault)
    expect(await client.refresh()).toMatchObject({ status, email: 'haneul@tallowin.example' })
    const works = (work: Promise<unknown>) =>
      work.then(
        () => true,
        () => false,
      )
    expect(await works(client.deviceCredential())).toBe(confirmed)
    expect(await works(client.requireAccountCredential())).toBe(usable)
    expect('device_token' in (await client.deviceTokenParam())).toBe(usable)
    expect(client.hasPermission('app.corpus')).toBe(false)
  })

  it('tells how to get the update that the service demands, until the service takes the demand back', async () => {
    const { client, service, platform } = await signedInOffice()
    const download_url = 'https://tallowin.example/new'
    service.faults.set('/api/subscription/session', { fail: { status: 426, reason: 'update_required', download_url } })
    await client.refresh()
    const demand = () => {
      try {
        client.requireCurrentAppVersion()
        return null
      } catch (error) {
        return error instanceof UpdateRequiredError ? error : null
      }
    }
    expect(demand()).toMatchObject({ guide: 'manual', downloadUrl: download_url })
    client.setInAppUpdateSupport(true)
    expect(demand()?.message).toMatch(/^update_required: 새 버전이 나왔어요. 앱을 껐다 다시 켜면/)

    service.faults.set('/api/subscription/session', { drop: true })
    await client.refresh()
    expect(demand()).not.toBeNull()
    service.faults.clear()
    await platform.timers.advance(30 * 60_000)
    await expect.poll(() => client.session().status).toBe('valid')
    expect(client.session()).not.toHaveProperty('download_url')
    expect(demand()).toBeNull()
  })

  it('forgets the account at sign-out, also when a check of it is still on its way', async () => {
    const { client, service, platform } = await signedInOffice()
    service.faults.set('/api/subscription/session', { delayMs: 50 })
    const late = client.refresh()
    expect(await client.signOut()).toMatchObject({ ok: true, state: { status: 'none', email: '' } })
    await late
    expect(client.session().status).toBe('none')
    expect(client.credential()).toBeNull()
    const file = readFileSync(join(platform.system.folders.userData, 'account.json'), 'utf8')
    expect(JSON.parse(file)).toEqual({ device_id: client.session().device_id })
    await expect.poll(() => service.requests.at(-1)?.path).toBe('/api/subscription/sign-out')
  })

  it('stays good for what the runner still makes in its name, and no longer', async () => {
    const { client, runs } = await signedInOffice()
    const device_token = client.credential()
    const ends = [runs.hold('run-1'), runs.hold('run-2')]
    const isGood = async () => (await client.service.post('/api/subscription/session', { device_token })).ok
    await client.signOut()
    expect(await isGood()).toBe(true)
    for (const end of ends) end()
    await expect.poll(isGood).toBe(false)
  })

  it('is still known when the keychain or the file did not open at the start', async () => {
    const first = await signedInOffice()
    const { folder, service } = first
    const locked = await office({ folder, service, locked: true })
    expect(locked.client.session().status).toBe('none')
    locked.client.start()
    locked.platform.script.secureStorage = 'working'
    await locked.platform.timers.advance(1_000)
    await expect.poll(() => locked.client.session()).toEqual(first.client.session())

    const path = join(first.platform.system.folders.userData, 'account.json')
    renameSync(path, `${path}.old-1`)
    expect((await office({ folder, service })).client.session()).toMatchObject({ email: 'haneul@tallowin.example' })
  })

  it('never writes a credential in the clear', async () => {
    const { client, platform } = await office({ automaticSignIn: false })
    platform.script.secureStorage = 'missing'
    const signIn = client.signIn()
    await choose(await openedPage(platform), 'bada@tallowin.example')
    expect(await signIn).toMatchObject({ ok: true })
    expect(() => readFileSync(join(platform.system.folders.userData, 'account.json'))).toThrow()
  })
})

describe('a change of account', () => {
  it('is refused while a production runs', async () => {
    const { client, accountSwitch } = await signedInOffice()
    accountSwitch.serveProductions(() => ({ writing: false, assemblingDirs: ['/videos/a'] }))
    accountSwitch.serveProductions(() => ({ writing: true, assemblingDirs: [] }))
    expect(await client.signOut()).toMatchObject({
      ok: false,
      reason: 'account_switch_busy',
      busy: { writing: true, assembling_dirs: ['/videos/a'] },
    })
    expect(client.session().status).toBe('valid')
  })

  it('lets go of the monitor before it and takes it up after it, whatever fails', async () => {
    const { client, accountSwitch } = await signedInOffice()
    const steps: string[] = []
    const step = (name: string) => void steps.push(`${name} ${client.session().status}`)
    const monitor: MonitorConnection = {
      dropFeedCaches: () => step('drop'),
      stopCollector: () => step('stop'),
      drainMutations: () => Promise.reject(new Error('a change did not arrive')),
      disconnect: async () => step('disconnect'),
      connect: async () => {
        step('connect')
        return true
      },
      startCollector: () => step('collect'),
    }
    accountSwitch.serveMonitor(monitor)
    await client.signOut()
    expect(steps).toEqual(['drop valid', 'stop valid', 'disconnect valid', 'drop none', 'connect none', 'collect none'])
  })
})
