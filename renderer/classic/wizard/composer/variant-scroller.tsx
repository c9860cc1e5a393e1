/*
 * Shows its children in a horizontal strip and offers a button towards each side on which
 * something is still hidden. Scrolling, a new size or another number of children has the strip
 * measured again, and the measurement decides which buttons and edge styles are drawn. A button
 * only scrolls the strip; the scroll events that follow bring the state up to date.
 */
import { Children, type ReactNode, useEffect, useRef, useState } from 'react'
import { classNames } from '../../../kit/class-names.ts'
import { Icon, iconPaths } from '../../../kit/icon.tsx'
import styles from './variant-scroller.module.css'

/**
 * Has to match the space between columns in the stylesheet, in pixels, or the steps drift away
 * from the column edges.
 */
const gap = 12
/**
 * Counts only when there is no element to measure and the strip itself has no width.
 */
const usualWidth = 300

interface Reach {
  readonly left: boolean
  readonly right: boolean
}

/** Columns side by side, moved on one at a time. */
export function VariantScroller({ children }: { readonly children: ReactNode }) {
  const strip = useRef<HTMLDivElement>(null)
  const [reach, setReach] = useState<Reach>({ left: false, right: false })
  const count = Children.count(children)
  // biome-ignore lint/correctness/useExhaustiveDependencies: more columns reach further
  useEffect(() => {
    const element = strip.current
    if (!element) return undefined
    const look = () => {
      const { scrollLeft, clientWidth, scrollWidth } = element
      // Within 4 pixels of an end counts as being there, so fractional scroll positions don't
      // leave a button with nothing to reach.
      const [left, right] = [scrollLeft > 4, Math.ceil(scrollLeft + clientWidth) < scrollWidth - 4]
      // Scroll events come in quick succession; handing back the known object lets React skip the
      // render when neither side changed.
      setReach((known) => (known.left === left && known.right === right ? known : { left, right }))
    }
    look()
    const sizes = new ResizeObserver(look)
    sizes.observe(element)
    element.addEventListener('scroll', look, { passive: true })
    return () => {
      sizes.disconnect()
      element.removeEventListener('scroll', look)
    }
  }, [count])
  const page = (direction: -1 | 1) => {
    const element = strip.current
    if (!element) return
    const first = element.firstElementChild
    const step = (first instanceof HTMLElement ? first.offsetWidth : element.clientWidth || usualWidth) + gap
    // Rounding first lands on a column edge even from between two columns: with columns of 300 the
    // step is 312, so 400 is nearest to column 1 and a move right goes to 624.
    element.scrollTo({ left: (Math.round(element.scrollLeft / step) + direction) * step, behavior: 'smooth' })
  }
  return (
    <div className={classNames(styles.frame, reach.left && styles.before, reach.right && styles.after)}>
      <div ref={strip} className={styles.strip}>
        {children}
      </div>
      {reach.left && (
        <button type="button" className={styles.left} aria-label="왼쪽으로 스크롤" onClick={() => page(-1)}>
          <Icon path={iconPaths.back} size={16} />
        </button>
      )}
      {reach.right && (
        <button type="button" className={styles.right} aria-label="오른쪽으로 스크롤" onClick={() => page(1)}>
          <Icon path={iconPaths.fwd} size={16} />
        </button>
      )}
    </div>
  )
}
