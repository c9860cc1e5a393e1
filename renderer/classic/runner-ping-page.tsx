import { useState } from 'react'
import { Button } from '../kit/classic/button.tsx'
import { PageTitle, Paragraph } from '../kit/classic/surface.tsx'
import { type Desktop, useDesktop } from '../kit/service/desktop-context.ts'
import { cleanInvokeError } from '../kit/texts/error-text.ts'
import styles from './runner-ping-page.module.css'

type PingAnswer = Awaited<ReturnType<Desktop['ping']>>

type PingState =
  | { readonly status: 'idle' }
  | { readonly status: 'pinging' }
  | { readonly status: 'ok'; readonly answer: PingAnswer }
  | { readonly status: 'error'; readonly message: string }

/** Tells whether the whole chain answers, from this page to the runner program. */
export function RunnerPingPage() {
  const desktop = useDesktop()
  const [state, setState] = useState<PingState>({ status: 'idle' })
  const pinging = state.status === 'pinging'
  const ping = async () => {
    setState({ status: 'pinging' })
    try {
      setState({ status: 'ok', answer: await desktop.ping('hello from renderer') })
    } catch (error) {
      setState({ status: 'error', message: cleanInvokeError(error) })
    }
  }
  return (
    <main className={styles.page}>
      <PageTitle>Spike</PageTitle>
      <Paragraph>UI process → service process → runner subprocess</Paragraph>
      <Button kind="accent" disabled={pinging} onClick={ping}>
        {pinging ? 'Pinging…' : 'Ping Python runner'}
      </Button>
      <output className={styles.output}>{describe(state)}</output>
    </main>
  )
}

function describe(state: PingState) {
  switch (state.status) {
    case 'idle':
      return '버튼을 눌러 Python 핸드셰이크 확인.'
    case 'pinging':
      return '호출 중…'
    case 'error':
      return `실패: ${state.message}`
    case 'ok':
      return (
        <dl className={styles.values}>
          <dt>reply</dt>
          <dd>{state.answer.reply}</dd>
          <dt>python_version</dt>
          <dd>{state.answer.python_version}</dd>
          <dt>pid</dt>
          <dd>{state.answer.pid}</dd>
        </dl>
      )
  }
}
