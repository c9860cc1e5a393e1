/*
 * Answers JSON-RPC messages that the agent posts to a loopback address. The first request for the
 * address starts the server; from then on each message passes the checks of path, host, HTTP
 * method and body before its JSON-RPC method decides the answer. Most answers are a single JSON
 * body, but a tool call holds an event stream open until the `call` option settles. A cancellation
 * arrives in a different request, so running calls are kept in a shared map where it can find
 * their abort controllers.
 */
import { randomBytes } from 'node:crypto'
import type { IncomingMessage, ServerResponse } from 'node:http'
import {
  type AgentToolName,
  isAppToolName,
  type ToolReply,
  toolServerName,
} from '../../../common/assistant/app-tools.ts'
import { messageOf } from '../../../common/error-message.ts'
import { type JsonRecord, recordOf, textOrNull } from '../../../common/json-fields.ts'
import { SingleFlight, type Timers } from '../../../common/races.ts'
import { type LoopbackServer, startLoopbackServer } from '../../platform/guarded.ts'
import { isFromThisComputer, readToolRequest, sendError, sendResult, threadOfPath } from './tool-request.ts'
import { appToolSchemas } from './tool-schemas.ts'

/**
 * The application's tools, as the agent reaches them: the Model Context Protocol over HTTP on this computer alone. The
 * path is a secret that only the agent is told; it names the conversation that the agent works for.
 */
export interface ToolServer {
  /** The address with "{threadId}" in it; null when the server can't start. The next call tries again. */
  urlTemplate(): Promise<string | null>
  close(): void
}

export interface ToolServerOptions {
  /** Carries a call out. The signal tells that nobody waits for its reply any more. */
  readonly call: (threadId: string, name: AgentToolName, args: JsonRecord, signal: AbortSignal) => Promise<ToolReply>
  readonly version: string
  readonly timers: Timers
  readonly log: (message: string, data?: unknown) => void
}

/**
 * Used only when the client names no version of its own.
 */
const protocolVersion = '2025-06-18'
const keepAliveMs = 15_000

export function createToolServer({ call, version, timers, log }: ToolServerOptions): ToolServer {
  // Drawn once for each created server, so the path stays the same if the server is closed and
  // started again.
  const secretPath = `/mcp/${randomBytes(32).toString('hex')}/`
  const starting = new SingleFlight<LoopbackServer | null>()
  const pending = new Map<string, AbortController>()
  let server: LoopbackServer | null = null

  // Ids may repeat between conversations, so the thread is part of the key. JSON keeps the number
  // 2 and the string "2" apart, and a cancellation must therefore give the id in the same type.
  const keyOf = (threadId: string, id: unknown) => `${threadId}\0${JSON.stringify(id)}`

  // An unknown name gets a plain JSON error, which is possible only before the stream begins.
  // After that the status is sent, and a failure can travel only as a result with isError.
  const callTool = async (threadId: string, id: unknown, params: JsonRecord, response: ServerResponse) => {
    const { name } = params
    if (!isAppToolName(name)) {
      sendError(response, 200, id, -32602, `unknown_tool:${textOrNull(name) ?? ''}`)
      return
    }
    response.writeHead(200, {
      'Content-Type': 'text/event-stream',
      'Cache-Control': 'no-cache',
      Connection: 'keep-alive',
    })
    // Writing at once sends the headers before the tool has finished. Lines that begin with a
    // colon are comments in an event stream, and clients skip them.
    response.write(': open\n\n')
    const abort = new AbortController()
    const key = keyOf(threadId, id)
    pending.set(key, abort)
    // 'close' also follows a response that ended normally; only one that was cut off has to abort
    // the call.
    response.once('close', () => response.writableFinished || abort.abort())
    const keepAlive = timers.every(keepAliveMs, () => response.write(': keepalive\n\n'))
    // A rejection becomes an error reply, so the timer is still cancelled and the entry removed
    // below.
    const reply = await call(threadId, name, recordOf(params.arguments), abort.signal).catch(
      (error: unknown): ToolReply => ({ text: `앱 도구가 막혔어요 — ${messageOf(error)}`, isError: true }),
    )
    keepAlive.cancel()
    // A later call with the same key may have taken the place, and its controller must stay.
    if (pending.get(key) === abort) pending.delete(key)
    if (abort.signal.aborted || response.writableEnded) {
      response.end()
      return
    }
    const result = { content: [{ type: 'text', text: reply.text }], ...(reply.isError && { isError: true }) }
    // JSON escapes line breaks, so even a reply of several lines fits the single data line that
    // the event has.
    response.end(`event: message\ndata: ${JSON.stringify({ jsonrpc: '2.0', id, result })}\n\n`)
  }

  // The body is read last, so a request with a wrong path, host or method is turned away without
  // it.
  const answer = async (request: IncomingMessage, response: ServerResponse) => {
    const threadId = threadOfPath(request.url, secretPath)
    if (threadId === null) return void response.writeHead(404).end()
    if (!isFromThisComputer(request, server?.port ?? 0)) return void response.writeHead(403).end()
    if (request.method !== 'POST') return void response.writeHead(405, { Allow: 'POST' }).end()
    const message = await readToolRequest(request, response)
    if (!message) return
    const { method, id } = message
    const params = recordOf(message.params)
    if (method === 'notifications/cancelled' && params.requestId !== undefined) {
      pending.get(keyOf(threadId, params.requestId))?.abort()
    }
    // Without an id there is nobody to reply to. An id of null still counts as one.
    if (typeof method !== 'string' || method === 'notifications/cancelled' || id === undefined) {
      return void response.writeHead(202).end()
    }
    if (method === 'initialize') {
      sendResult(response, id, {
        protocolVersion: textOrNull(params.protocolVersion) ?? protocolVersion,
        capabilities: { tools: { listChanged: false } },
        serverInfo: { name: toolServerName, version },
      })
    } else if (method === 'ping') sendResult(response, id, {})
    else if (method === 'tools/list') sendResult(response, id, { tools: appToolSchemas })
    else if (method === 'tools/call') await callTool(threadId, id, params, response)
    else sendError(response, 200, id, -32601, `method_not_found:${method}`)
  }

  const answerGuarded = async (request: IncomingMessage, response: ServerResponse) => {
    try {
      await answer(request, response)
    } catch (error) {
      log('도구 요청 처리 실패', messageOf(error).slice(0, 200))
      // Once a stream has begun its status can't change, so it is merely ended.
      if (!response.headersSent) response.writeHead(500)
      response.end()
    }
  }

  const start = async () => {
    try {
      server = await startLoopbackServer({ answer: answerGuarded })
      return server
    } catch (error) {
      log('도구 서버를 못 띄움', messageOf(error).slice(0, 200))
      return null
    }
  }

  return {
    urlTemplate: async () => {
      // Callers that arrive during a start share it through `starting`. A failed start leaves
      // `server` null.
      const running = server ?? (await starting.run(start))
      return running && `http://127.0.0.1:${running.port}${secretPath}{threadId}`
    },
    close: () => {
      server?.close(true)
      server = null
    },
  }
}
