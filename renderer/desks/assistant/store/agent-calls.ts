/*
 * Carries requests to the agent over the bridge and turns refusals into Korean sentences in the
 * assistant's state. A bridge call that rejects becomes an ordinary failed answer, so callers look
 * at `ok` instead of catching. A failure is then shown in one of two notes, that of the talk that
 * asked or that of the connection. Both ways also correct the connection's phase when the code
 * says that the program or the sign-in is missing.
 */
import { agentErrorCodes } from '../../../../common/assistant/agent-account.ts'
import {
  type AgentCallFailure,
  type AgentCallResult,
  type AssistantOperations,
  assistantCaller,
} from '../../../../common/assistant/assistant-calls.ts'
import { messageOf } from '../../../../common/error-message.ts'
import { isForTheUser } from '../../../kit/texts/error-text.ts'
import { failureSentence } from '../../../kit/texts/task-errors.ts'
import {
  type AssistantContext,
  assistantStore,
  type ConnectionState,
  type TalkPlace,
  withTalk,
} from './assistant-state.ts'

/** Asks the assistant; a request that doesn't get through is one more answer that says no. */
export function askAgent({ bridge }: Pick<AssistantContext, 'bridge'>): ReturnType<typeof assistantCaller> {
  // The rejected call gets no code and an empty message; the error's own text becomes the reason.
  const settled =
    (ask: AssistantOperations['pobbinView']): AssistantOperations['pobbinView'] =>
    (method, params) =>
      ask(method, params).catch(
        (error: unknown): AgentCallResult => ({ ok: false, code: null, reason: messageOf(error), message: '' }),
      )
  return assistantCaller({
    pobbinView: settled(bridge.pobbinView),
    pobbinAccount: settled(bridge.pobbinAccount),
    pobbinWork: settled(bridge.pobbinWork),
    pobbinStop: settled(bridge.pobbinStop),
  })
}

/**
 * Looked up first, so these sentences win over a message that the service sent along.
 */
const textsByCode: ReadonlyMap<number | null, string> = new Map([
  [agentErrorCodes.setupRequired, 'Claude Code가 아직 없어요. 위쪽 「Claude Code 받기」를 눌러 주세요.'],
  [agentErrorCodes.authRequired, 'Claude 로그인이 필요해요. 위쪽 「Claude 로그인」을 눌러 주세요.'],
  [
    agentErrorCodes.downloadFailed,
    'Claude Code를 받지 못했어요. 인터넷 연결이나 보안 프로그램(백신·회사망)을 확인한 뒤 다시 눌러 주세요.',
  ],
  [agentErrorCodes.installFailed, 'Claude Code를 설치하지 못했어요. 잠시 뒤 다시 눌러 주세요.'],
  [agentErrorCodes.unavailable, 'Claude를 띄우지 못했어요. 잠시 뒤 다시 해 주세요.'],
])
const justOver = '방금 그 일이 끝났거나 멈추는 중이에요. 잠시 뒤 다시 보내 주세요.'
/**
 * Reached only when neither the code nor the message gave a text.
 */
const textsByReason: ReadonlyMap<string, string> = new Map([
  ['turn_already_running', '아직 답하는 중이에요. 끝난 뒤 보내거나 「멈추기」를 눌러 주세요.'],
  ['no_active_turn', justOver],
  ['turn_mismatch', justOver],
  ['input_empty', '보낼 글을 써 주세요.'],
  ['thread_not_found', '그 대화를 찾지 못했어요. 목록을 새로 고쳐 주세요.'],
  ['thread_file_damaged', '이 대화의 기록이 손상돼서 이어 갈 수 없어요. 「새 대화」를 눌러 새로 시작해 주세요.'],
])
const unexplained = '요청을 처리하지 못했어요. 잠시 뒤 다시 해 주세요.'

/**
 * Tries the code, then the message, then the reason. With code null, a message not meant for the
 * user and the reason 'input_empty', the result is '보낼 글을 써 주세요.'; a reason missing from the map
 * goes through failureSentence.
 */
function callFailureText({ code, reason, message }: AgentCallFailure): string {
  const known = textsByCode.get(code)
  if (known !== undefined) return known
  // The service knows more exactly what was missing.
  if (isForTheUser(message)) return message.slice(0, 300)
  return textsByReason.get(reason) ?? failureSentence(reason, 'company', unexplained).slice(0, 300)
}

/** A missing agent program, or one to which nobody is signed in, shows in the connection bar wherever it was noticed. */
function connectionAfterFailure(conn: ConnectionState, { code }: AgentCallFailure): ConnectionState {
  if (code === agentErrorCodes.setupRequired) return { ...conn, phase: 'needs_install', account: null, install: null }
  if (code === agentErrorCodes.authRequired) return { ...conn, phase: 'needs_login', account: null }
  return conn
}

/** Says under the conversation of the desk that asked what came of it. */
export function showTalkFailure(place: TalkPlace, failure: AgentCallFailure): void {
  // Ends `sending` in the same change that sets the note, so the two can't disagree.
  assistantStore.change((state) => ({
    ...withTalk(state, place, { sending: false, note: callFailureText(failure) }),
    conn: connectionAfterFailure(state.conn, failure),
  }))
}

/**
 * The new note is written last, because the corrected connection still carries the old one.
 */
export function showConnectionFailure(failure: AgentCallFailure): void {
  assistantStore.change((state) => ({
    ...state,
    conn: { ...connectionAfterFailure(state.conn, failure), note: callFailureText(failure) },
  }))
}
