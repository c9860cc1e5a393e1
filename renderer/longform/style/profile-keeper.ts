import {
  chatPdDefaultProfile,
  defaultLongformProfile,
  type LongformProfile,
  longformProfileOf,
} from '../../../common/longform/longform-profile.ts'
import { type LongformHeroId, longformHeroIds } from '../../../common/staff/member-kinds.ts'
import { activeStaff } from '../../../common/staff/staff-roster.ts'
import { createStore } from '../../../common/store.ts'
import { registerAccountReset } from '../../kit/account-resets.ts'
import type { Desktop } from '../../kit/desktop-context.ts'
import { noteSaved, noteUnsaved } from '../../kit/unsaved-work.tsx'

export interface KeptProfile {
  /** What the screens show; the defaults as long as nothing is stored. */
  readonly profile: LongformProfile
  /** A profile of the user's own is stored. */
  readonly saved: boolean
  readonly loaded: boolean
}

type ProfileBridge = Pick<Desktop, 'getLongformProfile' | 'setLongformProfile'>

const unsavedKey = (hero: LongformHeroId) => `style of ${hero}`
const nameOf = (hero: LongformHeroId) => `${activeStaff(hero).name}의 스타일`

/** Some change of a style has not been stored yet, although it should be. */
export const isStyleUnsaved = (all: ReadonlyMap<unknown, unknown>): boolean =>
  longformHeroIds.some((hero) => all.has(unsavedKey(hero)))

/**
 * A desk's style while screens show and change it. A change shows at once and stores the whole profile; before that, the
 * stored one must really have been read, or its other fields would be written over with defaults.
 */
export class ProfileKeeper {
  readonly #hero: LongformHeroId
  readonly #defaults: LongformProfile
  readonly store
  /** Changes that are not stored yet; no reading takes them away. */
  #unsaved: Partial<LongformProfile> = {}
  #hasRead = false
  /** Counts the accounts whose style was shown here. */
  #account = 0

  constructor(hero: LongformHeroId, defaults: LongformProfile) {
    this.#hero = hero
    this.#defaults = defaults
    this.store = createStore<KeptProfile>({ profile: defaults, saved: false, loaded: false })
  }

  forget(): void {
    this.#account += 1
    this.#hasRead = false
    this.#unsaved = {}
    this.store.reset()
  }

  /** Never fails; a profile that can't be read leaves what is shown. */
  async load(bridge: ProfileBridge): Promise<void> {
    await this.#read(bridge).catch(() => {})
    this.store.update((kept) => ({ ...kept, loaded: true }))
  }

  /** Fails when it could not be stored; the screens go on showing the change, which is sent again by itself. */
  async save(bridge: ProfileBridge, patch: Partial<LongformProfile>): Promise<void> {
    this.#unsaved = { ...this.#unsaved, ...patch }
    this.store.update((kept) => ({ ...kept, profile: { ...kept.profile, ...patch } }))
    const account = this.#account
    try {
      if (!this.#hasRead) await this.#read(bridge)
      const sent = this.#unsaved
      await bridge.setLongformProfile({ ...this.store.get().profile }, this.#hero)
      if (this.#unsaved === sent) this.#unsaved = {}
    } catch (error) {
      const retry = () => void this.save(bridge, {}).catch(() => {})
      if (account === this.#account) noteUnsaved(unsavedKey(this.#hero), { what: nameOf(this.#hero), retry })
      throw error
    }
    noteSaved(unsavedKey(this.#hero))
    this.store.update((kept) => ({ ...kept, saved: true }))
  }

  async #read(bridge: ProfileBridge): Promise<void> {
    const stored = longformProfileOf(await bridge.getLongformProfile(this.#hero))
    const profile = { ...this.#defaults, ...stored, ...this.#unsaved }
    this.#hasRead = true
    this.store.set({ profile, saved: stored !== null, loaded: true })
  }
}

export const profileKeepers = {
  marlo: new ProfileKeeper('marlo', defaultLongformProfile),
  kembo: new ProfileKeeper('kembo', chatPdDefaultProfile),
} as const satisfies Record<LongformHeroId, ProfileKeeper>

registerAccountReset('longform-profiles', () => {
  for (const keeper of Object.values(profileKeepers)) keeper.forget()
})
