import { useRef, useState } from 'react'
import { type Confirm, useConfirm } from '../../kit/dialogs/confirm.tsx'

export type ForceQuitOutcome =
  { readonly kind: 'quit' } | { readonly kind: 'cancelled' } | { readonly kind: 'failed'; readonly message: string }

interface ForceQuitFlow {
  readonly confirm: Confirm
  readonly quit: () => Promise<{ readonly ok: boolean; readonly error?: string | null }>
  /** The user agreed; the quit begins. */
  readonly onStart: () => void
}

async function forceQuitCapcutFlow({ confirm, quit, onStart }: ForceQuitFlow): Promise<ForceQuitOutcome> {
  const agreed = await confirm({
    title: '캡컷을 강제로 끌까요?',
    description:
      '캡컷에서 편집하던 게 있으면 저장 안 된 부분은 사라질 수 있어요.\n닫았는데도 「아직 켜져 있어요」가 그대로면 캡컷이 뒤에 남아 있는 거예요 — 끄면 바로 이어서 만들어요.',
    confirmLabel: '강제 종료',
    danger: true,
  })
  if (!agreed) return { kind: 'cancelled' }
  onStart()
  const answer = await quit().catch(() => ({ ok: false, error: null }))
  if (answer.ok) return { kind: 'quit' }
  return {
    kind: 'failed',
    message: answer.error || '캡컷을 끄지 못했어요 — PC 를 다시 시작한 뒤 다시 눌러 주세요.',
  }
}

/** Ends a CapCut that holds the files; `onQuit` then carries on with what it was in the way of. */
export function useCapcutForceQuit(quit: ForceQuitFlow['quit'], onQuit: () => void) {
  const confirm = useConfirm()
  const [busy, setBusy] = useState(false)
  const [error, setError] = useState<string | null>(null)
  const running = useRef(false)
  const latestOnQuit = useRef(onQuit)
  latestOnQuit.current = onQuit

  const run = async () => {
    if (running.current) return
    setError(null)
    const outcome = await forceQuitCapcutFlow({
      confirm,
      quit,
      onStart: () => {
        running.current = true
        setBusy(true)
      },
    })
    if (outcome.kind === 'cancelled') return
    running.current = false
    setBusy(false)
    if (outcome.kind === 'quit') latestOnQuit.current()
    else setError(outcome.message)
  }
  return { busy, error, run }
}

/** Whether a draft can be put into CapCut now. */
export function installReady(
  probe: { readonly ok: boolean; readonly capcutRunning: boolean },
  force: boolean,
): boolean {
  return probe.ok && (force || !probe.capcutRunning)
}
