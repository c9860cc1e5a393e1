import { allChannels, unassignedChannels } from '../../../../common/monitor/hub-state.ts'
import { refreshMinutes } from '../../../../common/monitor/monitor-texts.ts'
import { Button } from '../../../kit/button.tsx'
import { categoryPendingFolder, isInFolder, selectedFolder } from '../folders/folder-choice.ts'
import { useHub, useHubRecord } from '../state/hub.ts'
import { canEditHub } from '../state/hub-record.ts'
import styles from './dispatch-bar.module.css'
import { canStillStop, cooldownLeft, cooldownText, trackTime } from './dispatch-cooldown.ts'
import { dispatchFolder, stopDispatch, useDispatches } from './dispatch-folder.ts'

/** Sends the monitoring member through the selected folder right now, and says when that is possible again. */
export function DispatchBar() {
  const hub = useHub()
  const isEditable = useHubRecord(canEditHub)
  const folderId = useHubRecord(selectedFolder)
  const record = useHubRecord((whole) => whole.hub)
  const channels = useHubRecord((whole) => whole.channels)
  const left = useHubRecord((whole) => cooldownLeft(whole, folderId, whole.now))
  const { busy, byFolder } = useDispatches()

  const folder = record.folders.find(({ id }) => id === folderId)
  const isPending = folderId === categoryPendingFolder
  const needsChoice = folderId === allChannels || folderId === unassignedChannels
  const inFolder = channels.filter(({ id }) => !isPending && isInFolder(record, folderId, id))
  const own = byFolder.get(folderId)
  const isOwn = own !== undefined && own.reservedAt === trackTime({ hub: record }, folderId)
  const canStart = isEditable && folder && left === 0 && inFolder.length > 0 && !busy
  const start = () => {
    const ids = inFolder.map(({ id }) => id)
    if (folder) void dispatchFolder(hub, folder.id, ids, `「${folder.name}」`)
  }
  return (
    <div className={styles.bar}>
      <div className={styles.words}>
        <b>{folder ? `「${folder.name}」 폴더 · 채널 ${inFolder.length}개` : '폴더를 골라주세요'}</b>
        <Explanation needsChoice={needsChoice} isResting={left > 0} channelCount={channels.length} />
      </div>
      {folder && isOwn && canStillStop(left) && (
        <Button
          look="quiet"
          disabled={!isEditable || busy !== null}
          title="이 PC에서 방금 요청했고 아직 안 훑은 채널을 되돌려요"
          onClick={() => void stopDispatch(hub, folder.id)}
        >
          {busy === 'stop' ? '중단 중…' : '■ 출동 중단'}
        </Button>
      )}
      <Button look="panel" disabled={!canStart} {...helpFor(needsChoice, inFolder.length)} onClick={start}>
        {startLabel(busy === 'start', needsChoice, inFolder.length, left)}
      </Button>
    </div>
  )
}

function startLabel(isStarting: boolean, needsChoice: boolean, channelCount: number, left: number): string {
  if (isStarting) return '출동 요청 중…'
  if (needsChoice) return '폴더 선택 필요'
  if (channelCount === 0) return '채널 없음'
  return left > 0 ? cooldownText(left) : '⚡ 지금 채널 데이터 수집'
}

function helpFor(needsChoice: boolean, channelCount: number): { readonly title?: string } {
  if (needsChoice) return { title: '폴더를 골라야 출동할 수 있어요' }
  return channelCount === 0 ? { title: '이 폴더엔 채널이 없어요' } : {}
}

interface ExplanationProps {
  readonly needsChoice: boolean
  readonly isResting: boolean
  readonly channelCount: number
}

function Explanation({ needsChoice, isResting, channelCount }: ExplanationProps) {
  if (needsChoice) {
    return (
      <p>
        「전체」·「미분류」로는 출동할 수 없어요 — <b>한꺼번에 다 훑으면 감당이 안 돼서</b>예요. 위에서 폴더를 하나
        고르면 그 폴더만 다녀옵니다. <small>(보기·필터는 전체에서도 그대로 써요)</small>
      </p>
    )
  }
  if (isResting) {
    return (
      <p>
        방금 한 바퀴 돌았어요. <b>그 사이에도 자동 확인은 계속</b>돼요(앱이 켜져 있는 동안).
      </p>
    )
  }
  return (
    <p>
      <b>앱이 켜져 있는 동안</b> Kivra가 등록 채널 전체를 <b>{`평균 ${refreshMinutes(channelCount)}분마다`}</b> 한 바퀴
      돌며 새 영상을 확인해요.
      <br />
      지금 당장 이 폴더만 보고 싶을 때 오른쪽 버튼을 눌러주세요 — <b>12시간에 한 번</b>이에요(더 자주 부르면 유튜브가
      막아서요 🙏).
    </p>
  )
}
