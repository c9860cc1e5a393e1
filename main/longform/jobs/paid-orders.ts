import { join } from 'node:path'
import { isRunToken, type UnderRunToken } from '../../../common/app/run-token.ts'
import { recordOf, textOrNull } from '../../../common/json-fields.ts'
import { numberOrNull } from '../../../common/json-shape.ts'
import type {
  LongformExecuteRequest,
  LongformWriteArgs,
  TeodinProduceRequest,
  WriterResult,
} from '../../../common/longform/job-records.ts'
import type { LongformResult } from '../../../common/longform/longform-result.ts'
import type {
  AssemblyUnderWay,
  LeftOrders,
  ReviewUnderWay,
  ScriptUnderWay,
} from '../../../common/longform/work-under-way.ts'
import { reviewPd } from '../../../common/staff/desk-roles.ts'
import { longformHeroId } from '../../../common/staff/member-kinds.ts'
import { canonicalPathKey } from '../../files/local-paths.ts'
import type { Call } from '../../operations.ts'
import type { Assemblies } from './assembly-job.ts'
import type { LongformJobs } from './job-parts.ts'
import { filmOrders, produceMovieReview } from './movie-review-job.ts'
import { OrderMarks } from './order-marks.ts'
import { WorkUnderWay } from './work-under-way.ts'
import type { ScriptWriter } from './write-job.ts'

/** What costs the user's money, for whichever page is there when it is done. */
export function paidOrders(jobs: LongformJobs, writer: ScriptWriter, assemblies: Assemblies) {
  const { projects, runs, platform } = jobs
  const { now } = platform.timers
  const oneReviewOfEach = filmOrders()
  const scripts = new WorkUnderWay<ScriptUnderWay, WriterResult>(projects.owner)
  const videos = new WorkUnderWay<AssemblyUnderWay | ReviewUnderWay, LongformResult>(projects.owner)
  const marks = new OrderMarks(
    join(platform.system.folders.userData, 'longform-orders'),
    () => platform.application.quitting,
  )
  const marked = <Outcome>(member: string, work: Promise<Outcome>) => marks.during(projects.owner(), member, work)
  const reviews = new Set<string>()
  let scriptCount = 0

  const keyOf = (dir: string) => canonicalPathKey(dir, platform.system.id)
  /** Where a desk has the folder open. What the assistant makes lies on none. */
  const placeOf = ({ dir, hero }: Pick<LongformExecuteRequest, 'dir' | 'hero'>) => {
    const token = projects.tokens.openIn(keyOf(dir), projects.owner())
    return token && { member: longformHeroId(hero), dir, project: { projectId: token.projectId, openToken: token.t } }
  }
  const scriptIn = (dir: string): AssemblyUnderWay['script'] => {
    const { usd, endedAt, writeMs } = recordOf(recordOf(projects.manifests.cachedManifest(keyOf(dir))?.state).write)
    return { usd: numberOrNull(usd), at: textOrNull(endedAt), writeMs: numberOrNull(writeMs) }
  }

  const operations = {
    longformWrite: ({ window }: Call, args: LongformWriteArgs): Promise<WriterResult> => {
      const place = placeOf(args)
      const script = writer.write(args)
      if (!place) return script
      scriptCount += 1
      const run_token = `script-${now()}-${scriptCount}`
      const { url, note = '', sourceFile, skillsOnce = [] } = args
      const order = { url, note, sourceFile: sourceFile ?? '', skillsOnce }
      return scripts.follow(
        window,
        { kind: 'script', run_token, startedAt: now(), order, ...place },
        marked(place.member, script),
      )
    },
    longformExecute: ({ window }: Call, request: LongformExecuteRequest): Promise<LongformResult> => {
      const { run_token } = request
      const place = placeOf(request)
      const video = assemblies.execute(request)
      if (!place || !isRunToken(run_token)) return video
      const facts = { kind: 'assembly', run_token, startedAt: now(), script: scriptIn(request.dir), ...place } as const
      return videos.follow(window, facts, marked(place.member, video), () => runs.wasCancelled(run_token))
    },
    teodinProduce: ({ window }: Call, request: TeodinProduceRequest & UnderRunToken): Promise<LongformResult> => {
      const { run_token, sourcePath, referenceUrl, remakeMode, openToken } = request
      const review = produceMovieReview(request, jobs, oneReviewOfEach)
      if (!isRunToken(run_token)) return review
      reviews.add(run_token)
      const over = () => reviews.delete(run_token)
      review.then(over, over)
      const order = { sourcePath, referenceUrl, remakeMode, isRerun: Boolean(openToken) }
      const facts = { kind: 'review', member: reviewPd, run_token, startedAt: now(), ...order } as const
      return videos.follow(window, facts, marked(reviewPd, review), () => runs.wasCancelled(run_token))
    },

    /** What an earlier page has ordered of the member. The page that asks waits for it from now on. */
    longformTakeUp: async ({ window }: Call, { member }: { readonly member: string }): Promise<LeftOrders> => ({
      works: [...scripts.takeUp(window, member), ...videos.takeUp(window, member)],
      isCutOff: await marks.takeCutOff(projects.owner(), member),
    }),
    longformScriptOutcome: (_call: Call, { run_token }: { readonly run_token: string }) => scripts.outcome(run_token),
    longformVideoOutcome: (_call: Call, { run_token }: { readonly run_token: string }) => videos.outcome(run_token),
  }
  return {
    operations,
    /** A film is being reviewed, and nobody has stopped it. */
    isReviewing: () => [...reviews].some((token) => !runs.wasCancelled(token)),
  }
}
