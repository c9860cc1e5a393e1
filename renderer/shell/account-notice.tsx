/*
 * Shows a notice with a sign-in button while the account's status calls for one. The status picks
 * the standing text; the hook adds the state of a sign-in attempt, whose prompt or failure takes
 * the place of that text. The notice goes away when the session passed in changes to a status
 * without a text.
 */
import { useState } from 'react'
import { signInFirstText } from '../../common/account/account-scope.ts'
import type { AccountSession, AccountStatus } from '../../common/account/account-session.ts'
import { Generation } from '../../common/races.ts'
import { useDesktop } from '../kit/service/desktop-context.ts'
import { failureSentence } from '../kit/texts/task-errors.ts'
import styles from './account-notice.module.css'

/**
 * A status missing here, such as valid, draws no notice at all.
 */
const texts: Readonly<Partial<Record<AccountStatus, string>>> = {
  none: signInFirstText,
  invalid: '로그인이 풀렸어요. 다시 로그인하면 하던 일을 이어 갈 수 있어요.',
  unvalidated: '계정 서비스에 연결하지 못했어요. 연결되면 저절로 이어져요.',
}

const signInFailed = '로그인하지 못했어요. 잠시 뒤 다시 해 주세요.'

/** A line above the workspace while the account isn't confirmed, with the way to sign in. */
export function AccountNotice({ session }: { readonly session: AccountSession }) {
  const { pending, problem, signIn } = useSignIn()
  const text = texts[session.status]
  if (!text) return null
  return (
    <aside className={styles.notice}>
      <p className={styles.text} aria-live="polite">
        {pending ? '열린 브라우저에서 로그인해 주세요.' : (problem ?? text)}
      </p>
      {session.status !== 'unvalidated' && (
        <button type="button" className={styles.action} onClick={signIn}>
          {pending ? '브라우저 다시 열기' : '로그인'}
        </button>
      )}
    </aside>
  )
}

/** Starting anew gives up the attempt before it, whose answer then no longer counts. */
function useSignIn() {
  const desktop = useDesktop()
  const [attempts] = useState(() => new Generation())
  const [pending, setPending] = useState(false)
  const [problem, setProblem] = useState<string | null>(null)

  const signIn = async () => {
    const attempt = attempts.begin()
    setPending(true)
    setProblem(null)
    // Refusal and rejection both become a sentence, and success becomes null, so the lines below
    // handle one kind of outcome.
    const failure = await desktop.accountSignIn().then(
      (result) => (result.ok ? null : failureSentence(result.message, 'company', signInFailed)),
      (error: unknown) => failureSentence(error, 'company', signInFailed),
    )
    // After a second click the first attempt is stale: its answer returns here and leaves pending
    // on for the second.
    if (attempts.isStale(attempt)) return
    setPending(false)
    setProblem(failure)
  }
  return { pending, problem, signIn }
}
