/*
 * Draws one lesson as a button with its picture, state, title and owner, which opens the lesson
 * whether or not it has a film yet.
 */
import { LoadedPicture } from '../../../kit/loaded-picture.tsx'
import styles from './lesson-card.module.css'
import type { LessonView } from './lesson-view.ts'
import { PlayMark } from './play-mark.tsx'

export function LessonCard({ lesson, onOpen }: { readonly lesson: LessonView; readonly onOpen: () => void }) {
  // Gives '3:20' for a film of known length, '재생' for one without a length, and '준비 중' while there
  // is no film.
  const state = lesson.video ? (lesson.dur ?? '재생') : '준비 중'
  return (
    <button type="button" className={styles.card} onClick={onOpen}>
      <span className={styles.picture}>
        <LoadedPicture className={styles.thumbnail} src={lesson.thumbnail} />
        <PlayMark className={styles.mark} size={31} />
        <span className={styles.state}>{state}</span>
      </span>
      <span className={styles.title}>{lesson.title}</span>
      <span className={styles.owner}>{lesson.owner}</span>
    </button>
  )
}
