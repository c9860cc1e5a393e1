import type { MonitorSession } from './server/monitor-session.ts'
import { accountChanged } from './server/server-lanes.ts'
import { trimmedOwner } from './state/monitor-state.ts'
import type { MonitorStore } from './state/monitor-store.ts'

const notLoaded =
  '채널 모니터 서버에서 계정 정보를 아직 못 받았어요 — 인터넷 연결을 확인하고 잠시 뒤 다시 시도해 주세요.'

/** Runs what a screen asks for, as long as the monitor is still that of the screen's account. */
export type ForAccount = <T>(owner: unknown, work: (owner: string) => T | Promise<T>) => Promise<T>

/** Nothing of one account reaches the screen of another, however long the work takes. */
export function accountGuard(store: MonitorStore, session: Pick<MonitorSession, 'waitForConnect'>): ForAccount {
  return async (given, work) => {
    await session.waitForConnect()
    const owner = trimmedOwner(given)
    const { generation } = store
    const check = () => {
      if (!store.available) throw new Error(notLoaded)
      if (!owner || owner !== store.owner || generation !== store.generation) throw new Error(accountChanged)
    }
    check()
    const result = await work(owner)
    check()
    return result
  }
}
