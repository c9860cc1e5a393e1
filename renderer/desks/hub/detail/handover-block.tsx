import { useState } from 'react'
import type { HubItem } from '../../../../common/monitor/hub-item.ts'
import { adminView } from '../../../../common/staff/office-config.ts'
import { Button } from '../../../kit/button.tsx'
import { classNames } from '../../../kit/class-names.ts'
import { useStore } from '../../../kit/use-store.ts'
import { setFolderAssignee } from '../folders/folder-actions.ts'
import { visibleHandoffPds } from '../state/handoff-pds.ts'
import { useHub, useHubRecord } from '../state/hub.ts'
import { canEditHub } from '../state/hub-record.ts'
import { handOverVideo, producerOf, resolveHandoverTarget } from './hand-over.ts'
import styles from './handover-block.module.css'

/** Where a found video becomes a new one. */
export function HandoverBlock({ item }: { readonly item: HubItem }) {
  const hub = useHub()
  const place = useHubRecord((record) => record.place)
  const producer = producerOf(place)
  if (!producer) return <ChosenPd item={item} />
  return (
    <div className={styles.block}>
      <Button look="main" onClick={() => void handOverVideo(hub, producer.id, item)}>
        {`🎬 이 영상으로 ${producer.title}에게 시키기`}
      </Button>
      <p>{`이 탭 담당 · ${producer.description}`}</p>
    </div>
  )
}

function ChosenPd({ item }: { readonly item: HubItem }) {
  const hub = useHub()
  const folders = useHubRecord((record) => record.hub)
  const isEditable = useHubRecord(canEditHub)
  const hasPreview = useStore(adminView)
  const [isOpen, setOpen] = useState(false)
  const { pd, fromFolder, folderId, folderName } = resolveHandoverTarget(folders, item)
  if (!pd) return null
  const choose = (member: string) => {
    if (folderId) void setFolderAssignee(hub, folderId, member)
    setOpen(false)
  }
  return (
    <div className={styles.block}>
      <Button look="main" onClick={() => void handOverVideo(hub, pd.id, item)}>
        {`🎬 ${pd.title}에게 맡기기`}
      </Button>
      {/* Nobody can be chosen for videos that lie in no folder. */}
      {folderId === null ? (
        <p>{pd.description}</p>
      ) : (
        <>
          <p>
            {fromFolder
              ? `「${folderName}」 담당 · ${pd.description}`
              : `${pd.description} — 아래에서 고르면 「${folderName}」 담당으로 저장돼요`}
          </p>
          <button type="button" className={styles.toggle} aria-expanded={isOpen} onClick={() => setOpen(!isOpen)}>
            {`담당 바꾸기 ${isOpen ? '▲' : '▾'}`}
          </button>
        </>
      )}
      {isOpen && folderId !== null && (
        <>
          <div className={styles.pds}>
            {visibleHandoffPds(hasPreview).map((one) => (
              <button
                key={one.id}
                type="button"
                disabled={!isEditable}
                aria-pressed={one.id === pd.id}
                className={classNames(one.id === pd.id && styles.chosen)}
                style={{ '--pd': one.colour }}
                title={`${one.description} — 「${folderName}」 담당으로 저장돼요`}
                onClick={() => choose(one.id)}
              >
                <i />
                {`${one.title}${one.id === pd.id ? ' ✓' : ''}`}
              </button>
            ))}
          </div>
          <p>{`고르면 「${folderName}」 담당으로 저장돼요 — 바꾸기 전까지 그대로예요`}</p>
        </>
      )}
    </div>
  )
}
