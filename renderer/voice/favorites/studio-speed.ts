import { preferences } from '../../kit/preferences.ts'

export const studioSpeedKey = 'kestrelby:studio-speed'

const defaultStudioSpeed = 1

/** How fast voices speak that nobody has tuned. */
export function studioSpeed(): number {
  const speed = Number(preferences.read(studioSpeedKey))
  return speed >= 0.5 && speed <= 2 ? speed : defaultStudioSpeed
}
