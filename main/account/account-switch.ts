import { messageOf } from '../../common/error-message.ts'
import { SerialQueue } from '../../common/races.ts'
import type { Logger } from '../app-core/core.ts'

/**
 * The monitor belongs to one account at a time. These are the steps by which it lets go of one account and takes up the
 * next; whether it is connected is the monitor's own to know.
 */
export interface MonitorConnection {
  /** Forgets the hot clips, the surge and scout feeds and the takedown feed. */
  dropFeedCaches(): void
  stopCollector(): void
  /** Settles once the changes that are on their way have arrived. */
  drainMutations(): Promise<void>
  disconnect(): Promise<void>
  /** Connects for the account that is signed in now. False while there is no connection to be had. */
  connect(): Promise<boolean>
  startCollector(): void
}

/** Work that a change of account would tear apart. */
export interface RunningProductions {
  /** A script is being written and has not been stopped, or the assistant's agent is at work. */
  readonly writing: boolean
  /** Canonical keys of the folders in which a video is being assembled. */
  readonly assemblingDirs: readonly string[]
}

export interface AccountSwitchBusy {
  readonly ok: false
  readonly reason: 'account_switch_busy'
  readonly message: string
  readonly busy: { readonly writing: boolean; readonly assembling_dirs: readonly string[] }
}

/**
 * Every sign-in and sign-out passes here, so that no account-scoped work outlives its account. Areas that are made later
 * than the account client hand in their part; until then there is nothing to stop.
 */
export interface AccountSwitch {
  /** One connection step of the monitor at a time; the connect at start-up runs here too. */
  readonly monitorConnectionQueue: SerialQueue
  serveMonitor(monitor: MonitorConnection): void
  /** Each area that makes something adds its own. */
  serveProductions(running: () => RunningProductions): void
  accountSwitchBusy(signedIn: boolean): AccountSwitchBusy | null
  switchAccount<Result>(change: () => Promise<Result>): Promise<Result>
}

const noMonitor: MonitorConnection = {
  dropFeedCaches: () => {},
  stopCollector: () => {},
  drainMutations: async () => {},
  disconnect: async () => {},
  connect: async () => false,
  startCollector: () => {},
}

export function createAccountSwitch(log: Pick<Logger, 'warn'>): AccountSwitch {
  const monitorConnectionQueue = new SerialQueue()
  let monitor = noMonitor
  const productions: (() => RunningProductions)[] = []

  /** The monitor must never keep the user from signing in or out. */
  const step = async (name: string, run: () => unknown) => {
    try {
      await run()
    } catch (error) {
      log.warn('monitor', `account change: ${name} failed`, { message: messageOf(error) })
    }
  }

  return {
    monitorConnectionQueue,
    serveMonitor: (connection) => {
      monitor = connection
    },
    serveProductions: (running) => {
      productions.push(running)
    },
    accountSwitchBusy: (signedIn) => {
      const running = productions.map((read) => read())
      const writing = running.some((production) => production.writing)
      const assemblingDirs = running.flatMap((production) => production.assemblingDirs)
      if (!signedIn || (!writing && assemblingDirs.length === 0)) return null
      return {
        ok: false,
        reason: 'account_switch_busy',
        message: '제작 중인 작업이 있어요 — 대본 쓰기·조립이 끝나거나 멈춘 뒤에 계정을 바꿀 수 있어요.',
        busy: { writing, assembling_dirs: assemblingDirs },
      }
    },
    switchAccount: (change) =>
      monitorConnectionQueue.run(async () => {
        await step('drop caches', () => monitor.dropFeedCaches())
        await step('stop collector', () => monitor.stopCollector())
        await step('drain', () => monitor.drainMutations())
        await step('disconnect', () => monitor.disconnect())
        try {
          return await change()
        } finally {
          await step('drop caches', () => monitor.dropFeedCaches())
          await step('connect', async () => {
            if (await monitor.connect()) monitor.startCollector()
          })
        }
      }),
  }
}
