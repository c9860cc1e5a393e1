import { setting } from '../../kit/saving/setting.ts'

const usualSpeed = 1

/** How fast voices speak that nobody has tuned. */
export const studioSpeed = setting<number>('kestrelby:studio-speed', {
  whose: 'computer',
  read: (stored) => {
    const speed = Number(stored)
    return speed >= 0.5 && speed <= 2 ? speed : usualSpeed
  },
  write: String,
})
