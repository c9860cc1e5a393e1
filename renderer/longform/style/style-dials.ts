import type { LongformProfile } from '../../../common/longform/longform-profile.ts'

export type SaveProfile = (patch: Partial<LongformProfile>) => Promise<void>

/** What the layers of the style dialog work with. */
export interface StyleDials {
  readonly profile: LongformProfile
  /** Stores a change, then says so if there is something to say. */
  readonly save: (patch: Partial<LongformProfile>, note?: string) => void
  readonly say: (note: string) => void
}
