/*
 * Answers an agent conversation protocol, with calls such as `thread/start` or `turn/steer`, out
 * of one table of methods. A call first waits until the stored threads and the models are loaded,
 * then its method is looked up by name. Thread records live in the store, running work in the
 * turns and their sessions, and the sign-in watch follows a login; the methods join these and
 * shape the answers. News of a changed thread goes out through `emit` only after the store has
 * taken the change.
 */
import { randomUUID } from 'node:crypto'
import path from 'node:path'
import { agentErrorCodes, type ClaudeStatus, modelIdPrefix } from '../../../common/assistant/agent-account.ts'
import type { ThreadView } from '../../../common/assistant/thread-records.ts'
import { type JsonRecord, recordOf, textOrNull, trimmedText } from '../../../common/json-fields.ts'
import { SingleFlight } from '../../../common/races.ts'
import { idle, type ThreadHead } from '../threads/thread-record.ts'
import { ThreadStore } from '../threads/thread-store.ts'
import { AgentProgram } from './agent-program.ts'
import { AgentRpcError, type BridgeOptions } from './bridge-options.ts'
import { SignInWatch } from './sign-in-watch.ts'
import { pageOfThreads } from './thread-list.ts'
import { askedEffort, Turns } from './turns.ts'

/** Conversations with the agent program: kept as files, worked on by one run of the program each. */
export interface AgentBridge {
  /** Fails with an `AgentRpcError` for what a caller may expect. */
  handle(method: string, params?: unknown): Promise<unknown>
  /** A turn runs, or is about to. */
  isWorking(): boolean
  close(): Promise<void>
}

/**
 * Longest wait for a live session to answer the usage question.
 */
const usageLimitMs = 20_000

type Method = (params: JsonRecord) => unknown

