import type { UnderRunToken } from '../../common/app/run-token.ts'
import { keepNewest } from '../../common/keep-newest.ts'
import type { Call } from '../operations.ts'
import type { productionOperations } from '../production/operations.ts'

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
export function keepWizardOrders() {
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
  /** What comes of an order that an earlier page gave; null when the application has been started anew since. */
  const wizardOrderAnswer = async (_call: Call, run_token: string): Promise<{ readonly answer: unknown } | null> => {
    const answer = answers.get(run_token)
    return answer ? { answer: await answer } : null
  }
  return { kept, wizardOrderAnswer }
}

const isOfDesk = (request: object): boolean => 'agent_id' in request && Boolean(request.agent_id)

/** The production's operations, with those that the shorts wizard has long and paid work done by under its care. */
export function withWizardOrders(production: ReturnType<typeof productionOperations>) {
  const { kept, wizardOrderAnswer } = keepWizardOrders()
  return {
    ...production,
    modeAAnalyze: kept(production.modeAAnalyze),
    modeBAnalyze: kept(production.modeBAnalyze),
    modeCExtractSubtitles: kept(production.modeCExtractSubtitles),
    modeCGenerateScripts: kept(production.modeCGenerateScripts),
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
