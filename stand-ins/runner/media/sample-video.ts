import { createHash } from 'node:crypto'
import { existsSync, renameSync } from 'node:fs'
import path from 'node:path'
import { folderInData } from '../data-folder.ts'
import { invalidParams } from '../work.ts'
import { runMediaTool } from './ffmpeg.ts'

/** Longest sample that is really made; an address may claim to be longer. */
const longestSample = 60
const making = new Map<string, Promise<string>>()

/**
 * The film behind an address: a file of this computer as it is, anything else a small test film that is the same each
 * time. Nothing is downloaded.
 */
export function filmOf(address: unknown): Promise<string> {
  if (typeof address !== 'string' || address.trim() === '') throw invalidParams('영상 주소가 비어 있어요.')
  if (path.isAbsolute(address)) {
    if (!existsSync(address)) throw invalidParams('영상 파일을 찾을 수 없어요.')
    return Promise.resolve(address)
  }
  return sampleOf(address, 'mp4', (file) => makeSample(file, Math.min(longestSample, addressSeconds(address))))
}

/** The picture behind an address: a plain one, in a colour of its own. */
export function pictureOf(address: string): Promise<string> {
  const color = `0x${createHash('sha256').update(address).digest('hex').slice(0, 6)}`
  const draw = ['-f', 'lavfi', '-i', `color=${color}:size=1080x1920`, '-frames:v', '1']
  return sampleOf(address, 'jpg', (file) => runMediaTool('ffmpeg', ['-v', 'error', '-y', ...draw, file]))
}

/** Made once for each address, however many ask for it. */
function sampleOf(address: string, ending: string, make: (file: string) => Promise<unknown>): Promise<string> {
  const name = createHash('sha256').update(address).digest('hex').slice(0, 16)
  const file = path.join(folderInData('samples'), `${name}.${ending}`)
  if (existsSync(file)) return Promise.resolve(file)
  const temporary = path.join(folderInData('samples'), `${name}.${process.pid}.${ending}`)
  const sample = making.get(file) ?? make(temporary).then(() => finish(temporary, file))
  making.set(file, sample)
  return sample.finally(() => making.delete(file))
}

/** A sample has its name only when it is whole. */
function finish(temporary: string, file: string): string {
  renameSync(temporary, file)
  return file
}

/** How long the video behind an address says it is: `seconds=` in the address, else 20 to 40 seconds. */
export function addressSeconds(address: string): number {
  const asked = Number(/[?&]seconds=(\d+)/.exec(address)?.[1])
  return asked || 20 + 4 * ((createHash('sha256').update(address).digest()[0] ?? 0) % 6)
}

/**
 * A test picture, and a tone that changes after each pause: enough to seek, cut and find pauses in. Its few frames are made
 * in half the time of many, and every short made in a test waits for several films.
 */
async function makeSample(file: string, seconds: number): Promise<void> {
  const picture = `testsrc2=size=360x640:rate=5:duration=${seconds}`
  const tone = 'if(lt(mod(t,4),3.2),0.2*sin(2*PI*(280+35*floor(t/4))*t),0)'
  await runMediaTool('ffmpeg', [
    ...['-v', 'error', '-y', '-f', 'lavfi', '-i', picture],
    ...['-f', 'lavfi', '-i', `aevalsrc='${tone}':d=${seconds}:s=24000`],
    ...['-c:v', 'libx264', '-preset', 'ultrafast', '-crf', '32', '-g', '10', '-pix_fmt', 'yuv420p'],
    ...['-c:a', 'aac', '-b:a', '48k', '-movflags', '+faststart', file],
  ])
}

/** Words to go on in place of what a real video would say. */
export function titleOf(address: unknown): string {
  if (typeof address !== 'string') return '영상'
  const id = /[?&]v=([\w-]+)/.exec(address)?.[1] ?? URL.parse(address)?.pathname.split('/').at(-1)
  const name = path.isAbsolute(address) ? path.parse(address).name : id || address
  return `${name.slice(-24)} 영상`
}
