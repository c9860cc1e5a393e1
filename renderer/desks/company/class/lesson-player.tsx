/*
 * Shows one lesson in a modal layer: the embedded film or a waiting notice, then the facts, the
 * numbered points and the buttons. It doesn't know the other lessons; the caller passes callbacks
 * for the neighbours, and the buttons and the arrow keys both go through them. Moving on just
 * changes the props, so the component can stay mounted from lesson to lesson, while the key on the
 * iframe gives each film a frame of its own.
 */
import { useEffect, useEffectEvent } from 'react'
import { Button } from '../../../kit/button.tsx'
import { ModalLayer } from '../../../kit/dialogs/modal-layer.tsx'
import styles from './lesson-player.module.css'
import { type LessonView, lessonEmbedUrl } from './lesson-view.ts'
import { PlayMark } from './play-mark.tsx'

interface LessonPlayerProps {
  readonly lesson: LessonView
  /** Where the lesson stands among the others. */
  readonly place: string
  /** Null at the first lesson. */
  readonly onPrevious: (() => void) | null
  /** Null at the last lesson. */
  readonly onNext: (() => void) | null
  /**
   * Shared by the modal layer, the ✕ over the film and the button in the footer.
   */
  readonly onClose: () => void
}

/** One lesson over the whole window: its film and what to keep in mind. The arrow keys go on to the next. */
export function LessonPlayer({ lesson, place, onPrevious, onNext, onClose }: LessonPlayerProps) {
  // An effect event sees the props of the latest render although the listener is added only once.
  // With a plain closure, the listener would keep the neighbours of the lesson opened first, and a
  // second ArrowRight would lead to the same lesson again.
  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    // At either end the callback is null and the key does nothing.
    if (event.key === 'ArrowRight') onNext?.()
    if (event.key === 'ArrowLeft') onPrevious?.()
  })
  // Listens on the window, so the keys work without focus on a button. The empty list is enough
  // because onKeyDown is an effect event, which does not belong among the dependencies.
  useEffect(() => {
    const listener = (event: KeyboardEvent) => onKeyDown(event)
    window.addEventListener('keydown', listener)
    // Must get the same function that was added, or the listener would stay behind after the
    // player closes and go on changing lessons.
    return () => window.removeEventListener('keydown', listener)
  }, [])
  return (
    <ModalLayer label={lesson.title} className={styles.box} onClose={onClose}>
      <div className={styles.screen}>
        {lesson.video ? (
          <iframe
            key={lesson.key}
            className={styles.film}
            src={lessonEmbedUrl(lesson.video)}
            title={lesson.title}
            allow="autoplay; encrypted-media; fullscreen; picture-in-picture"
            // The players play only for a page that says who it is.
            referrerPolicy="strict-origin-when-cross-origin"
          />
        ) : (
          <div className={styles.waiting}>
            <PlayMark size={64} />
            <p>강의 영상을 찍고 있어요</p>
          </div>
        )}
        <button type="button" className={styles.close} aria-label="닫기" onClick={onClose}>
          ✕
        </button>
      </div>
      <div className={styles.words}>
        <h2 className={styles.title}>{lesson.title}</h2>
        <p className={styles.facts}>
          <span className={styles.owner}>{lesson.owner}</span>
          {lesson.dur && <span>{lesson.dur}</span>}
          <span>·</span>
          <span>{place}</span>
        </p>
        <p className={styles.desc}>{lesson.desc}</p>
        <ol className={styles.points}>
          {lesson.points.map((point, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: two points may read alike
            <li key={index} className={styles.point}>
              <span className={styles.number}>{String(index + 1).padStart(2, '0')}</span>
              <span>{point}</span>
            </li>
          ))}
        </ol>
        <footer className={styles.actions}>
          <Button look="bannerQuiet" disabled={!onPrevious} onClick={() => onPrevious?.()}>
            ← 이전
          </Button>
          <Button look="banner" disabled={!onNext} onClick={() => onNext?.()}>
            {onNext ? '다음 →' : '마지막이에요'}
          </Button>
          <span className={styles.gap} />
          <Button look="bannerQuiet" onClick={onClose}>
            닫기
          </Button>
        </footer>
      </div>
    </ModalLayer>
  )
}
