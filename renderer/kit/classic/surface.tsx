/*
 * Building blocks of the classic screens, with classes from the style sheet and colours set
 * inline. Cards, titles and paragraphs follow the theme context. The page frame stays on the light
 * theme and the badge defaults to its accent, so a provider with another theme leaves those two as
 * they are.
 */
import { type CSSProperties, type ReactNode, useContext } from 'react'
import styles from './surface.module.css'
import { lightTheme, ThemeContext } from './theme.ts'

interface WithChildren {
  readonly children?: ReactNode
}

/** The full-size light frame of every screen but the team workspace. */
export function PageFrame({ children }: WithChildren) {
  return (
    <div className={styles.frame} style={{ background: lightTheme.bg, color: lightTheme.text }}>
      {children}
    </div>
  )
}

interface CardProps extends WithChildren {
  readonly padding?: number
  readonly style?: CSSProperties
}

/**
 * `style` is spread last, so it can override the padding and the theme's colours.
 */
export function Card({ children, padding = 24, style }: CardProps) {
  const theme = useContext(ThemeContext)
  return (
    <div
      className={styles.card}
      style={{ padding, background: theme.surface, borderColor: theme.border, color: theme.text, ...style }}
    >
      {children}
    </div>
  )
}

export function PageTitle({ children }: WithChildren) {
  return (
    <h1 className={styles.title} style={{ color: useContext(ThemeContext).text }}>
      {children}
    </h1>
  )
}

export function Paragraph({ children }: WithChildren) {
  return (
    <p className={styles.paragraph} style={{ color: useContext(ThemeContext).textSoft }}>
      {children}
    </p>
  )
}

interface BadgeProps extends WithChildren {
  /** Six hexadecimal digits after a "#"; the soft form adds its own opacity. */
  readonly color?: string
  readonly soft?: boolean
}

/**
 * The soft form appends `22` as alpha digits: `#c96442` becomes `#c9644222`, which is 34/255 or
 * about 13% opaque. A named colour or an `rgb()` value would give an invalid background there,
 * though it would work with `soft` off.
 */
export function Badge({ children, color = lightTheme.accent, soft = true }: BadgeProps) {
  return (
    <span
      className={styles.badge}
      style={soft ? { background: `${color}22`, color } : { background: color, color: '#ffffff' }}
    >
      {children}
    </span>
  )
}

export function LegendSwatch({ color, label }: { readonly color: string; readonly label: string }) {
  return (
    <span className={styles.legend}>
      <span className={styles.swatch} style={{ background: color }} />
      {label}
    </span>
  )
}
