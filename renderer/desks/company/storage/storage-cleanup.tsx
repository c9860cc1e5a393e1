import { type ReactNode, useEffect, useRef } from 'react'
import type { StorageAxis } from '../../../../common/projects/storage-usage.ts'
import { Button } from '../../../kit/button.tsx'
import { classNames } from '../../../kit/class-names.ts'
import { useConfirm } from '../../../kit/dialogs/confirm.tsx'
import { pageTimers } from '../../../kit/page-timers.ts'
import { useDesktop } from '../../../kit/service/desktop-context.ts'
import { failureSentence } from '../../../kit/texts/task-errors.ts'
import { useStore } from '../../../kit/use-store.ts'
import styles from './storage-cleanup.module.css'
import { clearStorage, isLocked, measureStorage, showStorageNote, storageState } from './storage-state.ts'
import { busyNote, type ClearOrder, clearOrders, formatStorageSize } from './storage-texts.ts'
import { WorkFolderCard } from './work-folder-card.tsx'

const busyPollMs = 4_000

/** What the application has filled the disk with, and the ways to clear it. */
export function StorageCleanup() {
  const desktop = useDesktop()
  const { usage, note, isDone } = useStore(storageState)
  const busy = usage?.busy === true
  const noteLine = useRef<HTMLParagraphElement>(null)
  // The card is longer than most windows, and a refusal must not go unseen.
  useEffect(() => {
    if (note) noteLine.current?.scrollIntoView({ block: 'nearest' })
  }, [note])
  // News that came while nobody looked waits here; what has been seen goes with the card.
  useEffect(() => () => showStorageNote(null), [])
  useEffect(() => {
    void measureStorage(desktop)
    if (!busy) return undefined
    const clock = pageTimers.every(busyPollMs, () => void measureStorage(desktop))
    return () => clock.cancel()
  }, [desktop, busy])

  const size = (bytes: number | undefined) => (bytes === undefined ? '계산 중…' : formatStorageSize(bytes))
  const silentRoots = usage?.silentRoots ?? []
  const counted = (count: number | undefined, bytes: number | undefined) => {
    if (count === undefined) return '계산 중…'
    if (silentRoots.length === 0) return `${count}개 · ${size(bytes)}`
    return count === 0 ? '확인하지 못했어요' : `${count}개 · ${size(bytes)} + 확인하지 못한 자리`
  }
  return (
    <section className={styles.card}>
      <header className={styles.head}>
        <h3 className={styles.title}>저장 공간 정리</h3>
        <span className={styles.chip}>이 컴퓨터</span>
        <p className={styles.desc}>작업하면서 이 컴퓨터에 쌓인 파일이에요.</p>
      </header>
      <WorkFolderCard />
      {silentRoots.length > 0 && (
        <div className={styles.silent}>
          <p role="status">
            {`응답하지 않는 자리가 있어 그 안의 파일은 세지 못했어요: ${silentRoots.join(', ')} — 드라이브나 네트워크 연결을 확인해 주세요.`}
          </p>
          <Button look="quiet" onClick={() => void measureStorage(desktop)}>
            다시 확인
          </Button>
        </div>
      )}
      <StorageRow
        name="임시 파일"
        size={size(usage?.cacheBytes)}
        desc="작업 중에 생긴 임시 파일이에요. 지워도 필요하면 다시 만들어져요."
        axis="cache"
      >
        <ClearButton order={clearOrders.cache} bytes={usage?.cacheBytes} label="지우기" />
      </StorageRow>
      <StorageRow
        name="AI 모델"
        size={size(usage?.modelBytes)}
        desc="무료 목소리·자막 인식·사진 오려내기에 쓰는 모델이에요. 지우면 다음에 쓸 때 다시 내려받아요 — 무료 목소리 모델(약 2.3GB)은 다음에 앱을 켤 때 다시 받아요."
        axis="models"
      >
        <ClearButton order={clearOrders.models} bytes={usage?.modelBytes} label="지우기" />
      </StorageRow>
      <StorageRow
        name="작업 폴더"
        size={counted(usage?.workDirCount, usage?.workDirBytes)}
        desc={
          <>
            만드는 동안 쌓인 파일이에요. <b className={styles.warning}>지우면 되돌릴 수 없어요.</b> 내보낸 프로젝트는
            아래에 따로 있어요.
          </>
        }
        axis="workdirs"
      >
        <ClearButton order={clearOrders.workdirs} bytes={usage?.workDirBytes} label="지우기" danger />
      </StorageRow>
      <StorageRow
        name="캡컷·프리미어 프로젝트"
        size={counted(usage?.exportCount, usage?.exportBytes)}
        desc="내보낸 편집 프로젝트예요. 캡컷에 추가한 것은 캡컷이 따로 가지고 있어요."
        axis="exports"
      >
        <ClearButton
          order={clearOrders.staleExports}
          bytes={usage?.exportStaleBytes}
          label="최근 것만 남기고 지우기"
          danger
        />
        <ClearButton order={clearOrders.allExports} bytes={usage?.exportBytes} label="전부 지우기" danger />
      </StorageRow>
      <p className={styles.small}>
        캡컷에 추가한 프로젝트는 캡컷이 가지고 있어서 여기서 못 지워요 — 캡컷에서 지워 주세요.
      </p>
      {busy && <p className={styles.busy}>{busyNote}</p>}
      <p ref={noteLine} className={classNames(styles.note, isDone && styles.good)} role="status">
        {note}
      </p>
    </section>
  )
}

interface StorageRowProps {
  readonly name: string
  readonly size: string
  readonly desc: ReactNode
  readonly axis: StorageAxis
  readonly children: ReactNode
}

function StorageRow({ name, size, desc, axis, children }: StorageRowProps) {
  const desktop = useDesktop()
  const open = () =>
    desktop
      .storageOpenFolder(axis)
      .catch((failure: unknown) => showStorageNote(failureSentence(failure, 'company', '폴더를 열지 못했어요.')))
  return (
    <section className={styles.row} aria-label={name}>
      <div className={styles.words}>
        <h4 className={styles.name}>
          {name} <span className={styles.size}>{size}</span>
        </h4>
        <p className={styles.desc}>{desc}</p>
      </div>
      <div className={styles.buttons}>
        <Button look="quiet" onClick={() => void open()}>
          폴더 열기
        </Button>
        {children}
      </div>
    </section>
  )
}

interface ClearButtonProps {
  readonly order: ClearOrder
  /** What there is to clear, once it is known. */
  readonly bytes: number | undefined
  readonly label: string
  readonly danger?: boolean
}

function ClearButton({ order, bytes, label, danger = false }: ClearButtonProps) {
  const desktop = useDesktop()
  const confirm = useConfirm()
  const state = useStore(storageState)
  return (
    <span className={danger ? styles.danger : undefined}>
      <Button
        look="quiet"
        disabled={isLocked(state) || !bytes}
        onClick={() => void clearStorage(desktop, confirm, order)}
      >
        {state.clearing === order.id ? '정리 중…' : label}
      </Button>
    </span>
  )
}
