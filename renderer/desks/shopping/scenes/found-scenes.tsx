import type { SceneCandidate } from '../../../../common/issue/issue-records.ts'
import { patchStore } from '../../../../common/store.ts'
import { Button } from '../../../kit/button.tsx'
import { useStore } from '../../../kit/use-store.ts'
import { WebLink } from '../../../kit/web-link.tsx'
import { useOfficeRoom } from '../../../office/shell/office-room.ts'
import type { ShortKind } from '../../../retelling/short-kind.ts'
import styles from './scene-card.module.css'
import { ScenePicture } from './scene-picture.tsx'
import { placeSceneCandidate } from './scene-work.ts'
import { useCanChange } from './use-can-change.ts'

/** What the user has searched for, to be put into scenes. */
export function FoundScenes({ kind }: { readonly kind: ShortKind }) {
  const { desk } = kind
  const { foundScenes, sceneMessage } = useStore(desk.side)
  if (!sceneMessage && foundScenes.length === 0) return null
  return (
    <>
      <div className={styles.found}>
        <p role="status">{sceneMessage ?? `찾은 영상·사진 ${foundScenes.length}개`}</p>
        {foundScenes.length > 0 && (
          <Button look="tiny" onClick={() => patchStore(desk.side, { foundScenes: [], sceneMessage: null })}>
            후보 닫기
          </Button>
        )}
      </div>
      {foundScenes.length > 0 && (
        <ul className={styles.candidates}>
          {foundScenes.map((candidate) => (
            <Candidate key={candidate.key} kind={kind} candidate={candidate} />
          ))}
        </ul>
      )}
    </>
  )
}

function Candidate({ kind, candidate }: { readonly kind: ShortKind; readonly candidate: SceneCandidate }) {
  const { context } = useOfficeRoom()
  const { desk } = kind
  const canChange = useCanChange(desk)
  const chosen = useStore(desk.side, ({ scene }) => scene)
  const { key, title, credit, url } = candidate
  const isChosen = chosen !== null
  return (
    <li className={styles.card}>
      <ScenePicture pick={candidate} />
      <div className={styles.words}>
        <Button
          look="tiny"
          disabled={!canChange}
          title={
            isChosen ? `${chosen + 1}번 장면에 넣어요(받아서 깔아요)` : '넣을 장면을 아래에서 먼저 눌러 골라 주세요'
          }
          onClick={() => void placeSceneCandidate(context, kind, key)}
        >
          {isChosen ? `＋ ${chosen + 1}번에 넣기` : '＋ 넣기'}
        </Button>
        <p className={styles.text}>{title || credit}</p>
        {url ? <WebLink address={url}>{credit ? `${credit} ↗` : '원본'}</WebLink> : <p>{credit}</p>}
      </div>
    </li>
  )
}
