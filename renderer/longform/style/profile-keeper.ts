import { isRecord } from '../../../common/json-fields.ts'
import {
  chatPdDefaultProfile,
  defaultLongformProfile,
  type LongformProfile,
  longformProfileOf,
} from '../../../common/longform/longform-profile.ts'
import type { LongformHeroId } from '../../../common/staff/member-kinds.ts'
import { activeStaff } from '../../../common/staff/staff-roster.ts'
import { createStore, patchStore } from '../../../common/store.ts'
import { registerAccountReset } from '../../kit/account/account-resets.ts'
import { pageTimers } from '../../kit/page-timers.ts'
import { preferences } from '../../kit/saving/preferences.ts'
import { type SaveOutcome, Saver } from '../../kit/saving/saver.ts'
import type { Desktop } from '../../kit/service/desktop-context.ts'

export interface KeptProfile {
  /** What the screens show; the defaults as long as nothing is stored. */
  readonly profile: LongformProfile
  /** A profile of the user's own is stored. */
  readonly saved: boolean
  /** The last change could not be stored yet. */
  readonly isRefused: boolean
  readonly loaded: boolean
}

type ProfileBridge = Pick<Desktop, 'getLongformProfile' | 'setLongformProfile'>

interface Unsaved {
  readonly changes: Partial<LongformProfile>
  /** The same change may have to be stored once more. */
  readonly number: number
}

/**
 * A desk's style while screens show and change it. A change shows at once and stores the whole profile; before that, the
 * stored one must really have been read, or its other fields would be written over with defaults.
 */
export class ProfileKeeper {
  readonly #hero: LongformHeroId
  readonly #defaults: LongformProfile
  readonly store
  /** Where the next page finds changes that are not stored yet. */
  readonly #place: string
  /** No reading takes them away. */
  #unsaved: Unsaved | null = null
  #changes = 0
  #hasRead = false
  /** Counts the accounts for which the style was read. It is the computer's, and each reads it anew. */
  #account = 0
  #saver: Saver<Unsaved> | null = null
  #failure: unknown = null

  constructor(hero: LongformHeroId, defaults: LongformProfile) {
    this.#hero = hero
    this.#defaults = defaults
    this.#place = `kestrelby:unsaved-style:${hero}`
    this.store = createStore<KeptProfile>({ profile: defaults, saved: false, isRefused: false, loaded: false })
  }

  forget(): void {
    this.#account += 1
    this.#hasRead = false
    this.#unsaved = null
    this.#saver = null
    this.store.reset()
  }

  /** Never fails; a profile that can't be read leaves what is shown. */
  async load(bridge: ProfileBridge): Promise<void> {
    const account = this.#account
    const left = this.#unsaved ? null : preferences.readJson(this.#place)
    if (isRecord(left)) this.save(bridge, left).catch(() => {})
    await this.#read(bridge).catch(() => {})
    if (account === this.#account) this.store.update((kept) => ({ ...kept, loaded: true }))
  }

  /** Fails when it could not be stored; the screens go on showing the change, which is sent again by itself. */
  async save(bridge: ProfileBridge, patch: Partial<LongformProfile>): Promise<void> {
    this.#changes += 1
    this.#unsaved = { changes: { ...this.#unsaved?.changes, ...patch }, number: this.#changes }
    preferences.writeJson(this.#place, this.#unsaved.changes)
    this.store.update((kept) => ({ ...kept, profile: { ...kept.profile, ...patch } }))
    this.#saver ??= this.#openSaver(bridge)
    if (!(await this.#saver.save())) throw this.#failure
  }

  #openSaver(bridge: ProfileBridge): Saver<Unsaved> {
    const saver = new Saver<Unsaved>({
      timers: pageTimers,
      what: `${activeStaff(this.#hero).name}의 스타일`,
      work: () => this.#unsaved,
      send: async (unsaved) => {
        try {
          return await this.#send(bridge, unsaved)
        } catch (error) {
          this.#failure = error
          return 'later'
        }
      },
    })
    saver.state.subscribe(() => {
      if (this.#saver === saver) patchStore(this.store, { isRefused: saver.state.get() === 'refused' })
    })
    return saver
  }

  async #send(bridge: ProfileBridge, unsaved: Unsaved): Promise<SaveOutcome> {
    const account = this.#account
    if (!this.#hasRead) await this.#read(bridge)
    // Another account's screens have begun anew by now, and take the change over from its place.
    if (account !== this.#account) return 'never'
    await bridge.setLongformProfile({ ...this.store.get().profile }, this.#hero)
    if (preferences.read(this.#place) === JSON.stringify(unsaved.changes)) preferences.remove(this.#place)
    if (account !== this.#account) return 'stored'
    if (this.#unsaved === unsaved) this.#unsaved = null
    patchStore(this.store, { saved: true })
    return 'stored'
  }

  async #read(bridge: ProfileBridge): Promise<void> {
    const account = this.#account
    const stored = longformProfileOf(await bridge.getLongformProfile(this.#hero))
    if (account !== this.#account) return
    const profile = { ...this.#defaults, ...stored, ...this.#unsaved?.changes }
    this.#hasRead = true
    patchStore(this.store, { profile, saved: stored !== null, loaded: true })
  }
}

export const profileKeepers = {
  marlo: new ProfileKeeper('marlo', defaultLongformProfile),
  kembo: new ProfileKeeper('kembo', chatPdDefaultProfile),
} as const satisfies Record<LongformHeroId, ProfileKeeper>

registerAccountReset('longform-profiles', () => {
  for (const keeper of Object.values(profileKeepers)) keeper.forget()
})
