// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { mountForTest } from '../kit/mount-for-test.tsx'
import { useLoadedOrFailed } from './use-loaded-or-failed.ts'

/**
 * Counts the loads: the first fails and later ones succeed.
 */
let asked = 0
const load = async () => {
  asked += 1
  if (asked === 1) throw new Error('연결이 끊겼어요')
  return '배우'
}

function Shown({ occasion }: { readonly occasion: unknown }) {
  const { value, error } = useLoadedOrFailed(load, occasion)
  return value ?? error
}

test('what couldn’t be loaded is asked for again once the server has answered something else', async () => {
  const page = await mountForTest(<Shown occasion={null} />)
  expect(page.container.textContent).toBe('연결이 끊겼어요')
  // The failure makes the hook listen to the occasion, so a changed one starts a second load.
  await page.render(<Shown occasion="records" />)
  expect(page.container.textContent).toBe('배우')
  await page.render(<Shown occasion="newer records" />)
  // Two and not three: once a value is there, a new occasion no longer causes a load.
  expect(asked).toBe(2)
  await page.unmount()
})
