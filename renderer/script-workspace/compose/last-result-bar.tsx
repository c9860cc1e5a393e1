import { pathBaseName } from '../../../common/path-parts.ts'
import { Button } from '../../kit/button.tsx'
import { openInCapcut } from '../export-stage/open-result.ts'
import { useScriptSession } from '../script-session.ts'
import { useWorkspaceHost } from '../workspace-host.ts'
import styles from './last-result-bar.module.css'

/** What a reopened project was exported to last. */
export function LastResultBar() {
  const session = useScriptSession()
  const { rmLastResult: lastResult, onOpenPath } = useWorkspaceHost()
  if (!lastResult) return null
  const { target, dest } = lastResult
  const open = () => {
    if (target === 'premiere') onOpenPath?.(dest)
    else openInCapcut(session, dest)
  }
  return (
    <div className={styles.bar}>
      <span className={styles.label}>지난 결과</span>
      <span className={styles.name}>
        {`${target === 'premiere' ? '프리미어 프로젝트' : '캡컷 초안'} · ${pathBaseName(dest)}`}
      </span>
      <Button look="tiny" onClick={open}>
        열기
      </Button>
    </div>
  )
}
