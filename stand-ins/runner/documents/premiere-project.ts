/*
 * Writes a short as two files side by side: a small project file, and an xmeml sequence with two
 * video tracks and one audio track. Times stay in seconds until they are printed as frames, at the
 * one rate that the rate elements repeat. The XML is put together from strings, so names and file
 * URLs have to pass through escaped.
 */
import { mkdirSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { pathToFileURL } from 'node:url'
import { escaped } from './escaped.ts'
import { frameSize, type Timeline, timelineSeconds } from './timeline.ts'

const framesPerSecond = 30
const frames = (seconds: number) => Math.round(seconds * framesPerSecond)

/**
 * Writes the project file, which is well-formed but holds no more than the sequence's facts, and beside it the sequence
 * in the exchange format that Premiere imports.
 */
export function writePremiereProject(file: string, timeline: Timeline): void {
  mkdirSync(path.dirname(file), { recursive: true })
  const seconds = timelineSeconds(timeline)
  const facts = `<Sequence Name="${escaped(timeline.name)}" Duration="${frames(seconds)}"/>`
  writeFileSync(file, `<?xml version="1.0" encoding="UTF-8"?>\n<PremiereData Version="3">${facts}</PremiereData>\n`)
  // A project film.prproj gets film.xml next to it.
  writeFileSync(`${file.slice(0, -path.extname(file).length)}.xml`, exchangeFile(timeline, seconds))
}

function exchangeFile(timeline: Timeline, seconds: number): string {
  const rate = `<rate><timebase>${framesPerSecond}</timebase><ntsc>FALSE</ntsc></rate>`
  // Start and end are places in the sequence, in and out are places in the source: from 4, length
  // 2.5, at 10 gives 300 to 375 and 120 to 195. The end is rounded from the sum, so a clip that
  // begins where another ends gets the same frame. The name keeps ids of different tracks apart. A
  // file URL can still hold an ampersand, which is why it is escaped too.
  const clip = (name: string, index: number, file: string, from: number, length: number, at: number) => `
          <clipitem id="${name}-${index}">
            <name>${escaped(path.basename(file))}</name>${rate}
            <start>${frames(at)}</start><end>${frames(at + length)}</end>
            <in>${frames(from)}</in><out>${frames(from + length)}</out>
            <file id="${name}-file-${index}"><pathurl>${escaped(pathToFileURL(file).href)}</pathurl>${rate}</file>
          </clipitem>`
  const pictures = timeline.clips.map((item, index) => clip('v', index, item.file, item.from, item.seconds, item.at))
  const overlays = timeline.overlay ? [clip('o', 0, timeline.overlay, 0, seconds, 0)] : []
  const sounds = timeline.sounds.map((item, index) => clip('a', index, item.file, 0, item.seconds, item.at))
  const size = `<width>${frameSize.width}</width><height>${frameSize.height}</height>`
  return `<?xml version="1.0" encoding="UTF-8"?>
<!DOCTYPE xmeml>
<xmeml version="4">
  <sequence id="sequence">
    <name>${escaped(timeline.name)}</name><duration>${frames(seconds)}</duration>${rate}
    <media>
      <video>
        <format><samplecharacteristics>${size}${rate}</samplecharacteristics></format>
        <track>${pictures.join('')}
        </track>
        <track>${overlays.join('')}
        </track>
      </video>
      <audio>
        <track>${sounds.join('')}
        </track>
      </audio>
    </media>
  </sequence>
</xmeml>
`
}
