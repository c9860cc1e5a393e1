import { type JsonRecord, recordOf, textOrNull } from '../../common/json-fields.ts'
import type { DeskMemberId } from '../../common/staff/member-kinds.ts'
import { recentEntryFromManifest } from '../projects/recent/recent-entry.ts'
import type { BundleParts } from './bundle-parts.ts'

/**
 * Puts an imported project onto its account's list. One that could not be listed is whole all the same: its folder can be
 * opened by hand.
 */
export async function listImportedProject(
  { projects, log }: Pick<BundleParts, 'projects' | 'log'>,
  dir: string,
  { owner, member, manifest }: { readonly owner: string; readonly member: DeskMemberId; readonly manifest: JsonRecord },
  isoNow: string,
): Promise<void> {
  const loc = projects.places.locateProjectFolder(dir)
  if (loc === null) return
  const listed = await projects.recent.upsertRecentEntry(
    owner,
    recentEntryFromManifest(manifest, member, { loc, folder: dir }, isoNow, {
      lastOpenedAt: isoNow,
      videoId: textOrNull(recordOf(recordOf(manifest.state).source).videoId),
    }),
  )
  if (!listed.ok) log.info('main', '[projects] 가져온 프로젝트 색인 실패', { code: listed.code })
}
