import type { TextLook } from './short-look.ts'
import type { Subtitle } from './subtitle-file.ts'

/** A finished short before it becomes an editor's project. All times in seconds. */
export interface Timeline {
  readonly name: string
  readonly clips: readonly TimelineClip[]
  readonly sounds: readonly TimelineSound[]
  readonly subtitles: readonly (Subtitle & { readonly look?: TextLook | null })[]
  /** Lies over the film from beginning to end. */
  readonly overlay?: string
  readonly zoom?: number
  readonly mirrored?: boolean
}

export interface TimelineClip {
  readonly file: string
  /** Where the piece begins in its film. */
  readonly from: number
  readonly seconds: number
  readonly at: number
}

export interface TimelineSound {
  readonly file: string
  readonly seconds: number
  readonly at: number
}

export const frameSize = { width: 1080, height: 1920 }

export function timelineSeconds({ clips, sounds, subtitles }: Timeline): number {
  const ends = [...clips, ...sounds].map(({ at, seconds }) => at + seconds)
  return Math.max(0, ...ends, ...subtitles.map(({ to }) => to))
}
