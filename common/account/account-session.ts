/** The signed-in account as the account service last described it. The service process owns it; screens only read. */
export interface AccountSession {
  readonly status: AccountStatus
  /** Trimmed and in lower case; empty when nobody is signed in. */
  readonly email: string
  readonly profile: AccountProfile
  readonly role: string | null
  /** The roles the company gave the account. Absent when the service names none; `badges` then speaks for them. */
  readonly roles?: readonly AccountRole[]
  /** Role words such as "admin" and "instructor". */
  readonly badges: readonly string[]
  readonly permissions: readonly string[]
  readonly device_id: string
  /** Where the new version is offered; only with the status update_required. */
  readonly download_url?: string
  /** A newer version that is offered but not demanded. */
  readonly update_available?: UpdateHint
  /** An update feed that the account service names, for the updater to judge. */
  readonly update_feed_url: string | null
  readonly server_llm?: ServerLlmFlags
}

/**
 * none: nobody is signed in. valid: confirmed at the last check. unvalidated: signed in, but the service could not be
 * reached. invalid: the service refused the session. update_required: the service demands a newer application.
 */
export type AccountStatus = 'none' | 'valid' | 'unvalidated' | 'invalid' | 'update_required'

export interface AccountProfile {
  readonly nickname: string | null
  readonly company_name: string | null
  readonly company_slogan: string | null
  readonly avatar_url: string | null
  readonly logo_url: string | null
}

export interface AccountRole {
  readonly key: string
  readonly name: string
  readonly color: string
}

export interface UpdateHint {
  readonly version: string
  readonly download_url: string
}

/** Which AI tasks the account service carries out itself. */
export interface ServerLlmFlags {
  readonly enabled: boolean
  readonly disabled_tasks: readonly string[]
}

/** A change of the company profile. Absent fields stay as they are; a picture given as null is taken away. */
export interface ProfileUpdate {
  readonly nickname?: string
  readonly companyName?: string
  readonly companySlogan?: string
  readonly avatarPath?: string | null
  readonly logoPath?: string | null
}
