import type { CSSProperties } from 'react'
import { clockText } from '../../../common/search/clock-text.ts'
import { Button, type ButtonProps } from '../../kit/classic/button.tsx'
import { Icon } from '../../kit/icon.tsx'
import { LoadedPicture } from '../../kit/loaded-picture.tsx'
import { colorForName, isBarMatched, searchIcons, searchTheme, toPercent, waveBars } from './search-theme.ts'
import styles from './search-widgets.module.css'

const buttonHeights = { sm: 32, md: 40, lg: 50 } as const

/** The classic button, a little taller. */
export function SearchButton(props: ButtonProps) {
  // The height comes before the caller's style, so a height given there wins. Without a size the
  // button is 40 high.
  return <Button {...props} style={{ height: buttonHeights[props.size ?? 'md'], ...props.style }} />
}

interface SearchPillProps {
  readonly children: string
  readonly color: string
  readonly icon?: keyof typeof searchIcons
  readonly solid?: boolean
}

export function SearchPill({ children, color, icon, solid = false }: SearchPillProps) {
  // A solid pill is painted here with white text; otherwise the colour is handed to the stylesheet
  // as `--pill`.
  return (
    <span className={styles.pill} style={solid ? { background: color, color: '#ffffff' } : { '--pill': color }}>
      {icon && <Icon path={searchIcons[icon]} size={12} strokeWidth={2} />}
      {children}
    </span>
  )
}

/** Stands in for the picture of a clip. */
export function ColorTile({ name }: { readonly name: string }) {
  return <span className={styles.tile} style={{ '--tile': colorForName(name) }} aria-hidden="true" />
}

interface ChannelAvatarProps {
  readonly title: string
  readonly picture: string
  readonly size: number
}

/**
 * Spreading the title splits it by code points, so a leading emoji is not cut in the middle of its
 * surrogate pair. An empty title gives a question mark.
 */
export function ChannelAvatar({ title, picture, size }: ChannelAvatarProps) {
  return (
    <span className={styles.avatar} style={{ width: size, height: size, background: colorForName(title) }}>
      {[...title][0] ?? '?'}
      <LoadedPicture src={picture} className={styles.cover} />
    </span>
  )
}

/**
 * The circumference of the ring's circle, about 132 units. The 21 is the `r` of the circles below
 * and must change with it.
 */
const ringLength = 2 * Math.PI * 21

/** How sure a match is. */
export function ConfidenceRing({ value, size }: { readonly value: number; readonly size: number }) {
  // Held between 0 and 1, so the painted part cannot be negative or longer than the ring.
  const share = Math.min(1, Math.max(0, value))
  // Each limit belongs to the better colour: 0.85 is already success and 0.6 already warning,
  // while 0.59 is muted.
  const color = share >= 0.85 ? searchTheme.success : share >= 0.6 ? searchTheme.warning : searchTheme.muted
  // The gap after the dash is a full ring long, so the dash does not come round a second time: a
  // share of 0.5 paints about 66 of the 132 units.
  return (
    <span className={styles.ring} style={{ width: size, height: size, color }}>
      <svg viewBox="0 0 48 48" width={size} height={size} fill="none" strokeWidth="4" aria-hidden="true">
        <circle cx="24" cy="24" r="21" className={styles.track} />
        <circle
          cx="24"
          cy="24"
          r="21"
          className={styles.fill}
          stroke="currentColor"
          strokeDasharray={`${ringLength * share} ${ringLength}`}
        />
      </svg>
      <span className={styles.percent}>
        {toPercent(value)}
        <small>%</small>
      </span>
    </span>
  )
}

interface MatchPlaceProps {
  readonly range: readonly [number, number]
  /** Of the original, in seconds. */
  readonly length: number
  readonly color: string
}

/** Shows roughly where in the original the stretch lies. */
export function MatchWaveBar({
  range,
  length,
  color,
  height,
  seed,
}: MatchPlaceProps & { readonly height: number; readonly seed: number }) {
  // The heights come from the seed alone and say nothing about the sound; the colour carries the
  // match. For [60, 120] in a length of 240, bars 16 to 32 of the 64 are painted.
  return (
    <span className={styles.wave} style={{ height }} aria-hidden="true">
      {waveBars(seed).map((share, bar) => (
        <span
          // biome-ignore lint/suspicious/noArrayIndexKey: a bar is its place in the row
          key={bar}
          style={{
            height: `${share * 100}%`,
            ...(isBarMatched(bar, range, length) ? { background: color } : { opacity: 0.55 }),
          }}
        />
      ))}
    </span>
  )
}

/**
 * Draws the stretch to scale on a line that runs from 0:00 to the full length. The length must be
 * above zero, as the places are shares of it.
 */
export function SourcePositionBar({ range: [start, end], length, color }: MatchPlaceProps) {
  const from = Math.min(1, Math.max(0, start / length))
  // The band stops at the end of the line but keeps at least 1.2 percent, so a short match can
  // still be seen: [60, 66] in 6000 would be 0.1 percent.
  const width = Math.max(0.012, Math.min(1 - from, (end - start) / length))
  // The marker below sits on the middle of the stretch, in whole percent: [60, 120] in 600 puts it
  // at 15.
  const band: CSSProperties = { left: `${from * 100}%`, width: `${width * 100}%`, background: color }
  return (
    <span className={styles.position}>
      <span className={styles.line}>
        <span className={styles.band} style={band} />
        <span
          className={styles.marker}
          style={{ left: `${toPercent((start + end) / 2 / length)}%`, background: color }}
        />
      </span>
      <span className={styles.ends}>
        <span>0:00</span>
        <span>{`전체 ${clockText(length)}`}</span>
      </span>
    </span>
  )
}

interface SourceThumbProps {
  readonly picture: string | null
  readonly color: string
  readonly width: number
  readonly height: number
  /** From the video platform. */
  readonly shared?: boolean
}

/**
 * The picture may be null; the thumb keeps its size and background colour either way. It is hidden
 * from screen readers, so the name has to stand beside it as text.
 */
export function SourceThumb({ picture, color, width, height, shared = false }: SourceThumbProps) {
  return (
    <span className={styles.thumb} style={{ width, height, background: color }} aria-hidden="true">
      <LoadedPicture src={picture} className={styles.cover} />
      {shared && (
        <span className={styles.mark}>
          <Icon path={searchIcons.youtube} size={14} />
        </span>
      )}
    </span>
  )
}