export function createBridge(options: BridgeOptions): AgentBridge {
  const { root, emit, timers, version } = options
  // A relative root would depend on the folder the process was started in, and the same
  // conversations would not be found again from another one.
  if (!path.isAbsolute(root)) throw new Error('bridge_root_absolute_required')
  const threads = new ThreadStore(path.join(root, 'threads'))
  const program = new AgentProgram(options)
  const turns = new Turns(options, threads, program)
  // The sessions belong to the turns. The bridge borrows them to pass on tool servers, to ask for
  // usage and to close them.
  const { sessions } = turns
  const signIn = new SignInWatch(options, program)
  // Ids of threads that were started, resumed or given a turn through this bridge. Kept in memory
  // only, so a new bridge begins with none, however many threads are stored.
  const loaded = new Set<string>()

  const loading = new SingleFlight<void>()
  let isLoaded = false
  /** A folder that doesn't open now may do so later: each call tries again. */
  const load = () =>
    loading.run(async () => {
      // A run that begins after a finished one must neither load again nor start a second
      // background update.
      if (isLoaded) return
      await Promise.all([threads.load(), program.loadModels()])
      // Set only when both loads have succeeded. If one rejects, this stays false and the next
      // call to `handle` loads again.
      isLoaded = true
      program.updateInBackground()
    })
  // Every call says so; until then nobody waits for it.
  load().catch(() => undefined)

  // Also called a second time after an update, to get the record as it is by then.
  const requireThread = ({ threadId }: JsonRecord): ThreadHead => {
    const thread = threads.get(threadId)
    if (!thread) throw new AgentRpcError(agentErrorCodes.badRequest, 'thread_not_found')
    return thread
  }
  // Takes out the session id, the rules and the archived flag, which callers don't get to see, and
  // puts the status that the turns know in place of the stored one, which was written as idle at
  // creation.
  const viewOf = (thread: ThreadHead): ThreadView => {
    const { sessionId: _session, developerInstructions: _rules, archived: _archived, ...shown } = thread
    return { ...shown, status: turns.statusOf(thread.id) }
  }
  // The running turn may already have a stored copy. That copy is dropped by its id and the live
  // one goes last: stored a and b, with b running, gives a and the live b.
  const withTurns = async (thread: ThreadHead): Promise<ThreadView> => {
    const stored = await threads.turns(thread.id)
    const running = turns.current(thread.id)
    const others = running ? stored.filter(({ id }) => id !== running.id) : stored
    return { ...viewOf(thread), turns: running ? [...others, running] : others }
  }
  // Thread times are whole seconds, rounded down: 1,999 ms gives 1.
  const seconds = () => Math.floor(timers.now() / 1_000)

  const methods: Readonly<Record<string, Method>> = {
    initialize: () => ({ userAgent: `brontel-claude/${version}`, platformFamily: process.platform }),
    'model/list': async () => ({ data: await program.listModels(), nextCursor: null }),

    'thread/start': async (params) => {
      sessions.takeMcpServers(params)
      // Comes before the thread is created, so that a refusal leaves no empty thread in the store.
      await program.requireSignIn()
      // Only a model with the prefix is taken over. `claude:sonnet` stays as it is, while a bare
      // `sonnet`, or none at all, becomes `claude:default`.
      const model = textOrNull(params.model)
      const thread = await threads.create({
        id: `claude-${randomUUID()}`,
        name: null,
        preview: '',
        createdAt: seconds(),
        updatedAt: seconds(),
        status: idle,
        cwd: textOrNull(params.cwd) || root,
        model: model?.startsWith(modelIdPrefix) ? model : `${modelIdPrefix}default`,
        modelProvider: 'claude',
        effort: askedEffort(params),
        ephemeral: false,
        sessionId: null,
        developerInstructions: textOrNull(params.developerInstructions),
        archived: false,
      })
      loaded.add(thread.id)
      const view = viewOf(thread)
      emit('thread/started', { thread: view })
      return { thread: view, model: thread.model, modelProvider: 'claude', cwd: thread.cwd }
    },
    'thread/resume': async (params) => {
      sessions.takeMcpServers(params)
      const { id, developerInstructions: known } = requireThread(params)
      const rules = textOrNull(params.developerInstructions)
      // Rules that are missing or not text leave the known ones in force; equal ones cause no
      // write.
      if (rules !== null && rules !== known) await threads.update(id, { developerInstructions: rules })
      const thread = requireThread(params)
      loaded.add(id)
      const { model, effort: reasoningEffort, cwd } = thread
      // Turns are included unless the caller declines them, the reverse of `thread/read`, where
      // they must be asked for.
      const view = params.excludeTurns === true ? viewOf(thread) : await withTurns(thread)
      return { thread: view, model, modelProvider: 'claude', reasoningEffort, cwd }
    },
    'thread/read': async (params) => {
      const thread = requireThread(params)
      return { thread: params.includeTurns === true ? await withTurns(thread) : viewOf(thread) }
    },
    'thread/list': (params) => {
      const { page, nextCursor } = pageOfThreads(threads.list(), params)
      return { data: page.map(viewOf), nextCursor }
    },
    'thread/loaded/list': () => ({ data: [...loaded] }),
    'thread/name/set': async (params) => {
      const { id: threadId } = requireThread(params)
      // A blank name clears the name: it is stored as null, and the event then has no `threadName`
      // at all.
      const name = trimmedText(params.name) || null
      await threads.update(threadId, { name })
      emit('thread/name/updated', { threadId, ...(name !== null && { threadName: name }) })
      return {}
    },
    'thread/archive': async (params) => {
      const { id: threadId } = requireThread(params)
      await threads.update(threadId, { archived: true })
      emit('thread/archived', { threadId })
      return {}
    },
    'thread/unarchive': async (params) => {
      const { id: threadId } = requireThread(params)
      await threads.update(threadId, { archived: false })
      emit('thread/unarchived', { threadId })
      return { thread: { ...viewOf(requireThread(params)), status: idle } }
    },
    'thread/delete': async (params) => {
      const { id: threadId } = requireThread(params)
      // The turns let go of the thread while its record still exists; only then is the record
      // removed.
      await turns.discard(threadId)
      await threads.remove(threadId)
      loaded.delete(threadId)
      emit('thread/deleted', { threadId })
      return {}
    },
    'thread/unsubscribe': ({ threadId }) => {
      // Works without looking the thread up, so an unknown id is no error. The stored conversation
      // stays untouched.
      loaded.delete(String(threadId))
      return {}
    },

    'turn/start': (params) => {
      sessions.takeMcpServers(params)
      const thread = requireThread(params)
      loaded.add(thread.id)
      return turns.start(thread, params)
    },
    'turn/steer': (params) => turns.steer(requireThread(params), params),
    'turn/interrupt': async (params) => {
      await turns.interrupt(requireThread(params).id, params.turnId)
      return {}
    },

    'claude/status': async ({ fresh }): Promise<ClaudeStatus> => {
      const {
        installed,
        signedIn,
        account,
        path: program_,
        source,
      } = await program.readStatus({
        fresh: fresh === true,
      })
      // `signedIn` may be null when it can't be told. That counts as not ready here, and the null
      // is passed on so that the caller can tell it from a plain no.
      return {
        ready: installed === true && signedIn === true,
        installed: installed === true,
        signedIn,
        account,
        path: program_,
        source,
        threads: threads.list().length,
      }
    },
    'claude/usage': ({ fresh }) =>
      program.readUsage(fresh === true, async () => {
        // Asks a session that is already running, if there is one. Null tells `readUsage` that no
        // live session gave an answer.
        const request = { subtype: 'get_usage', skip_behaviors: true }
        const answer = await sessions.anyLive()?.control(request, { timeoutMs: usageLimitMs })
        return answer?.ok ? answer.response : null
      }),
    'claude/install': () => program.install(),
    'claude/login': () => signIn.open(),
    'claude/logout': async () => {
      // Running turns work on the account that is about to be signed out, so they are stopped
      // first.
      await turns.stopAll()
      return { signedIn: await program.logout() }
    },
  }

  return {
    handle: async (method, params) => {
      if (!isLoaded) await load()
      // Looks at the table's own names only. Otherwise a method called `toString` would be found
      // on the prototype and run.
      const run = Object.hasOwn(methods, method) ? methods[method] : undefined
      if (!run) throw new AgentRpcError(agentErrorCodes.unknownMethod, `Method not found: ${method}`)
      return run(recordOf(params))
    },
    isWorking: () => turns.isWorking,
    close: async () => {
      // The order matters: turns end before the sessions they run in are closed, and the store is
      // flushed last, so that what the ending turns still record is written too.
      signIn.stop()
      await turns.close()
      await sessions.closeAll()
      await threads.flush()
    },
  }
}
