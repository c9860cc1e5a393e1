import type { UnderRunToken } from '../../common/app/run-token.ts'
import { keepNewest } from '../../common/keep-newest.ts'
import type { Call } from '../operations.ts'
import type { productionOperations } from '../production/operations.ts'
import { orderContent } from '../runner/order-content.ts'
import type { RunTokens } from '../runner/run-tokens.ts'
import { soleOrders } from '../runner/sole-orders.ts'

const alreadyOrdered = '이미 하고 있는 작업이에요 — 끝나면 ‘내 결과물’에 넣어 드려요.'

/** So many answers wait for a page that was loaded anew and hasn't asked for them yet. */
const keptAnswers = 20

type Operation<Request, More extends readonly unknown[], Answer> = (
  call: Call,
  request: Request,
  ...more: More
) => Promise<Answer>

/**
 * Keeps the answers to the wizard's orders for the page, which may have been loaded anew before they came. The office's
 * desks name themselves in their orders and look after them.
 */
export function keepWizardOrders(runs: Pick<RunTokens, 'wasCancelled'>) {
  const alone = soleOrders(alreadyOrdered)
  const answers = new Map<string, Promise<unknown>>()

  const kept =
    <Request extends UnderRunToken, More extends readonly unknown[], Answer>(
      carryOut: Operation<Request, More, Answer>,
    ): Operation<Request, More, Answer> =>
    (call, request, ...more) => {
      const answer = carryOut(call, request, ...more)
      const { run_token: token } = request
      if (!token || isOfDesk(request)) return answer
      answers.set(token, answer)
      keepNewest(answers, keptAnswers)
      return answer
    }
  /** For work whose outcome goes into the history: the same isn't done twice at a time. */
  const sole = <Request extends UnderRunToken, Answer>(name: string, carryOut: Operation<Request, [], Answer>) =>
    kept((call: Call, request: Request) => {
      const work = () => carryOut(call, request)
      const isStopped = () => runs.wasCancelled(request.run_token ?? '')
      return isOfDesk(request) ? work() : alone(`${name} ${orderContent(request)}`, work, isStopped)
    })
  /** What comes of an order that an earlier page gave; null when the application has been started anew since. */
  const wizardOrderAnswer = async (_call: Call, run_token: string): Promise<{ readonly answer: unknown } | null> => {
    const answer = answers.get(run_token)
    return answer ? { answer: await answer } : null
  }
  return { kept, sole, wizardOrderAnswer }
}

const isOfDesk = (request: object): boolean => 'agent_id' in request && Boolean(request.agent_id)

/** The production's operations, with those that the shorts wizard has long and paid work done by under its care. */
export function withWizardOrders(
  production: ReturnType<typeof productionOperations>,
  runs: Pick<RunTokens, 'wasCancelled'>,
) {
  const { kept, sole, wizardOrderAnswer } = keepWizardOrders(runs)
  return {
    ...production,
    modeAAnalyze: sole('modeAAnalyze', production.modeAAnalyze),
    modeBAnalyze: sole('modeBAnalyze', production.modeBAnalyze),
    modeCExtractSubtitles: sole('modeCExtractSubtitles', production.modeCExtractSubtitles),
    modeCGenerateScripts: sole('modeCGenerateScripts', production.modeCGenerateScripts),
    modeCRemakeRegen: kept(production.modeCRemakeRegen),
    modeCFindOriginal: kept(production.modeCFindOriginal),
    finalizeCapcut: kept(production.finalizeCapcut),
    modeCFinalizeCapcut: kept(production.modeCFinalizeCapcut),
    modeCRemakeExport: kept(production.modeCRemakeExport),
    modeCRemakeInstall: kept(production.modeCRemakeInstall),
    modeCRemakePremiereExport: kept(production.modeCRemakePremiereExport),
    wizardOrderAnswer,
  }
}
