import type { StorageUsage } from '../../../../common/projects/storage-usage.ts'
import { Generation } from '../../../../common/races.ts'
import { createStore, patchStore } from '../../../../common/store.ts'
import type { Confirm, ConfirmOptions } from '../../../kit/dialogs/confirm.tsx'
import type { Desktop } from '../../../kit/service/desktop-context.ts'
import { type ClearOrder, clearNote } from './storage-texts.ts'

export type WorkRootInfo = Awaited<ReturnType<Desktop['storageGetWorkRoot']>>

/** What the storage card shows. It outlives the card, for a clear or a change of place goes on without it. */
export interface StorageState {
  /** Null until it has been measured. */
  readonly usage: StorageUsage | null
  readonly workRoot: WorkRootInfo | null
  readonly clearing: ClearOrder['id'] | null
  readonly changingRoot: boolean
  readonly note: string | null
  /** The note says that something was done; anything else stands in the colour of a warning. */
  readonly isDone: boolean
}

export const storageState = createStore<StorageState>({
  usage: null,
  workRoot: null,
  clearing: null,
  changingRoot: false,
  note: null,
  isDone: false,
})
const measurements = new Generation()

const patch = (changes: Partial<StorageState>) => patchStore(storageState, changes)

export const isLocked = ({ usage, clearing }: StorageState) => clearing !== null || usage?.busy === true

export async function measureStorage(desktop: Pick<Desktop, 'storageGetUsage'>): Promise<void> {
  const measurement = measurements.begin()
  const usage = await desktop.storageGetUsage().catch(() => null)
  if (usage && !measurements.isStale(measurement)) patch({ usage })
}

export async function readWorkRoot(desktop: Pick<Desktop, 'storageGetWorkRoot'>): Promise<void> {
  const workRoot = await desktop.storageGetWorkRoot().catch(() => null)
  if (workRoot) patch({ workRoot })
}

export async function clearStorage(
  desktop: Pick<Desktop, 'storageClear'>,
  confirm: Confirm,
  order: ClearOrder,
): Promise<void> {
  const { usage } = storageState.get()
  if (!usage || !(await confirm(order.question(usage)))) return
  // Another one may have begun while the question stood there.
  if (isLocked(storageState.get())) return
  patch({ clearing: order.id, note: null })
  try {
    const cleared = await desktop.storageClear(order.axis, order.scope)
    // It is newer than every measurement that still runs.
    measurements.begin()
    patch({ usage: cleared.usage, note: clearNote(cleared), isDone: cleared.ok })
  } catch {
    showStorageNote('정리하지 못했어요. 잠시 후 다시 시도해 주세요.')
  } finally {
    patch({ clearing: null })
  }
}

export const showStorageNote = (note: string | null) => patch({ note, isDone: false })

type RootDesktop = Pick<Desktop, 'storagePickWorkRoot' | 'storageSetWorkRoot' | 'storageGetUsage'>

const changeFailed = '자리를 바꾸지 못했어요. 잠시 후 다시 시도해 주세요.'

/** One change of the work root at a time, however it ends. */
async function changeRoot(work: () => Promise<void>): Promise<void> {
  if (storageState.get().changingRoot) return
  patch({ changingRoot: true, note: null })
  try {
    await work()
  } catch {
    showStorageNote(changeFailed)
  } finally {
    patch({ changingRoot: false })
  }
}

async function applyRoot(
  desktop: RootDesktop,
  request: { readonly root: string } | { readonly reset: true },
): Promise<void> {
  const answer = await desktop.storageSetWorkRoot(request)
  if (!answer.ok) {
    showStorageNote(answer.message)
    return
  }
  const note = '작업 폴더 자리를 바꿨어요. 새로 만드는 것부터 이 자리에 쌓여요.'
  patch({ workRoot: answer.info, note, isDone: true })
  void measureStorage(desktop)
}

type Picked = Extract<Awaited<ReturnType<Desktop['storagePickWorkRoot']>>, { readonly status: 'picked' }>

function moveQuestion({ root, synced, network }: Picked): ConfirmOptions {
  if (!synced && !network) {
    const lines = [root, '새로 만드는 것부터 이 자리에 쌓여요. 지금 자리에 이미 만든 것은 옮기지 않고 그대로 둬요.']
    return {
      title: '작업 폴더 자리를 바꿀까요?',
      description: lines.join('\n'),
      confirmLabel: '바꾸기',
      danger: false,
    }
  }
  const lines = [
    root,
    synced
      ? `${synced}로 동기화되는 폴더에 두면 큰 영상 파일이 올라가는 동안 느려지거나, 동기화 프로그램이 파일을 붙잡아 만들기가 실패할 수 있어요.`
      : '네트워크 폴더는 큰 영상 파일을 읽고 쓰는 동안 느릴 수 있어요.',
    '다른 컴퓨터와 같이 쓰는 폴더라면, 이 컴퓨터에서 「작업 폴더 지우기」나 앱 삭제를 할 때 그 컴퓨터의 작업도 같이 지워져요.',
    '그래도 여기에 둘까요?',
  ]
  return {
    title: synced ? `${synced} 폴더예요` : '네트워크 폴더예요',
    description: lines.join('\n'),
    confirmLabel: '여기에 두기',
    danger: true,
  }
}

/** New work goes to another place; nothing that is there already moves. */
export function moveWorkRoot(desktop: RootDesktop, confirm: Confirm): Promise<void> {
  return changeRoot(async () => {
    const pick = await desktop.storagePickWorkRoot()
    if (pick.status === 'cancelled') return
    if (pick.status === 'refused') return showStorageNote(pick.message)
    if (pick.same) return showStorageNote('지금 쓰는 자리와 같아요.')
    if (await confirm(moveQuestion(pick))) await applyRoot(desktop, { root: pick.root })
  })
}

export function resetWorkRoot(desktop: RootDesktop, confirm: Confirm, { defaultRoot }: WorkRootInfo): Promise<void> {
  return changeRoot(async () => {
    const agreed = await confirm({
      title: '기본 자리로 되돌릴까요?',
      description: `${defaultRoot}\n고른 자리에 이미 만든 것은 옮기지 않고 그대로 둬요.`,
      confirmLabel: '되돌리기',
      danger: false,
    })
    if (agreed) await applyRoot(desktop, { reset: true })
  })
}
