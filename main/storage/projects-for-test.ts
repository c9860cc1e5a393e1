/*
 * Builds a projects area for tests on a recorded platform, with logging and page messages
 * collected in arrays. The returned object and the callbacks given to createProjects share those
 * arrays and the heavyJobs number, so a test reads what happened and changes the load through the
 * same object.
 */
import { signedOutSession } from '../account/session-record.ts'
import type { Runner } from '../app-core/core.ts'
import { createJsonStore, type JsonStore } from '../app-core/json-store.ts'
import { createRecordedPlatform, type RecordedPlatform } from '../platform/recorded-platform.ts'
import { createProjects, type Projects } from '../projects/projects.ts'

export interface TestProjects {
  readonly platform: RecordedPlatform
  readonly json: JsonStore
  readonly projects: Projects
  /** What was logged, without its data. */
  readonly logged: string[]
  readonly log: Record<'debug' | 'info' | 'warn' | 'error', (source: string, message: string) => void>
  /** What the page was told. */
  readonly news: (readonly [event: string, payload: unknown])[]
  /** Heavy runner jobs in flight, as the test says. */
  heavyJobs: number
}

/** The real projects area of a signed-in user, over files below the folder. */
export function createTestProjects(home: string, call: Runner['call'] = async () => ({})): TestProjects {
  const platform = createRecordedPlatform({ folder: home })
  const json = createJsonStore()
  const logged: string[] = []
  // The void drops the new length that push returns.
  const note = (_source: string, message: string) => void logged.push(message)
  const log = { debug: note, info: note, warn: note, error: note }
  const news: (readonly [string, unknown])[] = []
  // Starts from the signed-out record and overrides only the status and the email.
  const session = { ...signedOutSession('device'), status: 'valid', email: 'kim@example.com' } as const
  // The area constant is set only after createProjects returns, so hasHeavyJobs must not be called
  // while the projects are being built. It reads heavyJobs anew on each call, so a test can change
  // the number midway.
  const projects = createProjects(
    {
      platform,
      log,
      page: { send: (event, payload) => void news.push([event, payload]) },
      runner: { call },
      account: { session: () => session },
    },
    { json, hasHeavyJobs: () => area.heavyJobs > 0, abortScriptWrite: () => false, libraryFolders: () => [] },
  )
  const area: TestProjects = { platform, json, projects, logged, log, news, heavyJobs: 0 }
  return area
}
