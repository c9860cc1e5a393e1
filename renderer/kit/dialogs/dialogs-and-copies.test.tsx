// @vitest-environment happy-dom
import { afterEach, expect, it, vi } from 'vitest'
import { CopyButton } from '../copy-button.tsx'
import { findByText, type MountedForTest, mountForTest, press, pressKey, typeInto } from '../mount-for-test.tsx'
import { PromptProvider, usePrompt } from './prompt.tsx'

/**
 * Each test must set this before it ends, or `afterEach` unmounts the tree of the test before.
 */
let mounted: MountedForTest
afterEach(() => mounted.unmount())

it('marks only the text that is on the clipboard', async () => {
  const write = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue()
  mounted = await mountForTest(
    <>
      <CopyButton text="하나" />
      <CopyButton text="둘" label="제목 복사" />
    </>,
  )
  await press(findByText('button', '복사'))
  await press(findByText('button', '제목 복사'))
  expect(write.mock.calls).toEqual([['하나'], ['둘']])
  // The second copy puts the first button back to its own label, so only the last one pressed
  // shows the mark.
  expect(mounted.container.textContent).toBe('복사복사됨 ✓')
})

/**
 * Filled only when a prompt's promise resolves, in the order of the answers.
 */
const answers: (string | null)[] = []

function Renaming() {
  const prompt = usePrompt()
  const ask = async () => answers.push(await prompt({ title: '새 이름', initial: '옛 이름' }))
  return (
    <button type="button" onClick={() => void ask()}>
      바꾸기
    </button>
  )
}

// The field starts with the old name, so getting '' shows that a cleared field doesn't fall back
// to `initial`. Escape then gives null.
it('asks for a text, and tells an empty one from none', async () => {
  mounted = await mountForTest(
    <PromptProvider>
      <Renaming />
    </PromptProvider>,
  )
  await press(findByText('button', '바꾸기'))
  await typeInto(findByText('input', '새 이름'), '')
  await press(findByText('button', '확인'))
  await press(findByText('button', '바꾸기'))
  await pressKey('Escape')
  expect(answers).toEqual(['', null])
})
