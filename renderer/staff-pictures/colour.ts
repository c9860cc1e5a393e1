/** Colours as "#RRGGBB". Shadows lean towards plum and lights towards cream, which keeps skin and cloth warm. */

export function mix(one: string, other: string, share: number): string {
  const from = Number.parseInt(one.slice(1), 16)
  const to = Number.parseInt(other.slice(1), 16)
  const channel = (shift: number) => {
    const start = (from >> shift) & 255
    return Math.round(start + (((to >> shift) & 255) - start) * share) << shift
  }
  return `#${(channel(16) | channel(8) | channel(0)).toString(16).padStart(6, '0')}`
}

export const shade = (colour: string, share = 0.2): string => mix(colour, '#2a1038', share)
export const glow = (colour: string, share = 0.25): string => mix(colour, '#fff4e2', share)

/** Lines of the face. */
export const ink = '#2b1a2e'
