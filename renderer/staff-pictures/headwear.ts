/*
 * Draws hats, other headgear and earrings as SVG strings in the face's coordinates, so both
 * functions give finished shapes to lay over a head. Headgear mixes the given colour with a darker
 * and a lighter tone of it, though some pieces have colours of their own. Positions are fixed and
 * don't depend on hair or face shape.
 */
import { glow, ink, mix, shade } from './colour.ts'
import type { Earring, Headwear } from './persona.ts'
import { both, box, dot, fill, group, line, oval } from './shapes.ts'

/** What is worn on the head, drawn over the hair. */
export function drawHeadwear(kind: Headwear, colour: string): string {
  const dark = shade(colour, 0.28)
  const light = glow(colour, 0.35)
  // There is no default: under strict null checks a new kind without a case is a type error,
  // because a string must be returned.
  switch (kind) {
    case 'beret':
      return (
        fill(dark, 'M-44 -40Q0 -56 46 -38L44 -32Q0 -48 -42 -33Z') +
        fill(colour, 'M-46 -38C-72 -54 -50 -88 -8 -88C34 -92 70 -74 62 -52C58 -40 50 -38 46 -37Q0 -55 -46 -38Z') +
        line(colour, 6, 'M4 -88L8 -97') +
        line(light, 4, 'M-44 -62Q-34 -78 -12 -79')
      )
    // The brim is painted after the crown and its seams, and covers their lower ends.
    case 'cap':
      return (
        fill(colour, 'M-50 -26C-54 -62 -32 -82 2 -82C36 -82 54 -62 50 -26Q0 -44 -50 -26Z') +
        line(dark, 2.4, 'M0 -82Q-4 -60 -2 -36M-30 -74Q-28 -50 -30 -32M30 -74Q28 -50 30 -32') +
        dot(dark, 1, -83, 5) +
        fill(dark, 'M-52 -28Q0 -50 52 -28Q62 -16 48 -16Q0 -36 -48 -16Q-62 -16 -52 -28Z') +
        line(light, 3, 'M-38 -52Q-32 -68 -18 -73')
      )
    case 'beanie':
      return (
        fill(colour, 'M-54 -26C-58 -66 -34 -90 0 -90C34 -90 58 -66 54 -26Z') +
        line(dark, 3, 'M-28 -82Q-34 -60 -32 -42M0 -90L0 -42M28 -82Q34 -60 32 -42') +
        fill(dark, 'M-57 -44Q0 -58 57 -44Q61 -30 56 -21Q0 -36 -56 -21Q-61 -30 -57 -44Z') +
        line(light, 2.6, 'M-40 -44L-39 -31M-20 -48L-20 -35M0 -49L0 -36M20 -48L20 -35M40 -44L39 -31')
      )
    case 'visor':
      return (
        fill(dark, 'M-49 -36Q0 -54 49 -36L48 -25Q0 -42 -48 -25Z') +
        fill(colour, 'M-47 -28Q0 -44 47 -28C60 -22 66 -12 56 -9Q0 -30 -56 -9C-66 -12 -60 -22 -47 -28Z', 0.86) +
        line(light, 3, 'M-42 -24Q-20 -32 0 -33')
      )
    case 'headband':
      return (
        fill(colour, 'M-56 -36Q0 -58 56 -36L56 -20Q0 -42 -56 -20Z') +
        line(light, 3, 'M-46 -30Q0 -48 46 -30') +
        fill(dark, 'M50 -34L74 -42L68 -30L78 -20L52 -24Z')
      )
    // The band goes down first, so that the cups cover its ends.
    case 'headphones':
      return (
        line(dark, 9, 'M-53 4C-62 -52 -38 -77 0 -77C38 -77 62 -52 53 4') +
        line(light, 3, 'M-40 -58Q-24 -76 0 -76.5') +
        both(box(colour, 42, -14, 19, 40, 9) + box(dark, 40, -10, 8, 32, 4))
      )
    // One earpiece, on the right, with a boom that leads to a microphone at 15 45, just below the
    // mouth.
    case 'headset':
      return (
        line(ink, 5, 'M-51 0C-58 -52 -36 -76 0 -76C36 -76 58 -52 51 0') +
        box(colour, 42, -8, 14, 28, 6) +
        line(ink, 3.4, 'M50 18Q50 44 18 45') +
        oval(colour, 15, 45, 6, 4.4)
      )
    // Worn pushed up: the lenses lie around -50, far above the eyes at 3.
    case 'sunglasses':
      return (
        line(dark, 4, 'M-50 -46Q0 -70 50 -46') +
        both(fill(colour, 'M5 -62Q22 -70 40 -58Q42 -40 26 -38Q8 -38 5 -62Z') + line('#fff', 2.6, 'M14 -58L20 -59'))
      )
    // Drawn lying along x and then turned by -70 degrees around 50 -16, beside the ear. The tip at
    // 29 ends up near 60 -43 and the rubber near 41 9. The given colour isn't used.
    case 'pencil':
      return group(
        'translate(50 -16) rotate(-70)',
        box('#f6b73c', -22, -4, 40, 8, 2) +
          fill('#f7dcb4', 'M18 -4L29 0L18 4Z') +
          fill(ink, 'M25 -1.5L29 0L25 1.5Z') +
          box('#ee7d8c', -27, -4, 7, 8, 2),
      )
    // Drawn around its knot, which comes last to cover the point where the loops meet.
    case 'bow':
      return group(
        'translate(33 -58) rotate(24)',
        fill(colour, 'M0 0C-8 -16 -26 -16 -24 0C-26 16 -8 14 0 0C8 14 26 16 24 0C26 -16 8 -16 0 0Z') +
          dot(dark, 0, 0, 5.4),
      )
    // Circles of 15 and 11.5 leave a light rim 3.5 wide around each lens.
    case 'goggles':
      return (
        fill(dark, 'M-52 -40Q0 -62 52 -40L52 -30Q0 -52 -52 -30Z') +
        both(dot(light, 19, -45, 15) + dot(colour, 19, -45, 11.5) + line('#fff', 3, 'M12 -49Q15 -54 20 -54'))
      )
  }
}

/**
 * Earrings hang from the lower edge of the ear, which drawFace puts at 20 (centre 9, half height
 * 11); changing the ear means moving these. 'pearl' and 'drop' come in pairs, 'ring' is worn on
 * the right alone and 'tag' on the left. 'pearl' and 'ring' ignore the colour.
 */
export function drawEarring(kind: Earring, colour: string): string {
  switch (kind) {
    case 'pearl':
      return both(dot('#fffaf0', 48, 23, 4.4) + dot('#ffffff', 46.8, 21.6, 1.4))
    case 'ring':
      return `<circle cx="48" cy="23" r="5" fill="none" stroke="#e9c46a" stroke-width="2.6"/>`
    case 'drop':
      return both(line('#e9c46a', 2, 'M48 20L48 26') + fill(colour, 'M48 25Q54 36 48 39Q42 36 48 25Z'))
    case 'tag':
      return (
        line(mix(colour, ink, 0.4), 1.8, 'M-48 20L-50 27') +
        group('translate(-51 34) rotate(10)', box(colour, -6, -7, 12, 15, 2.4) + dot('#fff', 0, -3.4, 1.8))
      )
  }
}
