/*
 * Shows the folder where new work is stored and offers to move it or go back to the default. The
 * card reads the shared storage state, asks for the folder once it is mounted, and hands changes
 * to the functions of the storage state, which receive the confirm dialog. Until the folder is
 * known it shows a placeholder and keeps its buttons disabled. Warnings about the place are
 * derived from the same folder info.
 */
import { type ReactNode, useEffect } from 'react'
import { Button } from '../../../kit/button.tsx'
import { classNames } from '../../../kit/class-names.ts'
import { useConfirm } from '../../../kit/dialogs/confirm.tsx'
import { useDesktop } from '../../../kit/service/desktop-context.ts'
import { useStore } from '../../../kit/use-store.ts'
import styles from './storage-cleanup.module.css'
import {
  isLocked,
  moveWorkRoot,
  readWorkRoot,
  resetWorkRoot,
  storageState,
  type WorkRootInfo,
} from './storage-state.ts'

/** Where new work is kept, and the way to another place. */
export function WorkFolderCard() {
  const desktop = useDesktop()
  const confirm = useConfirm()
  const state = useStore(storageState)
  const { workRoot, changingRoot } = state
  // Both buttons share this flag: they wait while storage is locked, while a change is running,
  // and until the folder has been read.
  const disabled = isLocked(state) || changingRoot || !workRoot
  // The void makes the effect return undefined; React would otherwise take the returned value for
  // a cleanup function. It runs again only if desktop changes.
  useEffect(() => void readWorkRoot(desktop), [desktop])
  return (
    <section className={styles.row} aria-label="작업 폴더 자리">
      <div className={styles.words}>
        <h4 className={styles.name}>작업 폴더 자리</h4>
        <p className={styles.path}>{workRoot?.root ?? '확인 중…'}</p>
        <p className={styles.desc}>
          작업 폴더·내보낸 프로젝트·녹음이 이 자리에 쌓여요. 자리를 바꿔도 이미 만든 것은 옮기지 않고, 아래
          크기·지우기에 같이 들어가요.
        </p>
        {workRoot && <RootWarnings info={workRoot} />}
      </div>
      <div className={styles.buttons}>
        {workRoot && (workRoot.chosen || workRoot.unavailable) && (
          <Button look="quiet" disabled={disabled} onClick={() => void resetWorkRoot(desktop, confirm, workRoot)}>
            기본 자리로
          </Button>
        )}
        <Button look="quiet" disabled={disabled} onClick={() => void moveWorkRoot(desktop, confirm)}>
          {changingRoot ? '바꾸는 중…' : '자리 바꾸기'}
        </Button>
      </div>
    </section>
  )
}

/**
 * The default-place note needs both chosen and unavailable to be unset, so it never stands beside
 * the missing-folder warning. A synced folder also hides the network warning, but a missing choice
 * and a synced current place can be reported together.
 */
function RootWarnings({ info }: { readonly info: WorkRootInfo }) {
  const { chosen, unavailable, defaultSyncedDocuments, synced, network } = info
  return (
    <>
      {unavailable && (
        <Warning>
          {`고른 자리(${unavailable})를 찾을 수 없어 이번에는 기본 자리를 쓰고 있어요. 드라이브를 연결하고 앱을 다시 켜면 그 자리를 다시 써요.`}
        </Warning>
      )}
      {!chosen && !unavailable && defaultSyncedDocuments && (
        <Warning plain>
          {`「문서」 폴더가 ${defaultSyncedDocuments}로 동기화되고 있어서, 큰 영상 파일이 올라가지 않게 바깥에 두었어요.`}
        </Warning>
      )}
      {synced && (
        <Warning>
          {`지금 자리는 ${synced}로 동기화되는 폴더예요 — 큰 영상 파일이 올라가는 동안 느려지거나, 동기화 프로그램이 파일을 붙잡아 만들기가 실패할 수 있어요. 다른 컴퓨터와 같이 쓰면 여기서 지울 때 그 컴퓨터의 작업도 같이 지워져요.`}
        </Warning>
      )}
      {network && !synced && (
        <Warning>
          지금 자리는 네트워크 폴더예요 — 다른 컴퓨터와 같이 쓰면 여기서 「작업 폴더 지우기」나 앱 삭제를 할 때 그
          컴퓨터의 작업도 같이 지워져요.
        </Warning>
      )}
    </>
  )
}

/**
 * A plain warning keeps the description style and leaves out the warning class, for a note that
 * asks nothing of the user.
 */
function Warning({ plain = false, children }: { readonly plain?: boolean; readonly children: ReactNode }) {
  return <p className={classNames(styles.desc, !plain && styles.warning)}>{children}</p>
}
