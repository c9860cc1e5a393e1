import type { UnderRunToken } from '../../common/app/run-token.ts'
import type { Call } from '../operations.ts'
import type { productionOperations } from '../production/operations.ts'
import type { RunTokens } from '../runner/run-tokens.ts'
import { soleOrders } from '../runner/sole-orders.ts'

const alreadyOrdered = '이미 하고 있는 작업이에요 — 끝나면 ‘내 결과물’에 넣어 드려요.'
const alreadySearched = '이 영상의 출처를 이미 찾고 있어요 — 조금만 기다려 주세요.'

/** So many answers wait for a page that was loaded anew and hasn't asked for them yet. */
const keptAnswers = 20

/** Differs with each press of a button, or is a secret. */
const notOfTheOrder: ReadonlySet<string> = new Set(['run_token', 'work_dir', 'gemini_api_key', 'tts_api_key'])

const contentOf = (request: object): string =>
  JSON.stringify(Object.entries(request).filter(([name]) => !notOfTheOrder.has(name)))

/**
 * Carries each of the wizard's orders out once at a time, and keeps its answer for the page, which may have been loaded
 * anew before it came. The office's desks name themselves in their orders and look after them.
 */
export function keepWizardOrders(runs: Pick<RunTokens, 'wasCancelled'>) {
  const aloneInHistory = soleOrders(alreadyOrdered)
  const answers = new Map<string, Promise<unknown>>()
  /** By what is being done: the newest order of it, and the key under which that is alone. */
  const underWay = new Map<string, { readonly token: string; readonly key: string }>()

  const keep = (token: string, answer: Promise<unknown>) => {
    answers.set(token, answer)
    const [oldest] = answers.keys()
    if (answers.size > keptAnswers && oldest) answers.delete(oldest)
  }
  const order =
    <Request extends UnderRunToken, More extends readonly unknown[], Answer>(
      name: string,
      carryOut: (call: Call, request: Request, ...more: More) => Promise<Answer>,
      alone = aloneInHistory,
    ) =>
    (call: Call, request: Request, ...more: More): Promise<Answer> => {
      if ('agent_id' in request && request.agent_id) return carryOut(call, request, ...more)
      const { run_token: token = '' } = request
      const content = `${name} ${contentOf(request)}`
      const before = underWay.get(content)
      // One that was stopped may still be ending, and doesn't hold up the next.
      const key = before && runs.wasCancelled(before.token) ? `${content} ${token}` : (before?.key ?? content)
      const answer = alone(key, () => {
        underWay.set(content, { token, key })
        return carryOut(call, request, ...more).finally(() => {
          if (underWay.get(content)?.token === token) underWay.delete(content)
        })
      })
      if (token) keep(token, answer)
      return answer
    }
  /** What comes of an order that an earlier page gave; null when the application has been started anew since. */
  const wizardOrderAnswer = async (_call: Call, run_token: string): Promise<{ readonly answer: unknown } | null> => {
    const answer = answers.get(run_token)
    return answer ? { answer: await answer } : null
  }
  return { order, wizardOrderAnswer }
}

/** The production's operations, with those that the shorts wizard has long and paid work done by under its care. */
export function withWizardOrders(
  production: ReturnType<typeof productionOperations>,
  runs: Pick<RunTokens, 'wasCancelled'>,
) {
  const { order, wizardOrderAnswer } = keepWizardOrders(runs)
  return {
    ...production,
    modeAAnalyze: order('modeAAnalyze', production.modeAAnalyze),
    modeBAnalyze: order('modeBAnalyze', production.modeBAnalyze),
    modeCExtractSubtitles: order('modeCExtractSubtitles', production.modeCExtractSubtitles),
    modeCFindOriginal: order('modeCFindOriginal', production.modeCFindOriginal, soleOrders(alreadySearched)),
    modeCGenerateScripts: order('modeCGenerateScripts', production.modeCGenerateScripts),
    finalizeCapcut: order('finalizeCapcut', production.finalizeCapcut),
    modeCFinalizeCapcut: order('modeCFinalizeCapcut', production.modeCFinalizeCapcut),
    modeCRemakeExport: order('modeCRemakeExport', production.modeCRemakeExport),
    modeCRemakeInstall: order('modeCRemakeInstall', production.modeCRemakeInstall),
    modeCRemakePremiereExport: order('modeCRemakePremiereExport', production.modeCRemakePremiereExport),
    wizardOrderAnswer,
  }
}
