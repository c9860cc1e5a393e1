import { randomBytes } from 'node:crypto'
import { readFileSync, renameSync, writeFileSync } from 'node:fs'
import type { AccountProfile, AccountRole, ServerLlmFlags, UpdateHint } from '../../common/account/account-session.ts'
import { isRecord, type JsonRecord, parseJson } from '../../common/json-fields.ts'
import { Refusal } from './exchange.ts'
import { type HotclipPool, newHotclipPool } from './hotclips.ts'
import { type Monitor, newMonitor } from './monitor.ts'
import type { StandInInquiry } from './support-site.ts'
import { type Team, wholeTeam } from './team.ts'

/** What the service knows of one account. Everything here is plain data, so that it can be kept between two runs. */
export interface StandInAccount {
  readonly email: string
  profile: AccountProfile
  role: string | null
  roles: readonly AccountRole[]
  permissions: readonly string[]
  update_available?: UpdateHint
  server_llm?: ServerLlmFlags
  update_feed_url?: string
  /** Published lessons, guide by guide. */
  lessons?: readonly unknown[]
  team: Team
  /** Uploaded pictures by the last part of their address. */
  pictures: Record<string, { readonly mime: string; readonly data: string }>
  monitor: Monitor
  hotclips: HotclipPool
  /** What the account asked the makers. */
  inquiries: StandInInquiry[]
  /** Documents that the application keeps with the account, by the name of their functions' area. */
  documents: Record<string, JsonRecord & { readonly updated_at: string }>
}

interface SavedAccounts {
  readonly version: number
  /** Which account each credential belongs to. */
  readonly credentials: Record<string, string>
  readonly accounts: Record<string, StandInAccount>
}

const version = 1

export class Accounts {
  readonly #file: string | null
  readonly #saved: SavedAccounts

  /** Without a file everything is forgotten with the process. */
  constructor(file: string | null) {
    this.#file = file
    this.#saved = (file && readSaved(file)) || { version, credentials: {}, accounts: firstAccounts() }
  }

  get all(): readonly StandInAccount[] {
    return Object.values(this.#saved.accounts)
  }

  find(email: unknown): StandInAccount | undefined {
    return this.all.find((account) => account.email === email)
  }

  signIn(email: string): string {
    const credential = randomBytes(24).toString('base64url')
    this.#saved.credentials[credential] = email
    return credential
  }

  signOut(credential: unknown): void {
    if (typeof credential === 'string') delete this.#saved.credentials[credential]
  }

  /** The account that a request speaks for. */
  require(credential: unknown): StandInAccount {
    const email = typeof credential === 'string' ? this.#saved.credentials[credential] : undefined
    const account = this.find(email)
    if (!account) throw new Refusal(401, 'session_invalid', '로그인이 끝났어요. 다시 로그인해 주세요.')
    return account
  }

  save(): void {
    if (!this.#file) return
    writeFileSync(`${this.#file}.tmp`, JSON.stringify(this.#saved))
    renameSync(`${this.#file}.tmp`, this.#file)
  }
}

function readSaved(file: string): SavedAccounts | null {
  try {
    const saved = parseJson(readFileSync(file, 'utf8'))
    if (!isSaved(saved)) return null
    // What this program has learned since the file was written starts empty.
    const accounts = Object.entries(saved.accounts).map(([email, account]) => [
      email,
      { ...emptyAccount(), ...account },
    ])
    return { ...saved, accounts: Object.fromEntries(accounts) }
  } catch {
    // The first run.
    return null
  }
}

/** Only this program writes the file; what an older version of it wrote is dropped. */
function isSaved(value: unknown): value is SavedAccounts {
  return isRecord(value) && value.version === version
}

const emptyAccount = () => ({
  team: wholeTeam(),
  pictures: {},
  monitor: newMonitor(),
  hotclips: newHotclipPool(),
  inquiries: [],
  documents: {},
})

function firstAccounts(): Record<string, StandInAccount> {
  const person = (email: string, nickname: string, company: string, role: AccountRole | null): StandInAccount => ({
    email,
    profile: { nickname, company_name: company, company_slogan: null, avatar_url: null, logo_url: null },
    role: role?.key ?? null,
    roles: role ? [role] : [],
    permissions: role?.key === 'admin' ? ['*'] : role ? ['instructor.console', 'app.hotclip'] : [],
    ...emptyAccount(),
  })
  const accounts = [
    person('haneul@tallowin.example', '하늘', '하늘 스튜디오', { key: 'admin', name: '관리자', color: '#C6F82A' }),
    person('bada@tallowin.example', '바다', '바다 필름', null),
    person('sol@tallowin.example', '솔', '솔 아카데미', { key: 'instructor', name: '강사', color: '#5AC8FA' }),
  ]
  return Object.fromEntries(accounts.map((account) => [account.email, account]))
}
