import { cleanInvokeError, isForTheUser } from '../../kit/texts/error-text.ts'
import { failureSentence } from '../../kit/texts/task-errors.ts'

const unknownFailure = '알 수 없는 오류'
/** What is said of a failure that nobody knows; it speaks of details, for which a notice has no room. */
const unexplained = failureSentence('?')

/** Why something didn't open or go into its editor, without the words of programs. Empty when nothing was said. */
export function readableFailure(failure: unknown): string {
  const message = cleanInvokeError(failure)
  const [what = '', ...rest] = message.split(' — ')
  const why = rest.join(' — ')
  if (message === '' || (isForTheUser(what) && (why === '' || isForTheUser(why)))) return message
  const sentence = failureSentence(why || what)
  const reason = sentence === unexplained ? unknownFailure : sentence
  return isForTheUser(what) ? `${what} — ${reason}` : reason
}
