// @vitest-environment happy-dom
import { afterEach, expect, it } from 'vitest'
import { dropStraySecondPresses } from './second-press.ts'

afterEach(() => document.body.replaceChildren())

it('presses no button that a double click brought under the pointer', () => {
  const pressed: string[] = []
  const [first, second] = ['첫째', '둘째'].map((name) => {
    const button = document.createElement('button')
    button.addEventListener('click', () => pressed.push(name))
    document.body.append(button)
    return button
  })
  const end = dropStraySecondPresses(document)
  const click = (button: HTMLElement | undefined, clientX: number, detail = 1) =>
    button?.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true, detail, clientX }))
  click(first, 10)
  click(second, 10, 2)
  click(second, 10, 3)
  click(first, 40)
  click(first, 40, 2)
  click(second, 90)
  click(first, 90, 0)
  click(first, 90)
  expect(pressed).toEqual(['첫째', '첫째', '첫째', '둘째', '첫째', '첫째'])
  end()
})

it('lets the click through that a label hands to its field', () => {
  document.body.innerHTML = '<label for="box">글</label><input id="box" type="checkbox">'
  const [label, box] = [document.querySelector('label'), document.querySelector('input')]
  const end = dropStraySecondPresses(document)
  const click = () => new MouseEvent('click', { bubbles: true, cancelable: true, detail: 1, clientX: 10 })
  const passes = [label, box, label, box].map((element) => element?.dispatchEvent(click()))
  expect(passes).toEqual([true, true, true, true])
  end()
})
