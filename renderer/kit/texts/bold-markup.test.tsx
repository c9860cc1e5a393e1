import { expect, it } from 'vitest'
import { renderBoldMarkup } from './bold-markup.tsx'

it('draws both kinds of emphasis bold and drops stray asterisks', () => {
  expect(renderBoldMarkup('a * b')).toEqual(['a  b'])
  const pieces = renderBoldMarkup('**하나** 그리고 *둘*')
  expect(pieces).toHaveLength(3)
  expect(pieces[1]).toBe(' 그리고 ')
  expect(pieces[2]).toMatchObject({ type: 'b', props: { children: '둘' } })
})
