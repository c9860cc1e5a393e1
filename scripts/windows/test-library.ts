/*
 * Collects a file's tests while it is being imported, then runs them in order when runTests is
 * called. Groups form a chain through their parents, and a test keeps the group that was current
 * when it was registered; its hooks are found along that chain. Judging is left to the expect
 * package, with polling built around it. The registered tests, the current group and the
 * remembered environment are shared by the whole module, so a process serves one test file.
 */
import { createRequire } from 'node:module'
import { setTimeout as pause } from 'node:timers/promises'
import { format } from 'node:util'

/**
 * Stands in for the test library inside the emulator, where that doesn't start. It has what the service's tests use; a test
 * that needs more says so by its error, and the word belongs here.
 */

type Step = () => unknown
type TestBody = (context: { readonly onTestFinished: (step: Step) => void }) => unknown

interface Suite {
  readonly parent: Suite | null
  readonly beforeAll: Step[]
  readonly beforeEach: Step[]
  readonly afterEach: Step[]
  /**
   * Set once the group's beforeAll steps have been begun, which happens at its first test and not
   * at registration.
   */
  started: boolean
}

interface Test {
  readonly name: string
  readonly suite: Suite
  readonly body: TestBody
}

const testLimitMs = 30_000
const pollLimitMs = 10_000
const tests: Test[] = []
const newSuite = (parent: Suite | null): Suite => {
  return { parent, beforeAll: [], beforeEach: [], afterEach: [], started: false }
}
let suite = newSuite(null)

export function refuse(message: string): never {
  throw new Error(message)
}

// —— Tests and groups ————————————————————————————————————————————————————————————————————————————————————————————

type Body = (...values: readonly never[]) => unknown
/** Options may stand before the function or after it. */
type Register = (name: string, one: unknown, other?: unknown) => void

const bodyOf = (one: unknown, other: unknown) => (typeof one === 'function' ? one : other) as Body
const leaveOut: Register = () => {}

/**
 * Fills the marks of a table's title: 'adds %i to %s' with the row [2, 'b'] becomes 'adds 2 to b',
 * and $size with { size: 3 } becomes 3. A key that the row lacks leaves its mark standing.
 */
function label(name: string, row: unknown, values: readonly unknown[]): string {
  const left = [...values]
  const printed = name.replace(/%[sdifjo]/g, (mark) => format(mark, left.shift()))
  return printed.replace(/\$(\w+)/g, (mark, key: string) => String(Reflect.get(Object(row), key) ?? mark))
}

const withForms = (register: Register) =>
  Object.assign(register, {
    skip: leaveOut,
    runIf: (condition: unknown) => (condition ? register : leaveOut),
    skipIf: (condition: unknown) => (condition ? leaveOut : register),
    each:
      (rows: readonly unknown[]): Register =>
      (name, one, other) => {
        for (const row of rows) {
          const values: readonly unknown[] = Array.isArray(row) ? row : [row]
          // The wrapper passes the row's values on and drops the test's context, so a body under
          // each can't use onTestFinished.
          register(label(name, row, values), () => Reflect.apply(bodyOf(one, other), undefined, values))
        }
      },
  })

export const it = withForms((name, one, other) => {
  tests.push({ name, suite, body: bodyOf(one, other) as TestBody })
})
export const test = it
/**
 * Runs the group's body at once, with the new group as the current one. The body has to register
 * without waiting: what it adds after an await would land in the outer group.
 */
export const describe = withForms((_name, one, other) => {
  const outer = suite
  suite = newSuite(outer)
  Reflect.apply(bodyOf(one, other), undefined, [])
  suite = outer
})
export const beforeAll = (step: Step) => void suite.beforeAll.push(step)
export const beforeEach = (step: Step) => void suite.beforeEach.push(step)
export const afterEach = (step: Step) => void suite.afterEach.push(step)
/** The process ends with its file, and with it everything that it started. */
export const afterAll = () => {}

/** Runs what the file has registered, one test after the other. */
export async function runTests(tell: (name: string, error?: unknown) => void): Promise<void> {
  for (const one of tests) tell(one.name, await failureOf(one))
}

/**
 * Gives the failure to report, or undefined for a test that passed. Steps before the test run from
 * the outermost group inwards, steps after it from the innermost outwards. A failure in
 * preparation skips the body, but the clean-up still runs in full.
 */
