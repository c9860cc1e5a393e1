import type { LongformResult } from '../../../common/longform/longform-result.ts'
import type { ScriptCost } from '../../../common/longform/piece-facts.ts'
import { Generation } from '../../../common/races.ts'
import { registerAccountReset } from '../../kit/account/account-resets.ts'
import { FrameStore, nextPageFrame } from '../../kit/frame-store.ts'
import { useStore } from '../../kit/use-store.ts'
import { closeProjectToken, type TokenCloser } from '../../office/state/project-tokens.ts'

/** One line of the conversation with the chat PD. */
export interface ChatPdMessage {
  readonly who: 'me' | 'pd' | 'sys'
  readonly text: string
  readonly rows?: readonly (readonly [label: string, value: string])[]
  readonly buttons?: readonly ChatPdButton[]
  /** A tool for the piece that is open in the room. */
  readonly panel?: 'thumb' | 'rec' | 'invoice'
}

export type ChatPdButton = { readonly label: string } & (
  | { readonly action: 'style' | 'memory' | 'resume' | 'open' | 'place' | 'fetch' }
  /** Goes to the clipboard. */
  | { readonly copy: string }
  /** Opens in the system's browser. */
  | { readonly url: string }
  /** A file or folder, opened by the system. */
  | { readonly path: string }
)

/** The chat PD's room, which goes on while the user is elsewhere. */
export interface ChatPdSession {
  readonly msgs: readonly ChatPdMessage[]
  /** "done" only with a result. */
  readonly phase: 'idle' | 'writing' | 'assembling' | 'done'
  /** How far an assembly is. */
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
  /** A link that waits for a key or for a voice to be chosen. */
  readonly pendingUrl: string | null
  readonly result: LongformResult | null
  /** A script that only has to be assembled. */
  readonly resumeDir: string | null
  readonly projectId: string | null
  readonly openToken: string | null
  /** The script that the open project has already paid for. */
  readonly paidWrite: ScriptCost | null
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
  pendingUrl: null,
  result: null,
  resumeDir: null,
  projectId: null,
  openToken: null,
  paidWrite: null,
  viewOnly: false,
  imported: false,
}

const session = new FrameStore(nextPageFrame, emptySession)
/** Whatever the room was doing ends when another conversation takes its place. */
const works = new Generation()

registerAccountReset('chatpd-session', () => {
  works.begin()
  session.change(() => emptySession)
})

type SessionPatch = Partial<ChatPdSession>

function withPatch(current: ChatPdSession, patch: SessionPatch): ChatPdSession {
  const next = { ...current, ...patch }
  return next.phase === 'done' && !next.result ? { ...next, phase: 'idle' } : next
}

export const getChatPdSession = (): ChatPdSession => session.get()
/** Called after changes; returns the function that ends it. */
export const onChatPdChange = (listener: () => void): (() => void) => session.shown.subscribe(listener)

export function updateChatPdSession(patch: SessionPatch): void {
  session.change((current) => withPatch(current, patch))
}

/** Takes news of the work that may come faster than pictures are drawn. */
export function noteChatPdProgress(patch: Pick<SessionPatch, 'prep' | 'statusLine'>): void {
  session.fold((current) => ({ ...current, ...patch }))
}

export function appendChatPdMessage(message: ChatPdMessage): void {
  session.change((current) => ({ ...current, msgs: [...current.msgs, message] }))
}

/** A new conversation. The room holds one open project at most, so the one before is closed. */
export function resetChatPdSession(projects: TokenCloser, patch: SessionPatch): void {
  works.begin()
  replaceSession(projects, withPatch(emptySession, patch))
}

export function setChatPdProject(projects: TokenCloser, projectId: string | null, openToken: string | null): void {
  replaceSession(projects, { ...session.get(), projectId, openToken })
}

function replaceSession(projects: TokenCloser, next: ChatPdSession): void {
  const { openToken } = session.get()
  session.change(() => next)
  if (openToken !== next.openToken) closeProjectToken(projects, openToken)
}

/** Begins work in the room. Returns whether it has become void: ask after every await, and then do nothing more. */
export function beginChatPdWork(): () => boolean {
  const work = works.begin()
  return () => works.isStale(work)
}

export function useChatPdSession(): ChatPdSession
export function useChatPdSession<Part>(select: (session: ChatPdSession) => Part): Part
export function useChatPdSession(select: (session: ChatPdSession) => unknown = (whole) => whole): unknown {
  return useStore(session.shown, select)
}

export const isChatPdBusy = ({ phase }: Pick<ChatPdSession, 'phase'>): boolean =>
  phase === 'writing' || phase === 'assembling'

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
