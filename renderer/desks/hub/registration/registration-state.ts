import { createStore, patchStore, type Store } from '../../../../common/store.ts'
import { keepText, textTaken, unfinishedText } from '../../../kit/saving/unfinished-texts.ts'
import { useStore } from '../../../kit/use-store.ts'
import { type Hub, useHub } from '../state/hub.ts'

/** What the row in which channels are registered shows. It stays while the user looks at something else. */
export interface RegistrationState {
  readonly link: string
  readonly isBusy: boolean
  /** Why the last registration or removal didn't go as asked. */
  readonly problem: string | null
  /** Why a channel's tags, memo or language couldn't be stored. */
  readonly settingsProblem: string | null
}

const linkPlace = { desk: 'kivra', field: 'channel-link' }

export function typeLink(hub: Hub, link: string): void {
  keepText(linkPlace, link)
  patchStore(hub.registration, { link })
}

/** Another link that was typed meanwhile stays. */
export function linkTaken(hub: Hub, sent: string): void {
  textTaken(linkPlace, sent)
  if (hub.registration.get().link === sent) patchStore(hub.registration, { link: '' })
}

export const newRegistration = (): Store<RegistrationState> =>
  createStore<RegistrationState>({
    link: unfinishedText(linkPlace),
    isBusy: false,
    problem: null,
    settingsProblem: null,
  })

/** What the user has read, and may have mended elsewhere since. What goes wrong while they are away waits for them. */
export const forgetProblems = (hub: Hub): void => patchStore(hub.registration, { problem: null, settingsProblem: null })

export const useRegistration = (): RegistrationState => useStore(useHub().registration)
