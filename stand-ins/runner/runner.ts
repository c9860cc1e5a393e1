import { isRecord, type JsonRecord, parseJson, recordOf, textOrNull } from '../../common/json-fields.ts'
import { LineReader } from '../../main/runner/line-reader.ts'
import { type AnswerFaults, missingFiles, sufferFaults } from './faults.ts'
import { findMethod } from './methods.ts'
import { registerWork } from './running-work.ts'
import { RunnerFault, Work } from './work.ts'

/** The stand-in runner: one request a line on standard input, one answer or piece of news a line on standard output. */

function send(message: JsonRecord, faults?: AnswerFaults): void {
  const line = Buffer.from(`${JSON.stringify(message)}\n`)
  const cut = faults?.split ? line.findIndex((byte) => byte >= 0x80) + 1 : 0
  if (cut === 0) {
    process.stdout.write(line)
    return
  }
  process.stdout.write(line.subarray(0, cut))
  // Nothing else may come between the two pieces.
  Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 30)
  process.stdout.write(line.subarray(cut))
}

async function serve(request: JsonRecord): Promise<void> {
  const id = request.id ?? null
  const method = String(request.method)
  const params = recordOf(request.params)
  const work = new Work(method, textOrNull(params.run_token), send)
  const done = registerWork(work)
  try {
    const handler = await findMethod(method)
    if (!handler) throw new RunnerFault(-32601, `Method not found: ${method}`)
    const missing = request.bundle_check === true ? missingFiles() : []
    if (missing.length > 0) throw new RunnerFault(-32051, 'bundle damaged', { phase: 'precheck', missing })
    const faults = await sufferFaults(method, work)
    const result = await handler(params, work)
    work.signal.throwIfAborted()
    send({ jsonrpc: '2.0', id, result: fillUp(result, faults.megabytes) ?? null }, faults)
  } catch (error) {
    send({ jsonrpc: '2.0', id, error: describeFailure(work.signal.aborted ? work.signal.reason : error) })
  } finally {
    done()
  }
}

function fillUp(result: unknown, megabytes: number): unknown {
  return megabytes > 0 ? { ...recordOf(result), filler: '가'.repeat((megabytes * 1024 * 1024) / 3) } : result
}

function describeFailure(error: unknown): JsonRecord {
  if (error instanceof RunnerFault) return { code: error.code, message: error.message, data: error.data }
  console.error(error)
  return { code: -32000, message: error instanceof Error ? error.message : String(error) }
}

const input = new LineReader((line) => {
  const request = parseJson(line)
  if (isRecord(request)) void serve(request)
  else send({ jsonrpc: '2.0', id: null, error: { code: -32700, message: 'Parse error' } })
})
process.stdin.on('data', (chunk: Uint8Array) => input.push(chunk))
// The application is gone.
process.stdin.on('end', () => process.exit(0))
