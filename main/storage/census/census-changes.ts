/*
 * Compares two censuses and reports what disappeared or shrank between them. diffCensus pairs the
 * roots by path, diffRoot compares the members and projects of one pair, and shrinkageOf judges a
 * project that is present in both. The functions keep no state and read no disk, so the result
 * rests on the two records alone.
 */
import { samePath } from '../../files/local-paths.ts'
import type { SystemId } from '../../platform/platform.ts'
import type { ExtensionCount, ProjectCensus, RootCensus, WorkspaceCensus } from './census-record.ts'

/** What has gone since the census before. `since`: when it was last seen, in milliseconds since the epoch. */
export interface CensusDiff {
  readonly rootsLost: readonly { readonly root: string; readonly projects: number; readonly since: number }[]
  /** Whole folders of members, with all their projects. */
  readonly membersGone: readonly (InRoot & { readonly projects: number })[]
  readonly gone: readonly (InRoot & { readonly names: readonly string[] })[]
  readonly shrunk: readonly ShrunkProject[]
  readonly added: number
}

interface InRoot {
  readonly root: string
  readonly member: string
  readonly since: number
}

export type ShrunkProject = InRoot & {
  readonly name: string
  readonly files: readonly [before: number, now: number]
  readonly lost: readonly ExtensionCount[]
  /** The application itself wrote to the project in between; null when that can't be told. */
  readonly appTouched: boolean | null
}

/**
 * Extensions with the largest falls come first, so the cut drops the smallest ones.
 */
const lostExtensionsNamed = 6

/**
 * Added projects are no loss: a diff that holds nothing else gives false here.
 */
export function hasLoss({ rootsLost, membersGone, gone, shrunk }: CensusDiff): boolean {
  return [rootsLost, membersGone, gone, shrunk].some((losses) => losses.length > 0)
}

export function diffCensus(previous: WorkspaceCensus, current: WorkspaceCensus, system: SystemId): CensusDiff {
  // The current roots lead: a root that only the previous census knows appears nowhere in the
  // diff.
  const diffs = current.roots.map((now) => {
    const before = previous.roots.find((other) => samePath(other.root, now.root, system))
    return diffRoot(before, now)
  })
  return {
    rootsLost: diffs.flatMap(({ rootsLost = [] }) => rootsLost),
    membersGone: diffs.flatMap(({ membersGone = [] }) => membersGone),
    gone: diffs.flatMap(({ gone = [] }) => gone),
    shrunk: diffs.flatMap(({ shrunk = [] }) => shrunk),
    added: diffs.reduce((sum, { added = 0 }) => sum + added, 0),
  }
}

function diffRoot(before: RootCensus | undefined, now: RootCensus): Partial<CensusDiff> {
  const { root } = now
  if (now.status !== 'ok') {
    // Only the step from ok to missing counts. The new census stores the status missing, so the
    // next comparison finds no ok before it and stays silent. An unknown root is never reported as
    // lost.
    const isLost = now.status === 'missing' && before?.status === 'ok' && before.projects.length > 0
    return isLost ? { rootsLost: [{ root, projects: before.projects.length, since: before.at }] } : {}
  }
  // With no earlier entry for this root there is nothing to lose, and its projects all count as
  // added.
  if (!before) return { added: now.projects.length }

  const since = before.at
  // Members without projects get no entry, so an empty member folder that disappears is not
  // reported.
  const projectsBefore = Map.groupBy(before.projects, ({ m }) => m)
  const isGone = (member: string) => before.members.includes(member) && !now.members.includes(member)
  // A project is known by member and name together. One that is renamed or moved to another member
  // therefore shows up as gone and as added.
  const counterpart = (project: ProjectCensus, among: RootCensus) =>
    among.projects.find(({ m, n }) => m === project.m && n === project.n)
  // Projects of a vanished member are covered by membersGone; leaving them in here would report
  // them a second time as gone.
  const remaining = [...projectsBefore].filter(([member]) => !isGone(member))

  return {
    membersGone: [...projectsBefore]
      .filter(([member]) => isGone(member))
      .map(([member, projects]) => ({ root, member, projects: projects.length, since })),
    gone: remaining.flatMap(([member, projects]) => {
      const names = projects.filter((project) => !counterpart(project, now)).map(({ n }) => n)
      return names.length > 0 ? [{ root, member, names, since }] : []
    }),
    shrunk: remaining.flatMap(([member, projects]) =>
      projects.flatMap((project) => {
        const shrinkage = shrinkageOf(project, counterpart(project, now))
        return shrinkage ? [{ root, member, name: project.n, ...shrinkage, since }] : []
      }),
    ),
    added: now.projects.filter((project) => !counterpart(project, before)).length,
  }
}

function shrinkageOf(
  before: ProjectCensus,
  now: ProjectCensus | undefined,
): Pick<ShrunkProject, 'files' | 'lost' | 'appTouched'> | null {
  // A capped count is only a lower bound and a folder with an error was not listed, so neither can
  // prove a fall. An equal or higher total also ends here, even if single extensions fell.
  if (!now || before.err || now.err || before.capped || now.capped || now.files >= before.files) return null
  const left = new Map(now.ext)
  // With srt at 2 before and 1 now, the fall is 1 and the entry is ["srt", 1]. An extension absent
  // from the new list counts as 0 now, and those that grew or stayed level are filtered out.
  const lost = before.ext
    .map(([extension, files]): ExtensionCount => [extension, files - (left.get(extension) ?? 0)])
    .filter(([, fall]) => fall > 0)
    .sort(([, fall], [, other]) => other - fall)
  // A manifest present on one side only makes appTouched true, because null differs from a time.
  // Null comes out only when neither census found one.
  return {
    files: [before.files, now.files],
    lost: lost.slice(0, lostExtensionsNamed),
    appTouched: before.manifestMs === null && now.manifestMs === null ? null : before.manifestMs !== now.manifestMs,
  }
}
