/*
 * Makes a long film and measures how quickly a video player jumps about in it. `measureSeeks` does
 * so twice with the same steps, first through the address that the application gives out, then
 * through the bare carrier's, so that the two times can be compared.
 */
import { execFileSync } from 'node:child_process'
import { readFileSync, rmSync } from 'node:fs'
import path from 'node:path'
import type { Page } from 'puppeteer-core'
import type { RunningApplication } from '../tests/application.ts'
import type { BareCarrier } from './bare-carrier.ts'

/** A film of three hours and some gigabytes, as creators have them: one noisy minute again and again. */
export function makeLongFilm(folder: string): string {
  // The noise hardly compresses, so the bit rate is really used: 3 Mbit/s over 10,800 seconds is
  // about 4 GB. With 25 pictures a second, `-g 50` sets a key frame at least every two seconds.
  const minute = path.join(folder, 'minute.mp4')
  const film = path.join(folder, 'film.mp4')
  const picture = 'testsrc2=size=640x360:rate=25:duration=60,noise=alls=40:allf=t'
  const coding = ['-c:v', 'libx264', '-preset', 'ultrafast', '-g', '50', '-b:v', '3M', '-pix_fmt', 'yuv420p']
  execFileSync('ffmpeg', ['-v', 'error', '-f', 'lavfi', '-i', picture, ...coding, minute])
  // 179 repeats after the first pass make 180 minutes. The streams are copied, not encoded again.
  execFileSync('ffmpeg', ['-v', 'error', '-stream_loop', '179', '-i', minute, '-c', 'copy', film])
  rmSync(minute)
  return film
}

export interface SeekSpeed {
  /** From the wish for another place to its picture, in a player. */
  readonly seek: number
  /**
   * The same measurement with the carrier's page and film.
   */
  readonly bareSeek: number
  /** What the service process has grown by meanwhile, in megabytes. */
  readonly memory: number
}

export async function measureSeeks(
  { page, service }: RunningApplication,
  carrier: BareCarrier,
  film: string,
): Promise<SeekSpeed> {
  const address = await page.evaluate(
    `desktop.getProxyMediaUrl({ analysis_id: 'bench', proxy_path: ${JSON.stringify(film)} }).then(({ url }) => url)`,
  )
  // Read right before and after the application's own seeks, so the carrier's can't count. Where
  // memory can't be read, the result stays NaN, as `Math.max` passes it on.
  const before = residentMegabytes(service.pid)
  const seek = await seekTime(page, String(address))
  const memory = Math.max(0, residentMegabytes(service.pid) - before)
  return { seek, bareSeek: await seekTime(carrier.page, carrier.film), memory }
}

/**
 * Returns the median of 40 jumps in milliseconds. As 41 is prime, `(place * 17) % 41` visits each
 * of the places 1 to 40 once, far apart: 17, 34, 10, 27 and so on. Loading the film is not timed.
 */
async function seekTime(page: Page, address: string): Promise<number> {
  const time = await page.evaluate(`(async () => {
    const player = document.createElement('video')
    player.muted = true
    player.src = ${JSON.stringify(address)}
    document.body.append(player)
    const happened = (name) => new Promise((resolve, reject) => {
      player.addEventListener(name, resolve, { once: true })
      player.addEventListener('error', () => reject(new Error(player.error?.message)), { once: true })
    })
    await happened('loadeddata')
    const times = []
    for (let place = 1; place <= 40; place += 1) {
      const startedAt = performance.now()
      player.currentTime = ((place * 17) % 41) * (player.duration / 41)
      await happened('seeked')
      times.push(performance.now() - startedAt)
    }
    player.remove()
    return times.sort((a, b) => a - b)[times.length / 2]
  })()`)
  return Number(time)
}

/**
 * Linux tells the resident memory in kilobytes: 204800 becomes 200. Other systems give NaN rather
 * than a misleading 0.
 */
function residentMegabytes(pid: number | undefined): number {
  if (process.platform !== 'linux') return Number.NaN
  return Number(/VmRSS:\s+(\d+)/.exec(readFileSync(`/proc/${pid}/status`, 'utf8'))?.[1] ?? 0) / 1024
}
