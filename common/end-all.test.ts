/*
 * Checks that a throwing callback neither stops the ones after it nor keeps its error from the
 * caller.
 */
import { expect, it } from 'vitest'
import { endAll } from './end-all.ts'

it('ends everything, whatever fails on the way', () => {
  const ended: string[] = []
  const broken = () => {
    throw new Error('gone already')
  }
  expect(() => endAll([broken, () => ended.push('b'), broken, () => ended.push('d')])).toThrow('gone already')
  expect(ended).toEqual(['b', 'd'])
})
