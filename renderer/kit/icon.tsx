/*
 * Draws stroked line icons as inline SVG. `iconPaths` holds the path strings, `Icon` turns any
 * such string into an `svg`, and the small components at the end pass it one fixed path. Unless
 * told otherwise, an icon takes its colour from the text around it.
 */
import type { CSSProperties } from 'react'

/** Each icon is one stroked path on a 24 × 24 grid. */
export const iconPaths = {
  check: 'M5 12.5l4.5 4.5L19 7.5',
  back: 'M15 5l-7 7 7 7',
  fwd: 'M9 5l7 7-7 7',
  spark: 'M12 3v4M12 17v4M3 12h4M17 12h4M5.6 5.6l2.8 2.8M15.6 15.6l2.8 2.8M18.4 5.6l-2.8 2.8M8.4 15.6l-2.8 2.8',
  link: 'M10 14a4.5 4.5 0 0 0 6.4 0l3-3A4.5 4.5 0 0 0 13 4.6l-1.2 1.2M14 10a4.5 4.5 0 0 0-6.4 0l-3 3a4.5 4.5 0 0 0 6.4 6.4l1.2-1.2',
  play: 'M8 5.5v13l10.5-6.5z',
  pause: 'M8.5 5.5v13M15.5 5.5v13',
  cog: 'M12 9a3 3 0 1 0 0 6 3 3 0 0 0 0-6zM10.3 3.5h3.4l.5 2.5 1.7 1 2.4-.8 1.7 2.9-1.9 1.7v2.4l1.9 1.7-1.7 2.9-2.4-.8-1.7 1-.5 2.5h-3.4l-.5-2.5-1.7-1-2.4.8L4 14.9l1.9-1.7v-2.4L4 9.1l1.7-2.9 2.4.8 1.7-1z',
  folder:
    'M3.5 18V6.5A1.5 1.5 0 0 1 5 5h4.5l2 2.5H19A1.5 1.5 0 0 1 20.5 9v9a1.5 1.5 0 0 1-1.5 1.5H5A1.5 1.5 0 0 1 3.5 18z',
  copy: 'M10.5 9h8A1.5 1.5 0 0 1 20 10.5v8a1.5 1.5 0 0 1-1.5 1.5h-8A1.5 1.5 0 0 1 9 18.5v-8A1.5 1.5 0 0 1 10.5 9zM15 5.5A1.5 1.5 0 0 0 13.5 4h-8A1.5 1.5 0 0 0 4 5.5v8A1.5 1.5 0 0 0 5.5 15',
  add: 'M12 5v14M5 12h14',
  bell: 'M6 16.5V11a6 6 0 0 1 12 0v5.5l1.5 1.5h-15zM10 20.5a2.2 2.2 0 0 0 4 0',
  key: 'M8 11a4 4 0 1 0 0 8 4 4 0 0 0 0-8zM10.9 12.1L19.5 3.5M16 7l3 3M13.5 9.5l2 2',
  trash:
    'M4.5 7h15M9.5 7V4.5h5V7M6.5 7l.8 12a1.5 1.5 0 0 0 1.5 1.4h6.4a1.5 1.5 0 0 0 1.5-1.4l.8-12M10.2 11v5.5M13.8 11v5.5',
  arrow: 'M5 12h14M13 6l6 6-6 6',
  camera:
    'M4 8.5A1.5 1.5 0 0 1 5.5 7h2.7l1.5-2.5h4.6L15.8 7h2.7A1.5 1.5 0 0 1 20 8.5v9a1.5 1.5 0 0 1-1.5 1.5h-13A1.5 1.5 0 0 1 4 17.5zM12 9.5a3.5 3.5 0 1 0 0 7 3.5 3.5 0 0 0 0-7z',
} as const

/**
 * `path` is any string of SVG path data, not just an entry of `iconPaths`, but its coordinates
 * have to fit the 24 × 24 view box.
 */
interface IconProps {
  readonly path: string
  readonly size?: number
  readonly fill?: string
  readonly stroke?: string
  readonly strokeWidth?: number
  readonly style?: CSSProperties
}

/**
 * The stroke width counts in grid units and scales with the icon: 1.7 at size 18 is drawn about
 * 1.3 pixels wide. `style` is spread last, so a caller can override `flexShrink`. The icon is
 * hidden from screen readers, so a button with nothing else in it needs its own label.
 */
export function Icon({ path, size = 18, fill = 'none', stroke = 'currentColor', strokeWidth = 1.7, style }: IconProps) {
  return (
    <svg
      aria-hidden="true"
      width={size}
      height={size}
      viewBox="0 0 24 24"
      fill={fill}
      stroke={stroke}
      strokeWidth={strokeWidth}
      strokeLinecap="round"
      strokeLinejoin="round"
      style={{ flexShrink: 0, ...style }}
    >
      <path d={path} />
    </svg>
  )
}

/**
 * Without a size, or with 0, none is passed on and the default of `Icon`, 18, applies.
 */
export function CameraIcon({ size }: { readonly size?: number }) {
  return <Icon path={iconPaths.camera} {...(size ? { size } : {})} />
}

export function TrashIcon({ size = 11 }: { readonly size?: number }) {
  return <Icon path={iconPaths.trash} size={size} />
}
