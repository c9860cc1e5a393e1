/*
 * Holds the two buttons that ask for scripts through requestGeneration. GenerateButton sits in the
 * column head, always forces a new run and tells by its label how far things are;
 * StartWritingButton leaves look, label and force to its caller. Both are disabled while a request
 * is parked.
 */
import { Button, type ButtonLook } from '../../../kit/button.tsx'
import { useStore } from '../../../kit/use-store.ts'
import { useScriptSession } from '../../script-session.ts'
import { useWorkspaceHost } from '../../workspace-host.ts'
import { isWaitingForSubtitles, requestGeneration } from '../../writing/write-scripts.ts'

export function GenerateButton() {
  const session = useScriptSession()
  const { run, parked } = useStore(session.writing)
  const hasScripts = useStore(session.draft, ({ scripts }) => scripts !== null)
  // Waiting for subtitles changes the look, label and hint but doesn't disable the button, so a
  // click is still possible.
  const isWaiting = isWaitingForSubtitles(session.member, useWorkspaceHost())
  // The order matters, as several states can hold at once: a run in progress wins over a parked
  // request, and that over waiting for subtitles.
  const label = () => {
    if (run) return '생성 중…'
    if (parked) return '곧 시작해요…'
    if (isWaiting) return '자막 맞추는 중…'
    return hasScripts ? '다시 생성' : '대본 생성'
  }
  return (
    <Button
      look={isWaiting || hasScripts ? 'quiet' : 'tiny'}
      disabled={run !== null || parked !== null}
      {...(isWaiting && { title: '원본에서 쓰는 대목을 찾는 중이에요 — 지금 누르면 끝나는 대로 바로 시작해요' })}
      onClick={() => requestGeneration(session, true)}
    >
      {label()}
    </Button>
  )
}

interface StartWritingButtonProps {
  readonly look: ButtonLook
  readonly label: string
  /** Writes anew even where scripts are known or on their way. */
  readonly force: boolean
}

/** The button for places where no scripts are being written. */
export function StartWritingButton({ look, label, force }: StartWritingButtonProps) {
  const session = useScriptSession()
  const isParked = useStore(session.writing, ({ parked }) => parked !== null)
  return (
    <Button look={look} disabled={isParked} onClick={() => requestGeneration(session, force)}>
      {isParked ? '곧 시작해요…' : label}
    </Button>
  )
}
