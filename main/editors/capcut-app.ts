import { join } from 'node:path'
import { messageOf } from '../../common/error-message.ts'
import type { CapcutLaunch, CapcutQuit } from '../../common/projects/capcut.ts'
import { sleep } from '../../common/races.ts'
import type { Logger } from '../app-core/core.ts'
import { exists } from '../files/file-presence.ts'
import { capcutWindowState, killCapcut, listCapcutProcesses } from './capcut-processes.ts'
import { type CapcutProgramParts, capcutInstallFolders, findCapcutExecutable, localAppData } from './capcut-program.ts'
import type { SystemPrograms } from './system-programs.ts'

export interface CapcutAppParts extends CapcutProgramParts {
  readonly programs: SystemPrograms
  readonly log: Pick<Logger, 'info' | 'warn'>
}

const windowCheckMs = 8_000
const lastWindowCheckMs = 60_000
/** A CapCut that was started just now may not have its window yet. */
const startingMs = 30_000
const quitPollMs = 300
const quitLimitMs = 3_000

/** Starts and ends CapCut. The program is not part of this application and lives on without it. */
export class CapcutApp {
  readonly #parts: CapcutAppParts
  #lastCapcutLaunchAt = Number.NEGATIVE_INFINITY

  constructor(parts: CapcutAppParts) {
    this.#parts = parts
  }

  async startCapcutApp({ checkLingering }: { readonly checkLingering: boolean }): Promise<CapcutLaunch> {
    const { id } = this.#parts.platform.system
    if (id === 'win32') return this.#launchOnWindows(checkLingering)
    return id === 'darwin' ? this.#openWith('open', ['-a', 'CapCut']) : this.#openWith('xdg-open', ['capcut'])
  }

  async #launchOnWindows(checkLingering: boolean): Promise<CapcutLaunch> {
    const { platform, programs } = this.#parts
    const exe = await findCapcutExecutable(this.#parts)
    if (exe === null) return this.#notFound()
    if (checkLingering && platform.timers.now() - this.#lastCapcutLaunchAt >= startingMs) {
      if ((await capcutWindowState(programs)) === 'lingering') {
        this.#warn('창 없이 남은 캡컷이 있어 띄우지 않음 — 화면이 강제 종료를 묻는다', { exe })
        const error = 'CapCut 창은 닫혔는데 프로그램이 아직 남아 있어서 새로 열리지 않아요.'
        return { ok: false, lingering: true, error }
      }
    }
    try {
      await programs.start(exe, [])
    } catch (error) {
      const message = messageOf(error)
      this.#warn('캡컷을 띄우지 못함', { exe, message })
      return { ok: false, error: message }
    }
    this.#lastCapcutLaunchAt = platform.timers.now()
    this.#info('캡컷 띄움', { exe })
    this.#watchCapcutWindowAfterLaunch(this.#lastCapcutLaunchAt)
    return { ok: true }
  }

  async #notFound(): Promise<CapcutLaunch> {
    const { system } = this.#parts.platform
    const userDataDir = join(localAppData(system), 'CapCut', 'User Data')
    const userDataExists = await exists(userDataDir)
    const places = '폴더·App Paths 레지스트리·시작 메뉴/바탕 화면 바로가기·제거 정보 레지스트리'
    const searched = capcutInstallFolders(system)
    const message = `실행 파일을 못 찾아 캡컷을 못 띄움 — searched ${places} 어디에도 없음`
    this.#warn(message, { searched, userDataDir, userDataExists })
    return { ok: false, error: 'CapCut 실행 파일을 찾지 못했어요. CapCut이 설치되어 있는지 확인해주세요.' }
  }

  async #openWith(cmd: string, args: readonly string[]): Promise<CapcutLaunch> {
    try {
      const { code } = await this.#parts.programs.run(cmd, args)
      if (code === 0) {
        this.#info('캡컷 띄움', { cmd, args })
        return { ok: true }
      }
      this.#warn('캡컷을 띄우지 못함', { cmd, args, code })
      return { ok: false, error: 'CapCut을 열지 못했어요. CapCut이 설치되어 있는지 확인해주세요.' }
    } catch (error) {
      const message = messageOf(error)
      this.#warn('캡컷을 띄우지 못함', { cmd, args, message })
      return { ok: false, error: message }
    }
  }

  /** Only for the log: did the started program ever show itself? */
  #watchCapcutWindowAfterLaunch(startedAt: number): void {
    const { platform, programs } = this.#parts
    const { timers } = platform
    const check = async () => {
      const state = await capcutWindowState(programs)
      const afterMs = timers.now() - startedAt
      const isDecided = state === 'windowed' || state === 'none'
      if (!isDecided && afterMs + windowCheckMs <= lastWindowCheckMs) {
        timers.after(windowCheckMs, () => void check())
        return
      }
      if (state === 'windowed') this.#info('띄운 뒤 창 확인', { afterMs, state })
      else this.#warn('띄운 뒤 창 확인', { afterMs, state })
    }
    timers.after(windowCheckMs, () => void check())
  }

  /** `from`: the screen that asks. */
  async forceQuitCapcut(from: string): Promise<CapcutQuit> {
    const { platform, programs } = this.#parts
    const { system, timers } = platform
    if (system.id !== 'win32' && system.id !== 'darwin') {
      return { ok: false, stillRunning: false, error: '이 컴퓨터에서는 캡컷을 끌 수 없어요.' }
    }
    const before = await listCapcutProcesses(system.id, programs)
    if (before.length === 0) {
      this.#info('강제 종료 — 이미 꺼져 있음', { from })
      return { ok: true, stillRunning: false }
    }
    const code = await killCapcut(system.id, programs)
    const killedAt = timers.now()
    const waitedMs = () => timers.now() - killedAt
    let after = await listCapcutProcesses(system.id, programs)
    while (after.length > 0 && waitedMs() < quitLimitMs) {
      await sleep(quitPollMs, timers)
      after = await listCapcutProcesses(system.id, programs)
    }
    const facts = { from, before, code, after, waitedMs: waitedMs() }
    if (after.length === 0) {
      this.#info('강제 종료', facts)
      return { ok: true, stillRunning: false }
    }
    this.#warn('강제 종료', facts)
    const error = '캡컷을 끄지 못했어요 — PC 를 다시 시작한 뒤 다시 눌러 주세요.'
    return { ok: false, stillRunning: true, error }
  }

  #info(message: string, data: object): void {
    this.#parts.log.info('main', `[capcut] ${message}`, data)
  }

  #warn(message: string, data: object): void {
    this.#parts.log.warn('main', `[capcut] ${message}`, data)
  }
}
