import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { isNotFound } from '../files/file-presence.ts'
import { patientlySync } from '../files/patience.ts'
import type { SystemFacts } from '../platform/platform.ts'
import { createFeedClient } from './feed-client.ts'
import { Updater, type UpdaterParts, updaterOperations } from './updater.ts'
import { startWindowsInstaller } from './windows-installer.ts'

/** The updater as the application uses it. `updater.initUpdater()` starts it, once the main window stands. */
export function createUpdaterArea(parts: Omit<UpdaterParts, 'client'>) {
  const { system, timers } = parts.platform
  const client = createFeedClient({
    appVersion: system.version,
    folder: join(system.folders.userData, 'updates'),
    timers,
    log: parts.log,
    publisherKey: () => publisherKey(system),
    startInstaller: startWindowsInstaller,
  })
  const updater = new Updater({ ...parts, client })
  return { updater, operations: updaterOperations(updater, system) }
}

/**
 * Lies among the packaged resources of builds whose publisher signs updates. Fails when it is there and can't be read:
 * only a build without one takes unsigned updates.
 */
function publisherKey({ resourcesRoot }: SystemFacts): string | null {
  if (!resourcesRoot) return null
  try {
    const file = join(resourcesRoot, 'update-publisher.pem')
    return patientlySync(() => readFileSync(file, 'utf8'))
  } catch (error) {
    if (isNotFound(error)) return null
    throw error
  }
}
