/*
 * Draws a button coloured by the theme around it. The kind picks a fill, text and border colour
 * from the theme, which reach the style sheet as CSS custom properties, while the size picks a
 * class and the size of the icons. Without a provider the context's default, the light theme,
 * applies.
 */
import { type CSSProperties, type ReactNode, useContext } from 'react'
import { classNames } from '../class-names.ts'
import { Icon } from '../icon.tsx'
import styles from './button.module.css'
import { ThemeContext, type ThemeTokens } from './theme.ts'

export type ButtonKind = 'primary' | 'accent' | 'secondary' | 'ghost'
export type ButtonSize = 'sm' | 'md' | 'lg'

const iconSizes: Readonly<Record<ButtonSize, number>> = { sm: 14, md: 15, lg: 18 }

/**
 * Primary swaps the theme's text and page colours, so it is dark on the light theme and light on
 * the dark one.
 */
function kindColors(kind: ButtonKind, theme: ThemeTokens): { fill: string; text: string; border: string } {
  switch (kind) {
    case 'primary':
      return { fill: theme.text, text: theme.bg, border: theme.text }
    case 'accent':
      return { fill: theme.accent, text: '#ffffff', border: theme.accent }
    case 'secondary':
      return { fill: theme.surface, text: theme.text, border: theme.borderStrong }
    case 'ghost':
      return { fill: 'transparent', text: theme.textSoft, border: 'transparent' }
  }
}

export interface ButtonProps {
  readonly children?: ReactNode
  readonly kind?: ButtonKind
  readonly size?: ButtonSize
  /** Icon paths, drawn before and after the label. */
  readonly icon?: string
  readonly iconRight?: string
  readonly onClick?: () => void
  readonly disabled?: boolean
  readonly type?: 'button' | 'submit'
  readonly style?: CSSProperties
  readonly title?: string
  /** Name for assistive technology; needed where only an icon shows. */
  readonly label?: string
}

/**
 * `type` defaults to 'button' because HTML's own default would submit a surrounding form. `style`
 * is spread after the custom properties, so a caller can replace those as well as add to them.
 */
export function Button(props: ButtonProps) {
  const { kind = 'primary', size = 'md', type = 'button', icon, iconRight } = props
  const colors = kindColors(kind, useContext(ThemeContext))
  return (
    <button
      type={type}
      className={classNames(styles.button, styles[size])}
      style={{
        '--button-fill': colors.fill,
        '--button-text': colors.text,
        '--button-border': colors.border,
        ...props.style,
      }}
      disabled={props.disabled}
      title={props.title}
      aria-label={props.label}
      onClick={props.onClick}
    >
      {icon && <Icon path={icon} size={iconSizes[size]} strokeWidth={2} />}
      {props.children}
      {iconRight && <Icon path={iconRight} size={iconSizes[size]} strokeWidth={2} />}
    </button>
  )
}
