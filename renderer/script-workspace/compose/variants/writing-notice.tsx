/*
 * Explains an empty variant column and offers a button to start writing. An error comes first and
 * hides the other two notices; without one, it shows a hint that restored work lacks its scripts,
 * an invitation to begin, or nothing. The invitation changes its wording while a request is
 * parked.
 */
import { useStore } from '../../../kit/use-store.ts'
import { restoredWithoutScripts } from '../../autopilot/autopilot-rules.ts'
import { deskName } from '../../script-rules.ts'
import { useScriptSession } from '../../script-session.ts'
import { useWorkspaceHost } from '../../workspace-host.ts'
import { StartWritingButton } from './generate-button.tsx'
import styles from './writing-notice.module.css'

/** What stands in place of scripts while nobody writes any: why there are none, and how to get some. */
export function WritingNotice() {
  const { member, writing, draft } = useScriptSession()
  const { rmRestoredFrom: restoredFrom } = useWorkspaceHost()
  const { error, parked } = useStore(writing)
  const hasScripts = useStore(draft, ({ scripts }) => scripts !== null)
  // VariantColumn renders this notice only while there is no run, which is why genBusy can be
  // passed as a fixed false below.
  return (
    <>
      {error !== null && (
        <p className={styles.error} role="alert">
          {error}
        </p>
      )}
      {error === null && restoredWithoutScripts({ restoredFrom, hasScripts, genBusy: false }) && (
        <div className={styles.lost}>
          <span>대본을 다시 뽑아야 해요</span>
          <StartWritingButton look="tiny" label="대본 다시 뽑기" force={false} />
        </div>
      )}
      {error === null && !hasScripts && (
        <div className={styles.empty}>
          <h4 className={styles.title}>여기서 시작하세요</h4>
          <p>
            {parked
              ? '원본에서 쓰는 대목을 찾고 있어요. 끝나는 대로 바로 대본을 뽑아요.'
              : `${deskName(member)}가 대본을 여러 안으로 뽑아 드려요. 마음에 드는 줄을 눌러 담으면 최종 대본이 됩니다.`}
          </p>
          <StartWritingButton look="main" label="✦ 대본 생성" force />
        </div>
      )}
    </>
  )
}
