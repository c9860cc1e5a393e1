// @vitest-environment happy-dom
import { act } from 'react'
import { expect, it } from 'vitest'
import { reviewPd } from '../../../../common/staff/desk-roles.ts'
import { ConfirmProvider } from '../../../kit/dialogs/confirm.tsx'
import { findByText, press } from '../../../kit/mount-for-test.tsx'
import { openDeskForTests } from '../../../office/shell/desk-for-tests.tsx'
import { reviewRemakeMode, reviewVoiceId } from './review-settings.ts'
import { ReviewStageProgress } from './stage-progress.tsx'

it.each([
  ['vary', 'clone:a', '대사 정리 중', false],
  ['vary', 'clone:a', '대본 쓰는 중', true],
  ['copy', 'clone:a', '음성 3/40', false],
  ['copy', 'fish-voice', '음성 3/40', true],
] as const)(
  'says of a stop that money is spent only where it is: %s, %s, %s',
  async (mode, voice, procDetail, isPaid) => {
    reviewRemakeMode.set(mode)
    reviewVoiceId.set(voice)
    const desk = await openDeskForTests(
      reviewPd,
      (shown) => (
        <ConfirmProvider>{shown.desk.work.stage === 'making' && <ReviewStageProgress {...shown} />}</ConfirmProvider>
      ),
      {},
    )
    await act(async () => {
      void desk.context.runs.call({ owner: reviewPd, job: 'longform_execute', send: () => new Promise(() => {}) })
      desk.context.patch(reviewPd, { stage: 'making', procDetail })
    })
    await press(findByText('button', '중지하기'))
    expect(document.body.textContent?.includes('이미 결제됐어요')).toBe(isPaid)
    await press(findByText('button', '계속 만들기'))
    await desk.close()
  },
)