async function failureOf({ suite: own, body }: Test): Promise<unknown> {
  const suites: Suite[] = []
  for (let one: Suite | null = own; one; one = one.parent) suites.unshift(one)
  const last: Step[] = []
  const failures: unknown[] = []
  const attempt = async (step: Step) => {
    try {
      await step()
    } catch (error) {
      failures.push(error)
    }
  }
  await attempt(async () => {
    for (const one of suites.filter(({ started }) => !started)) {
      // Set before the steps run, so that they aren't repeated for the next test if one of them
      // throws.
      one.started = true
      for (const step of one.beforeAll) await step()
    }
    for (const step of suites.flatMap((one) => one.beforeEach)) await step()
    // The time starts with the body; hooks aren't limited. A body that loses the race is reported
    // but not stopped.
    const limit = pause(testLimitMs).then(() => refuse(`took longer than ${testLimitMs / 1_000} s`))
    await Promise.race([body({ onTestFinished: (step) => last.push(step) }), limit])
  })
  for (const step of last) await attempt(step)
  // Marks where the failures of the test and its onTestFinished steps end. With a lone EBUSY from
  // rmdir, the test passes if afterEach threw it and fails if the body did.
  const ownFailures = failures.length
  for (const step of suites.reverse().flatMap((one) => one.afterEach)) await attempt(step)
  return failures.find((failure, at) => at < ownFailures || !isStillOpen(failure))
}

/** A folder can't go while something in it is still open; all that tests leave is removed after the run. */
function isStillOpen(failure: unknown): boolean {
  // Object() lets the fields be read even when something other than an object was thrown.
  const { code, syscall } = Object(failure) as { readonly code?: string; readonly syscall?: string }
  return /^(ENOTEMPTY|EBUSY|EPERM)$/.test(code ?? '') && /^(rmdir|unlink|rm)$/.test(syscall ?? '')
}

// —— Expectations ————————————————————————————————————————————————————————————————————————————————————————————————

interface Words {
  (...values: readonly unknown[]): unknown
  readonly [word: string]: Words
}
type Expect = (value: unknown) => Words

/**
 * The variable has to hold an absolute path in the tools folder, from which the package is
 * resolved; otherwise the import of this module fails.
 */
const { expect: judge }: { readonly expect: Expect } = createRequire(process.env.TALLOWIN_CHECK_TOOLS ?? '')('expect')

/**
 * Tries at least once, then every 50 ms, and throws the last error when the time is over. The
 * limit is looked at only after a failure, so a check that never settles isn't cut short. An
 * undefined limit means the default of 10 s.
 */
async function until<Answer>(check: () => Answer, limitMs = pollLimitMs): Promise<Awaited<Answer>> {
  for (const end = Date.now() + limitMs; ; await pause(50)) {
    try {
      return await check()
    } catch (error) {
      if (Date.now() > end) throw error
    }
  }
}

/** `expect.poll(read).not.toBe(…)`: remembers the words, then tries them again until they hold. */
function poll(read: () => unknown, { timeout }: { readonly timeout?: number } = {}): unknown {
  // For poll(read).not.toBe(3), said grows to 'not', 'toBe' and the call brings [3]. Each try
  // reads a new value and walks the words again from a new expectation. The owner is kept because
  // a matcher has to be called on the object it was read from.
  const after = (said: readonly string[]): unknown =>
    new Proxy(() => {}, {
      get: (_target, word) => after([...said, String(word)]),
      apply: (_target, _this, values: readonly unknown[]) =>
        until(async () => {
          let words: unknown = judge(await read())
          let owner: unknown
          for (const word of said) {
            owner = words
            words = Reflect.get(Object(words), word)
          }
          await Reflect.apply(words as Words, owner, values)
        }, timeout),
    })
  return after([])
}

export const expect = Object.assign((value: unknown) => judge(value), judge, { poll, fail: refuse })

// —— The rest ————————————————————————————————————————————————————————————————————————————————————————————————————

const environment = new Map<string, string | undefined>()

function setVariable(name: string, value: string | undefined): void {
  // Assigning undefined would store the text 'undefined'.
  if (value === undefined) delete process.env[name]
  else process.env[name] = value
}

const known = {
  waitFor: (check: () => unknown, options: number | { readonly timeout?: number } = {}) =>
    until(check, typeof options === 'number' ? options : options.timeout),
  // The replacement stays until the process ends, for nothing here puts the old function back.
  spyOn: (owner: object, name: string) => ({
    mockImplementation: (body: unknown) => void Reflect.set(owner, name, body),
  }),
  stubEnv: (name: string, value: string | undefined) => {
    // Only the first value is remembered: with 1 stubbed to 2 and then 3, unstubbing gives 1
    // again. Asking with has also keeps a variable that wasn't set, whose undefined later removes
    // it.
    if (!environment.has(name)) environment.set(name, process.env[name])
    setVariable(name, value)
  },
  unstubAllEnvs: () => {
    for (const [name, value] of environment) setVariable(name, value)
    environment.clear()
  },
}

/**
 * A word that isn't in the table throws as soon as it is read, so a test can't go on with a
 * missing helper.
 */
export const vi = new Proxy(known, {
  get: (target, word) =>
    Reflect.get(target, word) ?? refuse(`vi.${String(word)} is not yet in scripts/windows/test-library.ts`),
})
