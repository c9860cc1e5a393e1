/*
 * Answers chat requests with fixed sentences filled from the given variables, chosen by the
 * persona.
 */
import { listOf, recordOf, trimmedText } from '../../../common/json-fields.ts'
import { invalidParams, type MethodTable } from '../work.ts'

export const assistantMethods: MethodTable = {
  'assistant.chat': async (params, work) => {
    await work.pause(300)
    const vars = recordOf(params.vars)
    switch (params.persona) {
      case 'kivra_brief': {
        const shorts = listOf(vars.shorts).map((short) => trimmedText(recordOf(short).title))
        // Names at most three titles while the sentence counts all of them: five shorts give "5개"
        // and three lines.
        const named = shorts.slice(0, 3).map((title) => `- ${title}`)
        return {
          text: `${trimmedText(vars.rep_hon)}, **${trimmedText(vars.channel_title)}** 쇼츠 ${shorts.length}개를 봤어요.\n${named.join('\n')}`,
        }
      }
      case 'concierge': {
        // Only the last turn is echoed; earlier ones have no effect on the answer.
        const asked = trimmedText(recordOf(listOf(vars.turns).at(-1)).text)
        return { text: `${trimmedText(vars.boss)}, 「${asked}」라고 하셨죠? 저는 연습용 비서라 여기까지만 알아요. 😊` }
      }
      default:
        // An unknown persona fails as a wrong parameter rather than giving an empty answer.
        throw invalidParams(`unknown persona: ${params.persona}`)
    }
  },
}
