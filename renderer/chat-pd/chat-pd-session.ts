import type { LongformResult } from '../../common/longform/longform-result.ts'
import { createStore } from '../../common/store.ts'
import { registerAccountReset } from '../kit/account-resets.ts'
import { useStore } from '../kit/use-store.ts'
import { closeProjectToken, type TokenCloser } from '../office/state/project-tokens.ts'

/** One line of the conversation with the chat PD. */
export interface ChatPdMessage {
  readonly who: 'me' | 'pd' | 'sys'
  readonly text: string
  readonly rows?: readonly (readonly [label: string, value: string])[]
  readonly buttons?: readonly { readonly label: string; readonly action: string }[]
}

/** The chat PD's room, which goes on while the user is elsewhere. */
export interface ChatPdSession {
  readonly msgs: readonly ChatPdMessage[]
  /** "done" only with a result. */
  readonly phase: 'idle' | 'writing' | 'assembling' | 'done'
  readonly statusLine: string | null
  /** Work folder of the piece in the making. */
  readonly dir: string | null
  readonly writeStartAt: number
  readonly writeEndAt: number
  /** How far the material is, while a script is being written. */
  readonly prep: { readonly pct: number; readonly detail: string } | null
  readonly cancelRequested: boolean
  /** 0 as long as nothing has failed. */
  readonly failedAt: number
  /** What the user likes, for the next script. */
  readonly notes: readonly string[]
  /** A link that waits for a voice to be chosen. */
  readonly pendingUrl: string | null
  readonly pendingFile: string | null
  /** Instructions for the next script alone. */
  readonly skillsOnce: readonly string[]
  readonly result: LongformResult | null
  readonly resumeDir: string | null
  readonly projectId: string | null
  readonly openToken: string | null
  /** The script that the open project has already paid for. */
  readonly paidWrite: { readonly usd: number | null; readonly at: string | null } | null
  readonly viewOnly: boolean
  readonly imported: boolean
}

const emptySession: ChatPdSession = {
  msgs: [],
  phase: 'idle',
  statusLine: null,
  dir: null,
  writeStartAt: 0,
  writeEndAt: 0,
  prep: null,
  cancelRequested: false,
  failedAt: 0,
  notes: [],
  pendingUrl: null,
  pendingFile: null,
  skillsOnce: [],
  result: null,
  resumeDir: null,
  projectId: null,
  openToken: null,
  paidWrite: null,
  viewOnly: false,
  imported: false,
}

const session = createStore(emptySession)
registerAccountReset('chatpd-session', session.reset)

type SessionPatch = Partial<ChatPdSession>

function withPatch(current: ChatPdSession, patch: SessionPatch): ChatPdSession {
  const next = { ...current, ...patch }
  return next.phase === 'done' && !next.result ? { ...next, phase: 'idle' } : next
}

export const getChatPdSession = (): ChatPdSession => session.get()

export function updateChatPdSession(patch: SessionPatch): void {
  session.update((current) => withPatch(current, patch))
}

export function appendChatPdMessage(message: ChatPdMessage): void {
  session.update((current) => ({ ...current, msgs: [...current.msgs, message] }))
}

/** A new conversation. The room holds one open project at most, so the one before is closed. */
export function resetChatPdSession(projects: TokenCloser, patch: SessionPatch): void {
  replaceSession(projects, withPatch(emptySession, patch))
}

export function setChatPdProject(projects: TokenCloser, projectId: string | null, openToken: string | null): void {
  replaceSession(projects, { ...session.get(), projectId, openToken })
}

export function clearChatPdSession(projects: TokenCloser): void {
  replaceSession(projects, emptySession)
}

function replaceSession(projects: TokenCloser, next: ChatPdSession): void {
  const { openToken } = session.get()
  session.set(next)
  if (openToken !== next.openToken) closeProjectToken(projects, openToken)
}

export const useChatPdSession = (): ChatPdSession => useStore(session)

export function resumeDirPatch(folder: string): SessionPatch {
  return { resumeDir: folder, pendingUrl: null }
}

export function clearResumePatch(): SessionPatch {
  return { resumeDir: null, paidWrite: null, viewOnly: false, imported: false }
}

/** The link to work on now: not while a folder is taken up again, and not without a voice. */
export function chatPdLinkToSend(
  current: Pick<ChatPdSession, 'resumeDir' | 'pendingUrl'>,
  voiceUsable: boolean,
): string | null {
  return !current.resumeDir && voiceUsable ? current.pendingUrl || null : null
}
