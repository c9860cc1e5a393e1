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
import { type LongformResult, voiceUsd } from '../../../common/longform/longform-result.ts'
import type { AssemblyUnderWay, LeftOrders, ScriptUnderWay } from '../../../common/longform/work-under-way.ts'
import { reviewPd } from '../../../common/staff/desk-roles.ts'
import { longformHeroId } from '../../../common/staff/member-kinds.ts'
import { canonicalPathKey } from '../../files/local-paths.ts'
import type { Call } from '../../operations.ts'
import { WorkUnderWay } from '../../runner/work-under-way.ts'
import type { Assemblies } from './assembly-job.ts'
import type { LongformJobs } from './job-parts.ts'
import { filmOrders, produceMovieReview } from './movie-review-job.ts'
import { OrderMarks } from './order-marks.ts'
import type { ScriptWriter } from './write-job.ts'

/** Fails where another page has been told already. */
async function told<Outcome>(outcome: Promise<Outcome | null>): Promise<Outcome> {
  const made = await outcome
  if (made === null) throw new Error('맡긴 일이 이미 끝났어요 — 최근 프로젝트에서 확인해 주세요.')
  return made
}

/** What costs the user's money, for whichever page is there when it is done. */
export function paidOrders(jobs: LongformJobs, writer: ScriptWriter, assemblies: Assemblies) {
  const { projects, runs, platform } = jobs
  const { now } = platform.timers
  const oneReviewOfEach = filmOrders()
  const scripts = new WorkUnderWay<ScriptUnderWay, WriterResult>()
  const videos = new WorkUnderWay<AssemblyUnderWay, LongformResult>()
  const marks = new OrderMarks(
    join(platform.system.folders.userData, 'longform-orders'),
    () => platform.application.quitting,
  )
  const marked = <Outcome>(member: string, work: Promise<Outcome>, isStopped: () => boolean) =>
    marks.during(projects.owner(), member, work, isStopped)
  /** Nobody takes up what another account has ordered. */
  const workOf = (member: string) => `${projects.owner()} ${member}`
  const reviews = new Set<string>()
  let scriptCount = 0
  const stoppedScripts = new Set<string>()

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

  const follow = (window: Call['window'], facts: AssemblyUnderWay, video: Promise<LongformResult>) => {
    const { member, run_token } = facts
    const isStopped = () => runs.wasCancelled(run_token)
    return videos.follow(window, { whose: workOf(member), facts }, marked(member, video, isStopped), isStopped)
  }

  const operations = {
    longformWrite: ({ window }: Call, args: LongformWriteArgs): Promise<WriterResult> => {
      const place = placeOf(args)
      scriptCount += 1
      const run_token = `script-${now()}-${scriptCount}`
      const script = writer.write(args, () => void stoppedScripts.add(run_token))
      if (!place) return script
      const { url, note = '', sourceFile, skillsOnce = [] } = args
      const order = { url, note, sourceFile: sourceFile ?? '', skillsOnce }
      const facts = { kind: 'script', run_token, startedAt: now(), order, ...place } as const
      const written = marked(place.member, script, () => stoppedScripts.has(run_token))
      return scripts.follow(window, { whose: workOf(place.member), facts }, written)
    },
    longformExecute: ({ window }: Call, request: LongformExecuteRequest): Promise<LongformResult> => {
      const { run_token } = request
      const place = placeOf(request)
      const video = assemblies.execute(request)
      if (!place || !isRunToken(run_token)) return video
      const facts = { kind: 'assembly', run_token, startedAt: now(), script: scriptIn(request.dir), ...place } as const
      return follow(window, facts, video)
    },
    teodinProduce: async (_call: Call, request: TeodinProduceRequest & UnderRunToken): Promise<LongformResult> => {
      const { run_token = `review-${now()}` } = request
      const spent = jobs.orders.costsOf(reviewPd, run_token)
      const review = produceMovieReview(request, jobs, oneReviewOfEach)
      reviews.add(run_token)
      const over = () => reviews.delete(run_token)
      review.then(over, over)
      const made = await review
      spent({ script: made.scriptUsd ?? 0, voices: voiceUsd(made.invoice) })
      return made
    },

    /** What an earlier page has ordered of the member. The page that asks waits for it from now on. */
    longformTakeUp: async ({ window }: Call, { member }: { readonly member: string }): Promise<LeftOrders> => ({
      works: [
        ...scripts.takeUp(window, workOf(member)).map((script) => ({
          ...script,
          lastNews: writer.lastNews,
          isStopped: stoppedScripts.has(script.run_token),
        })),
        ...videos.takeUp(window, workOf(member)).filter(({ run_token }) => !runs.wasCancelled(run_token)),
      ],
      isCutOff: await marks.takeCutOff(projects.owner(), member),
    }),
    longformScriptOutcome: ({ window }: Call, { run_token }: Required<UnderRunToken>) =>
      told(scripts.outcome(window, run_token)),
    longformVideoOutcome: ({ window }: Call, { run_token }: Required<UnderRunToken>) =>
      told(videos.outcome(window, run_token)),
  }
  return {
    operations,
    /** A film is being reviewed, and nobody has stopped it. */
    isReviewing: () => [...reviews].some((token) => !runs.wasCancelled(token)),
  }
}
