/*
 * Draws one part of the preview as a button, which lets it take the focus and receive arrow keys.
 * Place, colour and opacity go to the stylesheet as custom properties.
 */
import type { ComponentProps } from 'react'
import { classNames } from '../../kit/class-names.ts'
import styles from './movable-element.module.css'
import type { PreviewElement } from './preview-elements.tsx'

interface MovableElementProps extends PreviewElement {
  /**
   * The edge from which y is counted.
   */
  readonly from: 'top' | 'bottom'
  readonly tone: string
  readonly opacity: number
  readonly state: 'selected' | 'dragged' | null
  /**
   * Spread first on the button, so the attributes written after it win.
   */
  readonly handlers: ComponentProps<'button'>
}

export function MovableElement(props: MovableElementProps) {
  const { from, tone, opacity, state, atMargin } = props
  return (
    <button
      {...props.handlers}
      type="button"
      className={classNames(styles.element, styles[from], atMargin && styles.atMargin, state && styles[state])}
      style={{ '--x': `${props.x}%`, '--y': `${props.y}%`, '--tone': tone, '--opacity': opacity }}
      title="끌어서 옮기기 · 화살표 키로 조금씩"
      aria-label={props.name}
    >
      {props.content}
    </button>
  )
}
