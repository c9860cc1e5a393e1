/*
 * Runs ffprobe and ffmpeg as child processes and turns what they print into facts, pictures, cut
 * films and stretches of speech. The work goes through runMediaTool, which gathers both output
 * streams in memory and turns a failed run into a RunnerFault. Facts and single frames come back
 * on the standard output, a cut goes straight to its target file, and pauses are read from the
 * message stream. Work that is handed in lends its abort signal, so cancelling it ends the tool
 * too.
 */
import { spawn } from 'node:child_process'
import { existsSync } from 'node:fs'
import path from 'node:path'
import { listOf, parseJson, recordOf, textOrNull } from '../../../common/json-fields.ts'
import { RunnerFault, type Work } from '../work.ts'

type Tool = 'ffmpeg' | 'ffprobe'

/**
 * Without the folder, or when the tool is not in it, the bare name is returned and spawn looks it
 * up on the PATH.
 */
function pathOf(tool: Tool): string {
  const folder = process.env.KESTRELBY_FFMPEG_DIR
  const own = folder && path.join(folder, process.platform === 'win32' ? `${tool}.exe` : tool)
  return own && existsSync(own) ? own : tool
}

interface ToolOutput {
  readonly output: Buffer
  readonly messages: string
}

/** Runs a media tool; it ends together with the work that it belongs to. */
export function runMediaTool(tool: Tool, args: readonly string[], work?: Work): Promise<ToolOutput> {
  return new Promise((resolve, reject) => {
    const child = spawn(pathOf(tool), args, {
      stdio: ['ignore', 'pipe', 'pipe'],
      windowsHide: true,
      ...(work && { signal: work.signal }),
    })
    const output: Buffer[] = []
    const messages: Buffer[] = []
    child.stdout.on('data', (chunk: Buffer) => output.push(chunk))
    child.stderr.on('data', (chunk: Buffer) => messages.push(chunk))
    child.on('error', (error) => {
      // An abort also arrives as an error event. It is passed on unchanged, so that a cancelled
      // job is not reported as a tool that is not installed.
      if (work?.signal.aborted) reject(error)
      else
        reject(
          new RunnerFault(-32000, `${tool}을 실행하지 못했어요 — 설치되어 있는지 확인해 주세요. (${error.message})`),
        )
    })
    // Waits for close, not exit: only then have both pipes ended and the chunks are complete.
    child.on('close', (code) => {
      const said = Buffer.concat(messages).toString('utf8')
      if (code === 0) resolve({ output: Buffer.concat(output), messages: said })
      else reject(new RunnerFault(-32000, `영상을 처리하지 못했어요. (${said.trim().split('\n').at(-1) ?? code})`))
    })
  })
}

export interface MediaFacts {
  readonly seconds: number
  readonly bytes: number
  readonly width: number
  readonly height: number
}

export async function probeMedia(file: string): Promise<MediaFacts> {
  const args = ['-v', 'error', '-show_entries', 'format=duration,size:stream=width,height', '-of', 'json', file]
  const report = recordOf(parseJson((await runMediaTool('ffprobe', args)).output.toString('utf8')))
  const format = recordOf(report.format)
  // Sound streams have no width, so this finds the first stream with a picture; a file of sound
  // alone gets 0 by 0.
  const picture = listOf(report.streams)
    .map(recordOf)
    .find((stream) => typeof stream.width === 'number')
  return {
    seconds: Number(textOrNull(format.duration) ?? 0),
    bytes: Number(textOrNull(format.size) ?? 0),
    width: Number(picture?.width ?? 0),
    height: Number(picture?.height ?? 0),
  }
}

/** One picture of the film as JPEG. */
export async function frameAt(file: string, second: number, work?: Work): Promise<Buffer> {
  const seek = ['-v', 'error', '-ss', String(Math.max(0, second)), '-i', file]
  const { output } = await runMediaTool('ffmpeg', [...seek, '-frames:v', '1', '-f', 'mjpeg', '-q:v', '4', '-'], work)
  // A time after the end can still let ffmpeg exit with 0, so the empty output is what tells.
  if (output.length === 0) throw new RunnerFault(-32000, '그 시각에는 화면이 없어요.')
  return output
}

export const imageAnswer = (jpeg: Buffer) => ({ mime_type: 'image/jpeg', image_b64: jpeg.toString('base64') })

/** Copies a stretch of the film into a file of its own. */
export async function cutFilm(
  file: string,
  from: number,
  to: number,
  target: string,
  work: Work,
  filter: readonly string[] = [],
): Promise<void> {
  // Standing before -i, both options apply to the input, and -t is a length: from 12 to 15 gives
  // -t 3. The filter must follow the input because it belongs to the output.
  const range = ['-v', 'error', '-y', '-ss', String(from), '-t', String(to - from), '-i', file]
  const encode = ['-c:v', 'libx264', '-preset', 'ultrafast', '-crf', '28', '-pix_fmt', 'yuv420p', '-c:a', 'aac']
  await runMediaTool('ffmpeg', [...range, ...filter, ...encode, '-movflags', '+faststart', target], work)
}

export interface Stretch {
  readonly from: number
  readonly to: number
}

/** The stretches between pauses: what somebody says in one breath, as far as loudness can tell. */
export async function spokenStretches(file: string, work: Work, longest = 12): Promise<readonly Stretch[]> {
  const { seconds } = await probeMedia(file)
  const detect = [
    '-hide_banner',
    '-nostats',
    '-i',
    file,
    '-vn',
    '-af',
    'silencedetect=n=-35dB:d=0.35',
    '-f',
    'null',
    '-',
  ]
  // A film without sound is cut by the clock alone.
  const { messages } = await runMediaTool('ffmpeg', detect, work).catch((error) => {
    // Without this a cancelled job would pass for a film without sound and go on.
    work.signal.throwIfAborted()
    return { messages: String(error) }
  })
  const borders = [...messages.matchAll(/silence_(start|end): ([\d.]+)/g)].map(([, kind, at]) => ({
    kind,
    at: Number(at),
  }))
  const stretches: Stretch[] = []
  let from = 0
  // Ends the stretch that began at `from` and divides it evenly when it is too long: 0 to 30 with
  // a longest of 12 gives three parts of 10 seconds. Less than 0.3 seconds is dropped.
  const close = (to: number) => {
    const end = Math.min(to, seconds)
    const parts = Math.max(1, Math.ceil((end - from) / longest))
    if (end - from < 0.3) return
    for (let part = 0; part < parts; part += 1) {
      stretches.push({ from: from + ((end - from) * part) / parts, to: from + ((end - from) * (part + 1)) / parts })
    }
  }
  // The start of a silence ends a stretch and its end begins the next. In 10 seconds with silence
  // at 3.2–4 and 7.2–8, the loop yields 0–3.2 and 4–7.2, and the line after it adds 8–10.
  for (const border of borders) {
    if (border.kind === 'start') close(border.at)
    else from = border.at
  }
  // A last border of kind start means that the film ends in silence, so nothing is left to close.
  // With no borders the whole film is closed here.
  if (borders.at(-1)?.kind !== 'start') close(seconds)
  return stretches.map((stretch) => ({ from: round(stretch.from), to: round(stretch.to) }))
}

export const round = (value: number) => Math.round(value * 1000) / 1000
