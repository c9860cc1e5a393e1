import { existsSync } from 'node:fs'
import { join } from 'node:path'
import type { SystemFacts } from '../../platform/platform.ts'

/** The video tools that come with the application, else whatever the system finds under their names. */
export function longformToolPaths(
  { id, applicationRoot, resourcesRoot }: Pick<SystemFacts, 'id' | 'applicationRoot' | 'resourcesRoot'>,
  ytDlpSetting: string | undefined,
): { readonly ffmpegPath: string; readonly ytDlpPath: string } {
  const suffix = id === 'win32' ? '.exe' : ''
  const firstOf = (places: readonly (string | null | undefined)[], name: string) =>
    places.find((place) => place && existsSync(place)) ?? name
  const ffmpeg = `ffmpeg${suffix}`
  const ytDlp = `yt-dlp${suffix}`
  const environment = join(applicationRoot, 'python', '.venv')
  return {
    ffmpegPath: firstOf(
      [join(applicationRoot, '.tools', ffmpeg), resourcesRoot && join(resourcesRoot, 'tools', ffmpeg)],
      ffmpeg,
    ),
    ytDlpPath: firstOf([ytDlpSetting, join(environment, 'Scripts', ytDlp), join(environment, 'bin', 'yt-dlp')], ytDlp),
  }
}
