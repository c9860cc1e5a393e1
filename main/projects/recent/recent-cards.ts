/*
 * Turns the signed-in account's recent index into the cards of one tab. Entries are filtered,
 * sorted and cut first, so only the folders of those left are checked, side by side. Each result
 * then updates the log and the entry's missing-since mark before its card is built. The last
 * results are kept on the shared indexes object and so outlast a single call.
 */
import type { RecentCard, RecentCheck } from '../../../common/projects/recent-card.ts'
import { hasRecentProjects, memberGenres } from '../../../common/staff/member-kinds.ts'
import type { Logger } from '../../app-core/core.ts'
import type { RecentFolderCheck } from './folder-check.ts'
import { newestFirst, type RecentEntry } from './recent-entry.ts'
import { placeForLog, type RecentIndex, type RecentIndexes } from './recent-index.ts'

export interface RecentCardParts {
  readonly indexes: RecentIndexes
  readonly check: Pick<RecentFolderCheck, 'checkRecentFolderRaced'>
  readonly owner: () => string | null
  readonly log: Pick<Logger, 'info'>
  readonly now: () => number
}

const cardsPerTab = 2

/**
 * The newest projects of a home tab, with what became of their folders. A list that is there and can't be read fails: it
 * would be taken for an empty one.
 */
export async function listRecentCards(tab: string, parts: RecentCardParts): Promise<readonly RecentCard[]> {
  const owner = parts.owner()
  if (owner === null) return []
  const index = await parts.indexes.readRecentIndex(owner)
  if (index === null) throw new Error('최근 프로젝트 목록을 지금 읽지 못했어요.')
  if (index.lock === 'newer') throw new Error('새 버전에서 만든 목록이에요 — 앱을 업데이트하면 보여요.')
  const ofTab = index.entries.filter((entry) => memberGenres[entry.member] === tab && hasRecentProjects(entry.kind))
  return Promise.all(
    newestFirst(ofTab)
      .slice(0, cardsPerTab)
      .map(async (entry) => cardOf(entry, index, await parts.check.checkRecentFolderRaced(entry), parts)),
  )
}

function cardOf(entry: RecentEntry, index: RecentIndex, check: RecentCheck, parts: RecentCardParts): RecentCard {
  const { projectId, kind, member, title, stage, status, updatedAt, origin } = entry
  noteCheck(entry, check, parts)
  let { missingSince } = entry
  // The first time stays: missing at 10:00 and again at 10:05 keeps 10:00. A slow "checking"
  // leaves the mark as it was, while any other result, even "root_missing", clears it.
  if (check === 'missing') missingSince ??= new Date(parts.now()).toISOString()
  else if (check !== 'checking') missingSince = null
  if (missingSince !== entry.missingSince) parts.indexes.updateInMemory(index, projectId, { missingSince })
  return { projectId, kind, member, title, stage, status, updatedAt, origin, check, missingSince }
}

function noteCheck({ projectId, member, stage, loc }: RecentEntry, check: RecentCheck, parts: RecentCardParts): void {
  const { lastChecks } = parts.indexes
  const prev = lastChecks.get(projectId) ?? null
  // "checking" is never stored, so ok, checking, ok counts as no change and logs nothing.
  if (check === 'checking' || check === prev) return
  lastChecks.set(projectId, check)
  // Stored above though not logged, so a later "missing" is logged with "ok" as its prev.
  if (prev === null && check === 'ok') return
  parts.log.info('main', '[recent] 카드 상태', { projectId, member, stage, where: placeForLog(loc), check, prev })
}
