import { reproduceQuestion } from '../../../common/projects/project-bundle.ts'
import { cleanInvokeError } from '../../kit/error-text.ts'

export type ConsentedRun<T> = { readonly declined: false; readonly value: T } | { readonly declined: true }

/** Runs something that may cost the user money for another's project, and again once the user has agreed to that. */
export async function runWithReproduceConsent<T>(
  run: (reproduce: boolean) => Promise<T>,
  ask: (question: string) => Promise<boolean>,
): Promise<ConsentedRun<T>> {
  try {
    return { declined: false, value: await run(false) }
  } catch (failure) {
    if (!cleanInvokeError(failure).includes(reproduceQuestion)) throw failure
  }
  if (!(await ask(reproduceQuestion))) return { declined: true }
  return { declined: false, value: await run(true) }
}
