import type { ScenePick } from '../../../../common/issue/issue-records.ts'
import { usePictureAddress } from '../../../retelling/material/picture-address.ts'
import styles from './scene-card.module.css'
import { pickWords } from './scene-words.ts'

interface ScenePictureProps {
  readonly pick: Pick<ScenePick, 'kind' | 'poster'> | null
}

/** What a scene shows, or what there is instead of a picture of it. */
export function ScenePicture({ pick }: ScenePictureProps) {
  const address = usePictureAddress(pick?.poster)
  return (
    <div className={styles.frame}>
      {address ? (
        <img className={styles.picture} src={address} alt="" loading="lazy" decoding="async" draggable={false} />
      ) : (
        <span className={styles.noPicture}>{pick ? pickWords[pick.kind].label : '비어 있어요'}</span>
      )}
      {pick && (
        <span className={styles.kind} style={{ color: pickWords[pick.kind].color }}>
          {pickWords[pick.kind].label}
        </span>
      )}
    </div>
  )
}
