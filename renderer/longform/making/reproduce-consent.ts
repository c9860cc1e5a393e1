import { reproduceQuestion } from '../../../common/projects/project-bundle.ts'
import type { ChoiceRequest } from '../../kit/dialogs/choice-dialog.tsx'
import { cleanInvokeError } from '../../kit/texts/error-text.ts'

type Choose = (request: ChoiceRequest) => Promise<string | null>

/**
 * Runs work that may turn out to be on somebody else's error report, which costs the user's own money: then it runs again
 * once they have agreed. "declined" when they did not.
 */
export async function runWithReproduceConsent<T>(
  choose: Choose,
  run: (consent: { readonly reproduce?: true }) => Promise<T>,
): Promise<T | 'declined'> {
  try {
    return await run({})
  } catch (error) {
    if (!cleanInvokeError(error).includes(reproduceQuestion)) throw error
  }
  const answer = await choose({
    title: reproduceQuestion,
    choices: [
      { key: 'yes', label: '재현하기', primary: true },
      { key: 'cancel', label: '취소' },
    ],
  })
  return answer === 'yes' ? run({ reproduce: true }) : 'declined'
}
