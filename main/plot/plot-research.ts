/*
 * Offers three operations that each check a request, run one paid model task and parse its answer.
 * The plot operation first looks the work up in a wiki and hands the text found to the model;
 * without a wiki page the model gets an empty source. Every task goes through runPlotTask, which
 * turns broken-off answers and certain gateway errors into sentences for the user. The account
 * must stay the same between the start of the lookup and the task.
 */
import type { UnderRunToken } from '../../common/app/run-token.ts'
import { type JsonRecord, recordOf } from '../../common/json-fields.ts'
import type { PlotSource, PlotWork } from '../../common/plot/plot-records.ts'
import type { AiGateway, AiTaskResult } from '../ai-gateway/ai-gateway.ts'
import { finishHint } from '../ai-gateway/finish-hints.ts'
import { LlmGatewayError } from '../ai-gateway/gateway-errors.ts'
import type { Account, Core } from '../app-core/core.ts'
import type { Call } from '../operations.ts'
import { parseEpisodeNarration, parseEpisodePlan } from './plot-answers.ts'
import {
  checkedJobId,
  checkNarrationRequest,
  checkPlotRequest,
  checkScenesRequest,
  type NarrationRequest,
  type ScenesRequest,
} from './plot-requests.ts'
import { fetchWikiPlot, type WikiPlotText } from './wiki/wiki-lookup.ts'
import { wikiTextCap } from './wiki/wiki-sections.ts'

type PlotStep = 'plot' | 'scenes' | 'narration'

/**
 * A plot with fewer characters than this counts as not found and is refused.
 */
const minResearchedPlotChars = 1_500
/**
 * Decides only what the source says of itself: with less plot than this from the wiki, the result
 * is marked as searched.
 */
const searchedBelowPlotChars = 4_000
const sourceLabelCap = 200
const builtInWiki = 'https://namu.wiki'

/** How an answer that breaks off is told, before and after the reason. */
const cutAnswer: Readonly<Record<PlotStep, readonly [before: string, after: string]>> = {
  plot: ['줄거리가 중간에 끊겼어요', ' 다시 가져오거나, 가진 줄거리를 「줄거리 직접 붙여넣기」로 넣어 주세요.'],
  scenes: ['8편 기획이 중간에 끊겼어요', ' 다시 뽑아 주세요.'],
  narration: ['나레이션이 중간에 끊겼어요', ' 다시 써 주세요.'],
}
/**
 * For these reasons the gateway's message is replaced by one that asks the user to wait; the
 * reason itself is kept.
 */
const beforeTheServer = ['task_not_allowed', 'task_not_priced', 'task_version_mismatch']

/** Each costs, and takes a minute. */
type Ordered<Request> = Request & UnderRunToken & { readonly job_id?: string }

interface PlotParts extends Pick<Core, 'platform' | 'log' | 'devEnv'> {
  readonly account: { session(): Pick<ReturnType<Account['session']>, 'email'> }
}

/** Finds out how a film or series goes, and plans shorts out of it. */
export function plotOperations({ platform, log, devEnv, account }: PlotParts, gateway: Pick<AiGateway, 'runAiTask'>) {
  async function runPlotTask(step: PlotStep, vars: JsonRecord, jobId: unknown): Promise<AiTaskResult> {
    const job = checkedJobId(jobId)
    const answer = await gateway
      .runAiTask(`plotpd.${step}`, { vars, agentId: 'plotpd', ...(job !== null && { jobId: job }) })
      .catch((error: unknown) => {
        if (!(error instanceof LlmGatewayError) || !beforeTheServer.includes(error.reason)) throw error
        throw new LlmGatewayError(error.reason, '서버 업데이트 뒤부터 쓸 수 있어요 — 잠시 뒤 다시 시도해 주세요.')
      })
    // An empty finish marks a complete answer. With any other, the text that did arrive is thrown
    // away, because half a plot or half a JSON object is of no use to the callers.
    if (answer.finish === '') return answer
    const [before, after] = cutAnswer[step]
    throw new Error(`${before}(${answer.finish})${finishHint(answer.finish, 'plot')}${after}`)
  }

  async function researchPlot(work: PlotWork, jobId: unknown) {
    // Remembered before the lookup, because someone else may sign in while it runs.
    const { email } = account.session()
    // Slashes at the end of the address are taken off, so that paths can be added with one of
    // their own.
    const wiki = await fetchWikiPlot(work, {
      address: (devEnv('KESTRELBY_WIKI_URL') ?? builtInWiki).replace(/\/+$/, ''),
      timers: platform.timers,
      log,
    })
    // The task is paid for by whoever is signed in by now.
    if (account.session().email !== email) throw new Error('계정이 바뀌어 줄거리 찾기를 멈췄어요.')
    // Brought to a whole number from 0 to wikiTextCap; without a wiki page it is 0.
    const plotChars = Math.min(wikiTextCap, Math.max(0, Math.floor(wiki?.plotChars ?? 0)))
    const vars = {
      ...work,
      source_text: wiki?.text ?? '',
      source_label: wiki?.docTitle.slice(0, sourceLabelCap) ?? '',
      source_plot_chars: plotChars,
    }
    const plot = (await runPlotTask('plot', vars, jobId)).text.trim()
    // Measured on the trimmed answer: 1,499 characters fail, 1,500 pass.
    if (plot.length < minResearchedPlotChars) {
      throw new Error(
        '줄거리를 충분히 못 찾았어요 — 작품 이름·연도를 확인하거나, 가진 줄거리를 「줄거리 직접 붙여넣기」로 넣어 주세요.',
      )
    }
    // A single episode always counts as searched, however much the wiki gave. 5,000 characters of
    // plot give false for a whole series and true for its episode 3.
    return { plot, source: sourceOf(wiki, plotChars < searchedBelowPlotChars || work.episode !== null) }
  }

  return {
    plotpdPlot: async (_call: Call, request: Ordered<PlotWork>) =>
      researchPlot(checkPlotRequest(recordOf(request)), request.job_id),
    plotpdScenes: async (_call: Call, request: Ordered<ScenesRequest>) => {
      // The checked request holds no job_id, so that is read from the raw one; runPlotTask checks
      // it.
      const checked = checkScenesRequest(recordOf(request))
      return { episodes: parseEpisodePlan((await runPlotTask('scenes', { ...checked }, request.job_id)).text) }
    },
    plotpdNarration: async (_call: Call, request: Ordered<NarrationRequest>) => {
      const checked = checkNarrationRequest(recordOf(request))
      const { text } = await runPlotTask('narration', { ...checked }, request.job_id)
      // The answer is read by the type that was asked for, not by what its JSON looks like.
      return { narration: parseEpisodeNarration(text, checked.narration_type) }
    },
  }
}

/**
 * namu_chars counts the whole text taken from the wiki, overview and cast included, not just its
 * plot.
 */
function sourceOf(wiki: WikiPlotText | null, searched: boolean): PlotSource {
  if (!wiki) return { kind: 'search', label: 'Google 검색', url: null, namu_chars: 0, searched }
  const { docTitle, url, text } = wiki
  return { kind: 'namu', label: `나무위키 · ${docTitle}`, url, namu_chars: text.length, searched }
}
