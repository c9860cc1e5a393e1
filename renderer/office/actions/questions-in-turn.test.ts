import { expect, it } from 'vitest'
import { createStore } from '../../../common/store.ts'
import { type Audience, questionsInTurn } from './questions-in-turn.ts'

it('keeps questions for a user who is away, asks one after the other, and none twice at once', async () => {
  const audience = createStore<Audience>('away')
  const open: { readonly title: string; readonly answer: (agreed: boolean) => void }[] = []
  const confirm = questionsInTurn(audience)(
    ({ title }: { readonly title: string }) => new Promise<boolean>((answer) => open.push({ title, answer })),
    false,
  )
  const settled = () => new Promise(setImmediate)
  const answers = ['첫째', '둘째', '첫째'].map((title) => confirm({ title }))
  await settled()
  expect([open, await answers[2]]).toEqual([[], false])
  audience.set('here')
  await settled()
  expect(open.map(({ title }) => title)).toEqual(['첫째'])
  open[0]?.answer(true)
  await settled()
  expect(open.map(({ title }) => title)).toEqual(['첫째', '둘째'])
  open[1]?.answer(true)
  expect(await Promise.all(answers)).toEqual([true, true, false])
  audience.set('gone')
  expect(await confirm({ title: '첫째' })).toBe(false)
})
