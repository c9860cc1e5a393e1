// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import { createHandDrivenTimers } from '../../../common/hand-driven-timers.ts'
import { createStore } from '../../../common/store.ts'
import { enterAccount, registerAccountReset } from '../account/account-resets.ts'
import { type SaveOutcome, Saver } from './saver.ts'
import { unsavedWork } from './unsaved-work.tsx'
import { unsentSince } from './unsent-work.ts'

/** A text that saves itself, and a disk that answers as the test says. */
function openText(first: SaveOutcome = 'stored', unsentAs?: () => string) {
  const text = createStore('')
  const disk = { outcome: first, has: [] as string[], answer: Promise.resolve() as Promise<unknown> }
  const timers = createHandDrivenTimers()
  const saver = new Saver({
    timers,
    what: '글',
    ...(unsentAs && { unsentAs }),
    work: () => text.get() || null,
    send: async (work: string) => {
      if (disk.outcome === 'stored') disk.has.push(work)
      await disk.answer
      return disk.outcome
    },
  })
  const leave = text.subscribe(() => saver.changed())
  return { text, disk, timers, saver, leave }
}

it('puts away what an account has typed before anything is emptied, whatever was loaded first', () => {
  const emptied = createStore('')
  registerAccountReset('a-text', () => emptied.set(''))
  const { text, disk, leave } = openText()
  registerAccountReset('a-text', text.reset)
  text.set('마지막 글자')
  enterAccount('user-next')
  expect(disk.has).toEqual(['마지막 글자'])
  registerAccountReset('a-text', () => {})
  enterAccount('signed-out')
  leave()
})

it('names nothing to the next account that the disk has not answered to the one before', async () => {
  const { text, disk, timers, leave } = openText()
  disk.answer = new Promise(() => {})
  text.set('마지막 글자')
  enterAccount('user-next')
  await timers.advance(10_000)
  expect(unsavedWork.get().size).toBe(0)
  enterAccount('signed-out')
  leave()
})

it.each([
  ['later', 1, '둘'],
  ['never', 0, undefined],
] as const)(
  'goes on with work that its desk has let go of, unless it is refused for good: %s',
  async (first, named, kept) => {
    const { text, disk, timers, saver, leave } = openText(first)
    text.set('둘')
    void saver.letGo()
    leave()
    text.set('셋')
    await timers.advance(1_000)
    expect(unsavedWork.get().size).toBe(named)
    disk.outcome = 'stored'
    for (const { retry } of unsavedWork.get().values()) retry()
    await timers.advance(1_000)
    expect([disk.has[0], disk.has.length, unsavedWork.get().size]).toEqual([kept, named, 0])
  },
)

it('goes on sending what was refused though its desk has nothing more to save', async () => {
  const { text, disk, timers, saver, leave } = openText('later')
  text.set('하나')
  await timers.advance(1_000)
  text.set('')
  disk.outcome = 'stored'
  expect(await saver.save()).toBe(true)
  expect([disk.has, unsavedWork.get().size]).toEqual([['하나'], 0])
  saver.drop()
  leave()
})

it('waits for the newest answer where a text is changed there and back while its first save is under way', async () => {
  const { text, disk, saver, leave } = openText('later')
  const answers = [1, 2, 3].map(() => Promise.withResolvers<unknown>())
  const savings = answers.map((answer, turn) => {
    disk.answer = answer.promise
    text.set(turn === 1 ? '둘' : '하나')
    return saver.save()
  })
  for (const answer of answers) answer.resolve(null)
  expect(await Promise.all(savings)).toEqual([false, false, false])
  saver.drop()
  leave()
})

it('leaves the account what it has typed last, though the next one has signed in already', () => {
  const { text, timers, leave } = openText('never', () => 'last-words')
  text.set('하나 둘')
  enterAccount('user-next')
  expect(unsentSince('last-words', timers.now() - 1)).toBe('하나 둘')
  enterAccount('signed-out')
  leave()
})

it('leaves the next page what nobody has taken, and nothing of what is stored', async () => {
  const { text, disk, timers, saver, leave } = openText('later', () => 'a-text')
  text.set('하나')
  await timers.advance(100)
  text.set('하나 둘')
  await timers.advance(1_000)
  expect(unsentSince('a-text', timers.now() - 2_000)).toBe('하나 둘')
  expect(unsentSince('a-text', timers.now())).toBeNull()
  disk.outcome = 'stored'
  await saver.save()
  // Something beside the text changed.
  saver.changed()
  await timers.advance(1_000)
  expect(unsentSince('a-text', 0)).toBeNull()
  saver.drop()
  leave()
})
