import type { DevtoolsPipe } from './devtools-pipe.ts'

/**
 * The shell's own extension, run from outside: it alone can create a window that stays out of sight, place it and zoom
 * it like the browser's own zoom.
 */
export class WindowWorker {
  readonly #devtools: DevtoolsPipe
  readonly #session: string

  private constructor(devtools: DevtoolsPipe, session: string) {
    this.#devtools = devtools
    this.#session = session
  }

  static async load(devtools: DevtoolsPipe, extensionFolder: string): Promise<WindowWorker> {
    const { id } = await devtools.send('Extensions.loadUnpacked', { path: extensionFolder })
    const targetId = await workerTarget(devtools, String(id))
    const { sessionId } = await devtools.send('Target.attachToTarget', { targetId, flatten: true })
    const worker = new WindowWorker(devtools, String(sessionId))
    // The worker exists a moment before its programming interface does.
    while (!(await worker.run('return typeof chrome === "object" && !!chrome.windows'))) await pause(3)
    return worker
  }

  /** Runs the body of an asynchronous function with one JSON argument named `input`. */
  async run(body: string, input: unknown = null): Promise<unknown> {
    const answer = await this.#devtools.send(
      'Runtime.evaluate',
      {
        expression: `(async (input) => { ${body} })(${JSON.stringify(input)})`,
        awaitPromise: true,
        returnByValue: true,
      },
      this.#session,
    )
    return evaluationValue(answer)
  }
}

/** What `Runtime.evaluate` gave, or the failure inside the page as an error. */
export function evaluationValue(answer: Readonly<Record<string, unknown>>): unknown {
  const failure = answer.exceptionDetails as { readonly exception?: { readonly description?: string } } | undefined
  if (failure) throw new Error(failure.exception?.description ?? 'the page failed')
  return (answer.result as { readonly value?: unknown }).value
}

export function pause(delayMs: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, delayMs))
}

export interface TargetInfo {
  readonly targetId: string
  readonly type: string
  readonly url: string
  readonly openerId?: string
}

async function workerTarget(devtools: DevtoolsPipe, extensionId: string): Promise<string> {
  for (;;) {
    const { targetInfos } = await devtools.send('Target.getTargets')
    const worker = (targetInfos as readonly TargetInfo[]).find(
      (target) => target.type === 'service_worker' && target.url.includes(extensionId),
    )
    if (worker) return worker.targetId
    await pause(3)
  }
}
