/*
 * Checks that reactions close in time become one entry, even across the cut between two parts.
 */
import { expect, it } from 'vitest'
import { findSurprises } from './surprises.ts'

it('joins what belongs to one moment and lists the strongest first, also where the film is read in parts', async () => {
  const quiet = Array.from({ length: 498 }, (_, second) => `0:0${second % 5} and so on`)
  const list = await findSurprises(
    [...quiet, '0:10 wow', '0:13 and then', '0:16 so good', '0:20 amazing', '0:24 crazy', '1:02:05 oh my god'].join(
      '\r\n',
    ),
  )
  expect(list.split('\n').slice(1, -1)).toEqual([
    '- 00:10 「wow so good amazing」',
    '- 62:05 「oh my god」',
    '- 00:24 「crazy」',
  ])
  expect(await findSurprises('no time here wow')).toBe('')
})
