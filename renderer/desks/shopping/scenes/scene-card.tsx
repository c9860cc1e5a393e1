import type { SceneUnit } from '../../../../common/issue/issue-records.ts'
import { classNames } from '../../../kit/class-names.ts'
import { Spinner } from '../../../kit/progress.tsx'
import { WebLink } from '../../../kit/web-link.tsx'
import styles from './scene-card.module.css'
import { ScenePicture } from './scene-picture.tsx'
import { sceneFooter, sceneTip, sceneWord } from './scene-words.ts'

interface SceneCardProps {
  readonly scene: SceneUnit
  /** What is said meanwhile. */
  readonly text: string
  readonly chosen: boolean
  readonly changing: boolean
  readonly onChoose: () => void
}

export function SceneCard({ scene, text, chosen, changing, onChoose }: SceneCardProps) {
  const { index, pick, note } = scene
  const word = sceneWord(scene)
  return (
    <li
      className={classNames(styles.card, chosen && styles.chosen, changing && styles.changing)}
      title={sceneTip(scene)}
    >
      <ScenePicture pick={pick} />
      <span className={styles.number}>{index + 1}</span>
      {changing && (
        <span className={styles.spinner}>
          <Spinner />
        </span>
      )}
      <div className={styles.words}>
        {word && (
          <span className={styles.word} style={{ color: word.color }}>
            {word.label}
          </span>
        )}
        <p className={styles.text}>{text}</p>
        {!note && pick?.url ? (
          <WebLink address={pick.url}>{pick.credit ? `출처 · ${pick.credit} ↗` : '링크'}</WebLink>
        ) : (
          <p className={styles.footer}>{sceneFooter(scene)}</p>
        )}
      </div>
      <button
        type="button"
        className={styles.choose}
        aria-pressed={chosen}
        aria-label={`${index + 1}번 장면`}
        onClick={onChoose}
      />
    </li>
  )
}
