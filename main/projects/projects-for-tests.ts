import { mkdirSync, mkdtempSync, realpathSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { AccountSession } from '../../common/account/account-session.ts'
import type { Core } from '../app-core/core.ts'
import { silentLog } from '../app-core/core-for-tests.ts'
import { createJsonStore } from '../files/json-store.ts'
import type { Call } from '../operations.ts'
import { createRecordedPlatform, type RecordedPlatform } from '../platform/recorded-platform.ts'
import { RecordedWindow } from '../platform/recorded-window.ts'
import { RunTokens } from '../runner/run-tokens.ts'
import { createProjects, type Projects } from './projects.ts'

/** The projects area over real files in a folder of its own, with a desktop, an account and a runner that tests play. */
export interface ProjectsDesk {
  readonly home: string
  readonly platform: RecordedPlatform
  readonly projects: Projects
  readonly operations: Projects['operations']
  readonly call: Call
  /** News for the page, in order. */
  readonly events: { readonly name: string; readonly payload: unknown }[]
  readonly runnerCalls: { readonly method: string; readonly params: unknown }[]
  readonly runs: RunTokens
  /** The address that is signed in; null for nobody. */
  email: string | null
  /** The account service demands a newer application. */
  demandUpdate(): void
  /** Quits and starts the application again over the same files. */
  restart(): ProjectsDesk
  remove(): void
}

/**
 * Without a home the desk gets a new folder; restart hands over the old one so that the stored
 * projects are found again.
 */
export function openProjectsDesk(home = newHome()): ProjectsDesk {
  const platform = createRecordedPlatform({ folder: home, system: { packaged: true } })
  mkdirSync(platform.system.folders.documents, { recursive: true })
  const events: ProjectsDesk['events'] = []
  const runnerCalls: ProjectsDesk['runnerCalls'] = []
  const runs = new RunTokens(platform.timers.now)
  const window = new RecordedWindow(1, { kind: 'application' }, { width: 1, height: 1, background: '#fff' }, null)
  let updateDemanded = false
  const accountListeners = new Set<(session: AccountSession) => void>()
  // Reads desk, which is declared further down, so it must not be called before createProjects has
  // returned. A demanded update outranks being signed out.
  const session = (): AccountSession => ({
    status: updateDemanded ? 'update_required' : desk.email === null ? 'none' : 'valid',
    email: desk.email ?? '',
    profile: { nickname: null, company_name: null, company_slogan: null, avatar_url: null, logo_url: null },
    role: null,
    badges: [],
    permissions: [],
    device_id: 'linux-x64-12345678',
    update_feed_url: null,
  })
  const core: Pick<Core, 'platform' | 'log' | 'page'> = {
    platform,
    log: silentLog,
    page: { send: (name, payload) => void events.push({ name, payload }) },
  }
  const projects = createProjects(
    {
      ...core,
      account: {
        session,
        onChange: (listener) => {
          accountListeners.add(listener)
          return () => accountListeners.delete(listener)
        },
      },
      runner: {
        // Nothing is run: the call is noted and resolves with undefined.
        call: async (method, params) => {
          runnerCalls.push({ method, params })
        },
      },
    },
    {
      json: createJsonStore(),
      runs,
      hasHeavyJobs: () => false,
      abortScriptWrite: () => true,
      libraryFolders: () => [],
    },
  )
  const desk: ProjectsDesk = {
    home,
    platform,
    projects,
    events,
    runnerCalls,
    runs,
    operations: projects.operations,
    call: { window },
    email: 'kim@example.com',
    // The flag is set before the listeners are told, so the session they receive already says
    // update_required.
    demandUpdate: () => {
      updateDemanded = true
      for (const listener of accountListeners) listener(session())
    },
    restart: () => openProjectsDesk(home),
    // Desks that came from a restart share one home, so removing the last of them clears up after
    // all. The retries help on Windows, where a file may still be held for a moment.
    remove: () => rmSync(home, { recursive: true, force: true, maxRetries: 5 }),
  }
  return desk
}

function newHome(): string {
  // The system's temporary folder can itself lie behind a link, as on macOS. Resolving it first
  // lets tests compare paths as plain text.
  return realpathSync(mkdtempSync(join(tmpdir(), 'projects-')))
}
