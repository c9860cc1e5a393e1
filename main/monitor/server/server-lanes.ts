import { messageOf } from '../../../common/error-message.ts'
import { Generation, SerialQueue } from '../../../common/races.ts'
import type { Logger } from '../../app-core/core.ts'
import { trimmedOwner } from '../state/monitor-state.ts'

export const notConnected = '채널 모니터 서버에 연결되어 있지 않습니다. 인터넷 연결 후 다시 시도해 주세요.'
export const accountChanged = '계정이 바뀌어 모니터 작업을 취소했습니다.'

/** Fails when the session or the account is another one than when the task was queued. */
export type Guard = () => void

/** Changes and the regular refresh go one after the other; figures have a lane of their own and never wait for them. */
export type LaneName = 'core' | 'snapshot'

export interface LaneTask<T> {
  readonly lane: LaneName
  /** Names the task in the log. */
  readonly label: string
  /** For tasks that a screen asked for: whose screen it was. */
  readonly owner?: string
  readonly run: (guard: Guard) => Promise<T>
}

/** The ways to the account service, open while there is a session. */
export class ServerLanes {
  readonly #owner: () => string | null
  readonly #log: Pick<Logger, 'warn'>
  readonly #epochs = new Generation()
  #lanes = { core: new SerialQueue(), snapshot: new SerialQueue() }
  #connected = false

  constructor(owner: () => string | null, log: Pick<Logger, 'warn'>) {
    this.#owner = owner
    this.#log = log
  }

  get connected(): boolean {
    return this.#connected
  }

  get epoch(): number {
    return this.#epochs.current
  }

  open(): void {
    this.#connected = true
  }

  /** Tasks that run or wait fail at their next guard. */
  close(): number {
    this.#connected = false
    return this.#epochs.begin()
  }

  /** Closed for now; tasks of the same session may go on later. */
  hold(): void {
    this.#connected = false
  }

  /** Settles once every task has ended; new ones begin with empty lanes. */
  async settled(): Promise<void> {
    const { core, snapshot } = this.#lanes
    this.#lanes = { core: new SerialQueue(), snapshot: new SerialQueue() }
    await Promise.all([core.settled(), snapshot.settled()])
  }

  async run<T>({ lane, label, owner, run }: LaneTask<T>): Promise<T> {
    if (!this.#connected) throw new Error(notConnected)
    const epoch = this.epoch
    const current = this.#owner()
    if (!current || (owner !== undefined && trimmedOwner(owner) !== current)) throw new Error(accountChanged)
    const guard = () => {
      if (this.#connected && epoch === this.epoch && this.#owner() === current) return
      throw new Error('채널 모니터 계정 연결이 변경되었습니다. 다시 시도해 주세요.')
    }
    return this.#lanes[lane].run(async () => {
      try {
        guard()
        const result = await run(guard)
        guard()
        return result
      } catch (error) {
        this.#log.warn('monitor-sync', `${label} failed`, { message: messageOf(error) })
        throw error
      }
    })
  }
}
