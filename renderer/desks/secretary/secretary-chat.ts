import { staffById } from '../../../common/staff/staff-roster.ts'
import { patchStore, type Store } from '../../../common/store.ts'
import type { Desktop } from '../../kit/service/desktop-context.ts'
import { cleanInvokeError } from '../../kit/texts/error-text.ts'
import { failureSentence } from '../../kit/texts/task-errors.ts'
import { orgChartGroups } from './org-chart-groups.ts'
import { type SecretaryCard, secretaryCardFor } from './secretary-keywords.ts'
import type { AttachedImage, ChatLine, SecretarySession } from './secretary-session.ts'
import { staffBlurb } from './staff-blurb.ts'

export interface SecretaryTalk {
  readonly session: Store<SecretarySession>
  readonly bridge: Pick<Desktop, 'assistantChat'>
  readonly company: string
  /** The user's name; empty while it isn't known. */
  readonly rep: string
}

/** Stands in the user's line where only a picture was sent. */
export const imageOnlyText = '(이미지)'
const linesSent = 8

const cardIntroductions: Readonly<Record<SecretaryCard, string>> = {
  'org-chart': '우리 회사 조직도예요. 대표님 아래로 이렇게 구성돼 있어요:',
  company: '이 회사가 어떤 곳이고 어떻게 운영하는지 알려드릴게요:',
}

/** Takes the user's message; false when there is nothing to say, or she still thinks about the last one. */
export function sendToSecretary(talk: SecretaryTalk, typed: string): boolean {
  const { session } = talk
  const text = typed.trim()
  const { log, waiting, attached: image } = session.get()
  if (waiting || (!text && !image)) return false
  patchStore(session, { attached: null })
  say(session, { role: 'me', text: text || imageOnlyText, ...(image && { image: image.dataUrl }) })
  const card = image ? null : secretaryCardFor(text)
  if (card) say(session, { role: 'bot', text: cardIntroductions[card], card })
  else void askService(talk, log, text, image)
  return true
}

/** The answer comes to the conversation in which it was asked for, whoever's desk is open by then. */
async function askService(
  { session, bridge, company, rep }: SecretaryTalk,
  log: readonly ChatLine[],
  text: string,
  image: AttachedImage | null,
): Promise<void> {
  patchStore(session, { waiting: true })
  const history = log
    .slice(-linesSent)
    .map((line) => ({ role: line.role === 'me' ? 'user' : 'model', text: line.text }))
  const turn = {
    role: 'user',
    text: text || '이 이미지 좀 봐줄래요?',
    ...(image && { image: { mime: image.mime, data: image.b64 } }),
  }
  const vars = { company, boss: rep || '대표님', roster: rosterLines(), turns: [...history, turn] }
  const answer = await bridge
    .assistantChat({ persona: 'concierge', vars })
    .then((reply) => reply.text.trim() || '음… 잠깐 멍했어요. 다시 여쭤봐 주실래요?', chatErrorText)
  say(session, { role: 'bot', text: answer })
  patchStore(session, { waiting: false })
}

function say(session: Store<SecretarySession>, line: ChatLine): void {
  session.update((state) => ({ ...state, log: [...state.log, line] }))
}

/** The whole company, whoever of it is on show. */
function rosterLines(): readonly string[] {
  return orgChartGroups.flatMap(({ members }) =>
    members.map((member) => {
      const { name, feat } = staffById(member)
      return `- ${name} (${feat}): ${staffBlurb(member)}`
    }),
  )
}

const noAnswer = '죄송해요, 지금은 답을 못 가져왔어요. 잠시 후 다시 시도해 주세요.'

export function chatErrorText(error: unknown): string {
  const message = cleanInvokeError(error)
  // The runner may put a code before its sentence.
  const said = message.replace(/^[a-z_]+:[ \t]+(?=\S)/, '').trim()
  return (said && failureSentence(said, 'company', noAnswer)) || noAnswer
}
