import { Fragment } from 'react'
import { DeskHeader } from '../../../office/desk/desk-header.tsx'
import type { DeskViewModel } from '../../../office/desk/desk-view-model.ts'
import { useOfficeRoom } from '../../../office/shell/office-room.ts'
import { StorageCleanup } from '../storage/storage-cleanup.tsx'
import { apiKeyGuides } from './api-key-guides.ts'
import { ApiKeyRow } from './api-key-row.tsx'
import styles from './keys-desk.module.css'

/** Where the user registers the keys of outside services once for everybody, and clears up what fills the disk. */
export default function KeysDesk({ desk }: { readonly desk: DeskViewModel }) {
  const { session } = useOfficeRoom()
  return (
    <div className={styles.desk}>
      <DeskHeader persona={desk.persona} session={session} title="API 키 등록" marginBottom={12} />
      <p className={styles.note}>
        발급받은 키를 <b>여기서 한 번만</b> 등록하면 모든 담당자가 같이 써요. 안 쓰는 키는 비워둬도 됩니다.
      </p>
      {apiKeyGuides.map((guide) => (
        <Fragment key={guide.id}>
          {guide.group && <h2 className={styles.group}>{guide.group}</h2>}
          <ApiKeyRow guide={guide} />
        </Fragment>
      ))}
      <h2 className={styles.group}>캐시 관리</h2>
      <StorageCleanup />
    </div>
  )
}
