import { stampedName } from '../../../../common/local-time-stamps.ts'
import type { ProjectOpening } from '../../../office/projects/project-opening.ts'
import { typedTaken } from '../../../office/state/typed-link.ts'
import { landScriptProject } from '../../../production/reopening/land-script-project.ts'
import { originalTaken } from '../run/choose-original.ts'
import { beginProduction } from '../run/production.ts'
import { restoreRemakeProject } from './remake-reopening.ts'
import { readStoredRemake } from './stored-remake.ts'

/** Puts a stored remake on its member's desk. Tells whether it lies there now. */
export function landRemake(opening: ProjectOpening): Promise<boolean> {
  const { context, opened } = opening
  const { member, manifest } = opened
  return landScriptProject(opening, readStoredRemake(manifest.state), (stored) => {
    // The page that made it may have gone before it heard that the project has them.
    typedTaken(member, stored.srcUrl)
    originalTaken(member, { work: stored.remakeWork, srtPath: stored.remakeSrt })
    restoreRemakeProject(context, opened, stored, stampedName(member, new Date(context.now())))
    beginProduction(context, member)
  })
}
