const waitOverrunFactor = 1.6

/** What is left of a wait, as far as earlier ones tell; null when nothing is expected. */
export function remainingWaitText(elapsedSec: number, expectedSec: number): string | null {
  if (!expectedSec) return null
  if (elapsedSec >= waitOverrunFactor * expectedSec) return '예상보다 길어지고 있어요'
  const left = expectedSec - elapsedSec
  return left <= 5 ? '거의 다 됐어요' : formatWaitLeft(Math.round(left))
}

function formatWaitLeft(seconds: number): string {
  const parts = [Math.floor(seconds / 60) && `${Math.floor(seconds / 60)}분`, seconds % 60 && `${seconds % 60}초`]
  return parts.filter(Boolean).join(' ')
}

/** "보통 50초", "보통 10분" */
export function typicalWaitLabel(seconds: number): string {
  return seconds < 60 ? `보통 ${Math.round(seconds / 10) * 10}초` : `보통 ${Math.round(seconds / 60)}분`
}
