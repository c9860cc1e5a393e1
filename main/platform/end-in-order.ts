import { type Timers, withinLimit } from '../../common/races.ts'

const closingLimitMs = 3_000
const stepsLimitMs = 8_000

/**
 * The end of the application. Windows and steps have a limit each, so that a browser that hangs doesn't keep from the disk
 * what is unsaved; a step that fails doesn't keep the others from running.
 */
export async function endInOrder(
  timers: Timers,
  closeWindows: () => Promise<unknown>,
  steps: readonly (() => void | Promise<void>)[],
): Promise<void> {
  await withinLimit(Promise.resolve().then(closeWindows), closingLimitMs, undefined, timers).catch(ignore)
  const run = async () => {
    for (const step of steps) await Promise.resolve().then(step).catch(ignore)
  }
  await withinLimit(run(), stepsLimitMs, undefined, timers)
}

/** Nobody is left to be told. */
const ignore = () => undefined
