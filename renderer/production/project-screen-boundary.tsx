import { Component, type ErrorInfo, type ReactNode } from 'react'
import { pageErrorReporter } from '../kit/page-errors.ts'
import { DesktopContext } from '../kit/service/desktop-context.ts'
import { StartOverCard } from './start-over-card.tsx'

interface Props {
  /** Takes the desk back to its first screen. */
  readonly onReset: () => void
  readonly children: ReactNode
}

/** Around a reopened project: what an old folder holds may be more than its screen can draw. */
export class ProjectScreenBoundary extends Component<Props, { readonly failed: boolean }> {
  static override contextType = DesktopContext
  declare context: React.ContextType<typeof DesktopContext>
  override state = { failed: false }

  static getDerivedStateFromError() {
    return { failed: true }
  }

  override componentDidCatch(error: unknown, info: ErrorInfo): void {
    if (!this.context) return
    pageErrorReporter(this.context)(error, { componentStack: info.componentStack, where: 'recent-restore' })
  }

  readonly #startOver = () => {
    this.setState({ failed: false })
    this.props.onReset()
  }

  override render(): ReactNode {
    if (!this.state.failed) return this.props.children
    return (
      <StartOverCard
        title="이 프로젝트 화면을 그리지 못했어요"
        text="폴더의 파일은 그대로예요. 처음 화면으로 돌아가 다시 열어 주세요."
        onStartOver={this.#startOver}
      />
    )
  }
}
