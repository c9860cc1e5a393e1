import { createStore, patchStore, type Store } from '../../../common/store.ts'
import { registerAccountReset } from '../../kit/account-resets.ts'
import { useStore } from '../../kit/use-store.ts'

/** What an issue or shopping desk is doing, for those who look on from outside its screen. */
export interface LiveState {
  readonly phase: 'idle' | 'preparing' | 'collecting' | 'clips' | 'photos' | 'scenes' | 'exporting'
  readonly error: boolean
  /** When the last piece was finished, in milliseconds since the epoch. */
  readonly lastDoneAt: number | null
}

const idle: LiveState = { phase: 'idle', error: false, lastDoneAt: null }

export const shoppingMembers = ['shoppd', 'shoppd2'] as const
export type ShoppingMember = (typeof shoppingMembers)[number]

const issueLive = createStore(idle)
const shoppingLive: Readonly<Record<ShoppingMember, Store<LiveState>>> = {
  shoppd: createStore(idle),
  shoppd2: createStore(idle),
}

registerAccountReset('issue-live', issueLive.reset)
registerAccountReset('shopping-live', () => {
  for (const live of Object.values(shoppingLive)) live.reset()
})

/** The recording studio is making sound. */
export const studioRendering = createStore(false)

export const getIssueLive = (): LiveState => issueLive.get()
export const updateIssueLive = (patch: Partial<LiveState>): void => patchStore(issueLive, patch)
export const useIssueLive = (): LiveState => useStore(issueLive)

export const getShoppingLive = (member: ShoppingMember): LiveState => shoppingLive[member].get()
export const updateShoppingLive = (member: ShoppingMember, patch: Partial<LiveState>): void =>
  patchStore(shoppingLive[member], patch)
export const useShoppingLive = (member: ShoppingMember): LiveState => useStore(shoppingLive[member])
