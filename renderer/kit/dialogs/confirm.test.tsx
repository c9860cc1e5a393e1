// @vitest-environment happy-dom
import { useState } from 'react'
import { afterEach, describe, expect, it, vi } from 'vitest'
import { findByText, type MountedForTest, mountForTest, press, pressKey } from '../mount-for-test.tsx'
import { type Confirm, ConfirmProvider, useConfirm } from './confirm.tsx'
import { ModalLayer } from './modal-layer.tsx'

let mounted: MountedForTest | null = null
/**
 * Until a first screen has mounted, asking rejects instead of leaving a promise that never
 * settles.
 */
let confirm: Confirm = () => Promise.reject(new Error('not mounted'))

/**
 * Passes the hook's function out to the tests. Its button is the place to which focus should
 * return once a dialog closes.
 */
function Screen() {
  confirm = useConfirm()
  return <button type="button">opener</button>
}

/** Its button becomes what was chosen. */
function Choice() {
  const [step, setStep] = useState<'open' | 'choosing' | 'chosen'>('open')
  // Goes from 'open' through 'choosing' to 'chosen'. The last button sits in a paragraph so that
  // React creates a new element instead of reusing the opener's; the opener is then gone from the
  // page and can't take the focus back.
  return (
    <div>
      {step === 'chosen' ? (
        <p>
          <button type="button">바꾸기</button>
        </p>
      ) : (
        <button type="button" onClick={() => setStep('choosing')}>
          고르기
        </button>
      )}
      {step === 'choosing' && (
        <ModalLayer onClose={() => setStep('open')}>
          <button type="button" onClick={() => setStep('chosen')}>
            이것
          </button>
        </ModalLayer>
      )}
    </div>
  )
}

async function mountScreen(beside?: React.ReactNode) {
  mounted = await mountForTest(
    <ConfirmProvider>
      <Screen />
      {beside}
    </ConfirmProvider>,
  )
  // Focus is set only where the screen stands alone. A test that puts something beside it handles
  // the focus itself.
  if (!beside) findByText('button', 'opener').focus()
}

/**
 * Collects the answers in a list, so `[]` means that the question is still open. Awaiting `act`
 * lets the dialog render and lets an immediate refusal arrive before the list is looked at.
 */
async function ask(title: string) {
  const answers: boolean[] = []
  const { act } = await import('react')
  await act(async () => void confirm({ title }).then((answer) => answers.push(answer)))
  return answers
}

afterEach(async () => {
  // Optional, because a test may already have unmounted the tree and cleared `mounted`.
  await mounted?.unmount()
  mounted = null
})

describe('the confirm dialog', () => {
  it('answers true only to the confirming button', async () => {
    await mountScreen()
    const first = await ask('지울까요?')
    // Focus starts on the cancelling button, so pressing Enter straight away doesn't confirm.
    expect(document.activeElement).toBe(findByText('button', '취소'))
    await press(findByText('button', '확인'))
    expect(first).toEqual([true])
    expect(document.activeElement).toBe(findByText('button', 'opener'))

    const second = await ask('지울까요?')
    await press(findByText('button', '취소'))
    expect(second).toEqual([false])
  })

  it('refuses a second question and keeps the first open', async () => {
    await mountScreen()
    const first = await ask('첫째')
    // The second question gets false at once while the first promise stays pending, unlike the
    // choice dialog, where the newer question wins.
    expect(await ask('둘째')).toEqual([false])
    expect(first).toEqual([])
    await press(findByText('button', '확인'))
    expect(first).toEqual([true])
  })

  it('takes Escape from the dialog under it, and answers when its provider goes', async () => {
    const closeSheet = vi.fn()
    const otherHandler = vi.fn()
    // Added before any dialog mounts. Listeners on one target and phase run in the order they were
    // added, so this one stays uncalled only if the key is stopped earlier on its way.
    window.addEventListener('keydown', otherHandler)
    await mountScreen(
      <ModalLayer label="sheet" onClose={closeSheet}>
        <button type="button">inside</button>
      </ModalLayer>,
    )
    const answer = await ask('지울까요?')
    // Two layers are open here. The first Escape must close only the upper one and return the
    // focus into the sheet; the second then reaches the sheet.
    await pressKey('Escape')
    expect(answer).toEqual([false])
    expect(closeSheet).not.toHaveBeenCalled()
    expect(otherHandler).not.toHaveBeenCalled()
    expect(document.activeElement).toBe(findByText('button', 'inside'))
    await pressKey('Escape')
    expect(closeSheet).toHaveBeenCalledOnce()
    window.removeEventListener('keydown', otherHandler)

    const abandoned = await ask('지울까요?')
    await mounted?.unmount()
    // Cleared so that the cleanup after the test doesn't unmount the same tree again.
    mounted = null
    expect(abandoned).toEqual([false])
  })

  it('goes on where its opener stood, when that has become what was chosen', async () => {
    await mountScreen(<Choice />)
    findByText('button', '고르기').focus()
    await press(findByText('button', '고르기'))
    await press(findByText('button', '이것'))
    expect(document.activeElement).toBe(findByText('button', '바꾸기'))
  })

  it('keeps Tab inside', async () => {
    await mountScreen()
    await ask('지울까요?')
    // Cancel is the first button and confirm the last, so Shift+Tab from cancel wraps round to
    // confirm, and Tab from there wraps back.
    await pressKey('Tab', { shiftKey: true })
    expect(document.activeElement).toBe(findByText('button', '확인'))
    await pressKey('Tab')
    expect(document.activeElement).toBe(findByText('button', '취소'))
    // Moves the focus out of the dialog by script; the next Tab has to bring it back to the first
    // button.
    findByText('button', 'opener').focus()
    await pressKey('Tab')
    expect(document.activeElement).toBe(findByText('button', '취소'))
  })

  it('closes on a press on the backdrop, not on one that began inside', async () => {
    await mountScreen()
    const answer = await ask('지울까요?')
    const box = document.querySelector('[role=alertdialog]')
    // `detail` is the click count a browser puts on mouse events: 1 for a single press, 2 for the
    // second press of a double click.
    const pressAt = async (element: Element | null | undefined, detail: number) => {
      const { act } = await import('react')
      const press = new MouseEvent('mousedown', { bubbles: true, cancelable: true, detail })
      await act(async () => element?.dispatchEvent(press))
    }
    // The box is the target here, so the event also bubbles through the backdrop, which must not
    // take it for a press of its own.
    await pressAt(box, 1)
    // The end of the double click that opened it.
    await pressAt(box?.parentElement, 2)
    expect(answer).toEqual([])
    await pressAt(box?.parentElement, 1)
    expect(answer).toEqual([false])
  })
})
