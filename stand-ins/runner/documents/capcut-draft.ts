/*
 * Turns a timeline into the two JSON files of a draft: its content, and a list of facts about it.
 * Each clip, sound and subtitle becomes a material, and a segment on a track points to that
 * material by its id. Materials and segments are paired by index, so both have to be built from
 * the same lists in the same order. Later, keepMediaInDraft rewrites the paths under
 * materials.videos and materials.audios in draft_content.json, so those names have to agree with
 * it.
 */
import { randomUUID } from 'node:crypto'
import { mkdirSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import type { TextLook } from './short-look.ts'
import { frameSize, type Timeline, timelineSeconds } from './timeline.ts'

const microseconds = (seconds: number) => Math.round(seconds * 1_000_000)
/**
 * Start and length, not start and end: range(4, 2.5) gives start 4000000 and duration 2500000.
 */
const range = (start: number, seconds: number) => ({ start: microseconds(start), duration: microseconds(seconds) })
const id = () => randomUUID().toUpperCase()

/** Writes a draft folder with one track each for pictures, what lies over them, narration and subtitles. */
export function writeCapcutDraft(folder: string, timeline: Timeline): void {
  mkdirSync(folder, { recursive: true })
  const seconds = timelineSeconds(timeline)
  const { overlay, zoom = 1, mirrored = false } = timeline
  const overlays = overlay ? [{ file: overlay, from: 0, seconds, at: 0 }] : []
  // The overlay comes after all clips, so that the clips' indexes stay right and videos.at(-1)
  // finds it. The duration reaches to the end of the piece used: from 4 for 3 seconds gives
  // 7000000.
  const videos = [...timeline.clips, ...overlays].map((clip) => ({
    id: id(),
    type: /\.(jpg|png)$/.test(clip.file) ? 'photo' : 'video',
    path: clip.file,
    material_name: path.basename(clip.file),
    duration: microseconds(clip.from + clip.seconds),
    ...frameSize,
    has_audio: true,
  }))
  const audios = timeline.sounds.map((sound) => ({
    id: id(),
    type: 'extract_music',
    path: sound.file,
    name: path.basename(sound.file),
    duration: microseconds(sound.seconds),
  }))
  const texts = timeline.subtitles.map((subtitle) => ({
    id: id(),
    type: 'subtitle',
    content: JSON.stringify({ text: subtitle.text, styles: [textStyle(subtitle)] }),
  }))
  // The source is a piece of the material, the target its place in the film. Subtitles have no
  // source and pass null.
  const segment = (
    material: { readonly id: string } | undefined,
    source: object | null,
    target: object,
    clip: object = {},
  ) => ({
    id: id(),
    material_id: material?.id ?? '',
    source_timerange: source,
    target_timerange: target,
    speed: 1,
    volume: 1,
    visible: true,
    clip,
  })
  // In the tracks of clips and sounds, seconds is the item's own length; in the overlay's track it
  // is the length of the whole film.
  const content = {
    id: id(),
    name: timeline.name,
    fps: 30,
    duration: microseconds(seconds),
    canvas_config: { ...frameSize, ratio: '9:16' },
    materials: { videos, audios, texts },
    tracks: [
      {
        id: id(),
        type: 'video',
        segments: timeline.clips.map(({ from, seconds, at }, index) =>
          segment(videos[index], range(from, seconds), range(at, seconds), {
            scale: { x: zoom, y: zoom },
            flip: { horizontal: mirrored, vertical: false },
          }),
        ),
      },
      {
        id: id(),
        type: 'video',
        segments: overlays.map(() => segment(videos.at(-1), range(0, seconds), range(0, seconds))),
      },
      {
        id: id(),
        type: 'audio',
        segments: timeline.sounds.map(({ seconds, at }, index) =>
          segment(audios[index], range(0, seconds), range(at, seconds)),
        ),
      },
      {
        id: id(),
        type: 'text',
        segments: timeline.subtitles.map(({ from, to, look }, index) =>
          segment(texts[index], null, range(from, to - from), look ? { transform: fromCentre(look) } : {}),
        ),
      },
    ],
  }
  // Id and duration are taken from the content, so that both files agree.
  const facts = {
    draft_id: content.id,
    draft_name: path.basename(folder),
    draft_fold_path: folder,
    draft_root_path: path.dirname(folder),
    tm_draft_create: microseconds(Date.now() / 1000),
    tm_duration: content.duration,
  }
  writeFileSync(path.join(folder, 'draft_content.json'), JSON.stringify(content, null, 2))
  writeFileSync(path.join(folder, 'draft_meta_info.json'), JSON.stringify(facts, null, 2))
}

/**
 * The range covers the whole text, counted in UTF-16 units. Without a look the size is 8 and no
 * fill is written.
 */
const textStyle = ({ text, look }: Timeline['subtitles'][number]) => ({
  range: [0, text.length],
  size: look?.points ?? 8,
  ...(look && { fill: { content: { solid: { color: look.color } } } }),
})

/** CapCut counts from the middle, upwards, and to the edge is 1. */
const fromCentre = ({ xPct, yPct }: TextLook) => ({ x: (xPct - 50) / 50, y: (50 - yPct) / 50 })
