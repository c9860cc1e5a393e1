/*
 * Looks up a line drawing by the kind of layer and renders it as an icon in the given tone. A kind
 * without a drawing renders nothing, so callers need not check first.
 */
import { Icon } from '../../kit/icon.tsx'

/** Stroked paths on a grid of 24. */
const pictures: Readonly<Record<string, string>> = {
  prep: 'M8 8a4 4 0 1 0 0 8 4 4 0 0 0 0-8zM12 12h9M17 12v4M21 12v3',
  voice: 'M12 3a3 3 0 0 0-3 3v5a3 3 0 0 0 6 0V6a3 3 0 0 0-3-3zM5.5 11a6.5 6.5 0 0 0 13 0M12 17.5V21',
  letterbox: 'M8 3h8a2 2 0 0 1 2 2v14a2 2 0 0 1-2 2H8a2 2 0 0 1-2-2V5a2 2 0 0 1 2-2zM6 7.5h12M6 16.5h12',
  screen: 'M8 3h8a2 2 0 0 1 2 2v14a2 2 0 0 1-2 2H8a2 2 0 0 1-2-2V5a2 2 0 0 1 2-2zM9 6.5h6M9 9.5h6M9 12.5h4',
  name: 'M4 5h9l7 7-7.5 7.5L4 11zM8 8a1 1 0 1 0 0 2 1 1 0 0 0 0-2z',
  frame: 'M7 7l-5 5 5 5M17 7l5 5-5 5M12 4v16',
  subs: 'M5 4h14a2 2 0 0 1 2 2v9a2 2 0 0 1-2 2h-8l-4.5 4v-4H5a2 2 0 0 1-2-2V6a2 2 0 0 1 2-2zM7.5 8.5h9M7.5 12.5h6',
  sub: 'M5 4h14a2 2 0 0 1 2 2v12a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2V6a2 2 0 0 1 2-2zM6.5 12.5h11M8.5 16h7',
  caption: 'M8 3h8a2 2 0 0 1 2 2v14a2 2 0 0 1-2 2H8a2 2 0 0 1-2-2V5a2 2 0 0 1 2-2zM9 14.5h6M10 17.5h4',
  logo: 'M5 4h14a2 2 0 0 1 2 2v12a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2V6a2 2 0 0 1 2-2zM8.5 8a1 1 0 1 0 0 2 1 1 0 0 0 0-2zM3.5 18l5.5-5 3 2.5 4-4.5 4.5 5',
  bumper: 'M3 17V9M21 17V9M3 12a9 6 0 0 1 18 0M3 17h18M8 17v-6M12 17v-7.5M16 17v-6',
  sfx: 'M4 9.5v5h3.5L13 19V5L7.5 9.5zM16.5 8.5a5 5 0 0 1 0 7',
  deliver:
    'M6 3.5a2.5 2.5 0 1 0 0 5 2.5 2.5 0 0 0 0-5zM6 15.5a2.5 2.5 0 1 0 0 5 2.5 2.5 0 0 0 0-5zM8 7.5L20 18M8 16.5L20 6',
  edit: 'M4 6h16M4 12h16M4 18h16M9 4v4M15 10v4M7 16v4',
}

/**
 * The kind is a plain string, so the compiler does not catch a misspelt one; the icon is simply
 * absent.
 */
interface LayerIconProps {
  readonly kind: string
  readonly tone: string
  readonly size?: number
}

export function LayerIcon({ kind, tone, size = 16 }: LayerIconProps) {
  // The Record type promises a string for any key, but an unlisted kind gives undefined at run
  // time. The test below is what handles that, so it must stay.
  const path = pictures[kind]
  return path ? <Icon path={path} size={size} stroke={tone} strokeWidth={2} /> : null
}
