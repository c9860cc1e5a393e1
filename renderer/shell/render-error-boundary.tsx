import { Component, type ErrorInfo, type ReactNode, useState } from 'react'
import type { ReportPageError } from '../kit/page-errors.ts'
import { useDesktop } from '../kit/service/desktop-context.ts'
import styles from './render-error-boundary.module.css'

const title = '화면을 그리다 문제가 생겼어요'

interface Props {
  readonly reportError: ReportPageError
  readonly children: ReactNode
}

interface State {
  /** In a record of its own, because anything can be thrown, nothing included. */
  readonly failure: { readonly error: unknown } | null
}

/** Shows a way on when a screen fails to draw, in place of an empty window. */
export class RenderErrorBoundary extends Component<Props, State> {
  override state: State = { failure: null }

  static getDerivedStateFromError(error: unknown): State {
    return { failure: { error } }
  }

  override componentDidCatch(error: unknown, info: ErrorInfo): void {
    this.props.reportError(error, { componentStack: info.componentStack })
  }

  override render(): ReactNode {
    const { failure } = this.state
    return failure ? <ErrorScreen message={messageOf(failure.error)} /> : this.props.children
  }
}

function messageOf(error: unknown): string {
  return (error instanceof Error && error.message) || String(error)
}

function ErrorScreen({ message }: { readonly message: string }) {
  const desktop = useDesktop()
  /** Notices have gone with the screen that broke, so it is said here. */
  const [isUnopened, setUnopened] = useState(false)
  const askSupport = () => {
    const firstLine = (message.split('\n')[0] ?? '').slice(0, 200)
    const body = `화면에 뜬 오류: ${firstLine}\n\n무엇을 하다가 이 화면이 떴는지 적어 주세요.`
    desktop.supportOpenWeb({ to: 'new', kind: 'bug', title, body }).then(
      () => setUnopened(false),
      () => setUnopened(true),
    )
  }
  return (
    <div className={styles.window} role="alert">
      <div className={styles.panel}>
        <span className={styles.picture} aria-hidden="true">
          🛠️
        </span>
        <h1 className={styles.title}>{title}</h1>
        <p className={styles.text}>
          작업 데이터는 안전합니다. 아래 버튼으로 화면만 다시 불러올 수 있어요. 계속 반복되면 앱을 껐다 켜 주세요.
        </p>
        <button type="button" className={styles.reload} onClick={() => window.location.reload()}>
          화면 다시 불러오기
        </button>
        <button type="button" className={styles.support} onClick={askSupport}>
          계속 반복되면 고객지원에 알리기 ↗
        </button>
        {isUnopened && <p className={styles.text}>브라우저를 열지 못했어요.</p>}
        <p className={styles.message}>{message}</p>
      </div>
    </div>
  )
}
