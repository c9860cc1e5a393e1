/*
 * Builds small scenes as SVG text, one for each résumé photo, and wraps the requested one in a
 * picture frame. drawLifePhoto looks the photo up in scenes and runs its function, which joins
 * background, person and foreground with plus signs. SVG paints in the order of the text, so the
 * order of the terms is the depth: whatever comes later covers what came before. The helpers ahead
 * of the table share one coordinate system, with x 0 in the middle and y growing downwards.
 */
import type { ResumePhoto } from '../../common/staff/staff-resumes.ts'
import { type Arm, type Arms, drawBust } from './body.ts'
import { mix } from './colour.ts'
import type { Expression, Persona } from './persona.ts'
import { type PersonaName, personas } from './personas.ts'
import * as props from './props.ts'
import { both, box, dot, fill, group, limb, line, oval } from './shapes.ts'

/** Everyday photos for the résumés, in the format of a phone. The person stands where the head is at the origin. */

const at = (x: number, y: number, turn: number, content: string, scale = 1) =>
  group(`translate(${x} ${y}) rotate(${turn}) scale(${scale})`, content)

/**
 * The merge is shallow, so a field in off replaces the persona's whole field. An outfit override
 * must therefore bring all its colours, as in hotclip_life2, while a headwear override leaves the
 * rest of the person alone.
 */
const person = (name: PersonaName, mood: Expression, arms: Arms, tilt = 0, off: Partial<Persona> = {}) =>
  drawBust({ ...personas[name], ...off }, mood, arms, tilt)

/**
 * Reaches slightly past the view of drawLifePhoto (x -133 to 133, y -258 to 216), so that no bare
 * edge shows.
 */
const wall = (colour: string) => fill(colour, 'M-135 -262H135V232H-135Z')
/**
 * Fills from y down to the bottom, so floors can be stacked: orrin_life3 paints one from -20 and a
 * second from 120 over its lower part.
 */
const floor = (colour: string, y: number) => fill(colour, `M-135 ${y}H135V232H-135Z`)
/**
 * Computed once while the module loads, so wall and fill must be defined above it. Each band runs
 * to the bottom and the next covers it from y -60 and y 20, which leaves no gaps.
 */
const sunset = wall('#ffb27a') + fill('#ff8f7a', 'M-135 -60H135V232H-135Z') + fill('#e8708a', 'M-135 20H135V232H-135Z')

/**
 * Only elbow, turn and flip follow the side; x and y are taken as given, so a left hand needs its
 * own negative x. The two turns mirror each other across the vertical: 180 - (-25) = 205. The prop
 * is not placed here, so callers put it near the hand with at.
 */
const holding = (side: -1 | 1, x: number, y: number, prop = ''): Arm => ({
  elbow: [70 * side, 162],
  hand: [x, y],
  sign: 'hold',
  turn: side > 0 ? 205 : -25,
  flip: side > 0,
  prop,
})
/**
 * The hand's y of 222 lies below the visible 216, so the arm runs out of the picture. A turn of 90
 * is its own mirror image (180 - 90), which is why both sides share it.
 */
const hanging = (side: -1 | 1): Arm => ({
  elbow: [62 * side, 162],
  hand: [60 * side, 222],
  sign: 'rest',
  turn: 90,
  flip: side > 0,
})
/**
 * The hand sits at x -132, right at the visible edge of -133, so the arm seems to reach for the
 * phone that takes the picture.
 */
const selfie: Arm = { elbow: [-82, 160], hand: [-132, 196], sign: 'rest', turn: 150 }
/**
 * The lighter strip, 7 units high, is the front edge of the top. Paint the table after the person
 * to hide the lower body, and before anything that stands on it.
 */
const table = (colour: string, y: number) =>
  fill(colour, `M-135 ${y}H135V232H-135Z`) + fill(mix(colour, '#ffffff', 0.3), `M-135 ${y}H135V${y + 7}H-135Z`)

/**
 * The horizontal steps add up to 270, from -135 to 135; after changing one width, adjust another
 * or the right side no longer meets the edge. Roofs stay between 16 and 104 above y, and the
 * scenes start a floor at the same y to close the base.
 */
const skyline = (colour: string, y: number) =>
  fill(
    colour,
    `M-135 ${y}V${y - 56}h26v18h20v-44h30v60h18v-30h26v20h20v-58h10v-14h6v14h10v62h22v-34h30v26h22v20h30V${y}Z`,
  )
/**
 * The origin is the rim of the pot, with leaves up to -80 and the pot down to 28. Placed at y 196,
 * the pot ends at 224 and is cropped by the picture.
 */
const plant = (x: number, y: number) =>
  at(
    x,
    y,
    0,
    fill('#3f9c6a', 'M0 0C-22 -16 -30 -44 -22 -64C-8 -50 0 -30 0 0C2 -34 12 -56 30 -66C32 -40 20 -14 0 0Z') +
      fill('#2f7f55', 'M0 0C-6 -30 -4 -60 4 -80C12 -58 10 -26 0 0Z') +
      fill('#e8855a', 'M-16 0H16L12 28H-12Z'),
  )

/**
 * Only a head, around the origin; nolwen_life3 paints the body first. Eye and whiskers are given
 * for the right side and passed to both, while nose and mouth straddle the middle and stay outside
 * it.
 */
const cat = (colour: string, light: string) =>
  fill(colour, 'M-26 6C-34 -6 -30 -26 -26 -38L-12 -28Q0 -32 12 -28L26 -38C30 -26 34 -6 26 6Q14 18 0 18T-26 6Z') +
  both(oval(light, 11, -8, 5, 6) + oval('#1b2024', 11, -8, 1.8, 5)) +
  fill('#ff9db0', 'M-3.6 1H3.6L0 5Z') +
  both(line(light, 1.6, 'M16 3L32 0M16 7L31 9')) +
  line(light, 2, 'M0 5Q-4 10 -8 7M0 5Q4 10 8 7')

/**
 * The Record type makes the compiler demand a scene for every ResumePhoto. The entries are
 * functions, so a scene is put together only when it is asked for.
 */
const scenes: Readonly<Record<ResumePhoto, () => string>> = {
  // Palette and brush are props of the arms, placed close to the hands at (-34, 166) and (74,
  // 104). The last dot follows the person so that it lies on top like a splash of paint.
  orrin_life1: () =>
    wall('#fbe9dc') +
    fill('#fffdf8', 'M-104 -214H104V-98H-104Z') +
    oval('#ff9ec8', -52, -164, 34, 26, 12) +
    oval('#9ad0ff', 6, -148, 38, 24, -14) +
    oval('#ffe08a', 56, -176, 26, 22) +
    oval('#b5ec9c', 62, -132, 20, 12) +
    line('#c98a5a', 7, 'M-108 -218H108V-94H-108Z') +
    person(
      'orrin',
      'content',
      {
        left: holding(
          -1,
          -34,
          166,
          at(
            -34,
            160,
            -8,
            fill('#c98a5a', 'M-44 10C-40 -26 14 -32 30 -6C38 14 4 10 4 22C2 36 -40 36 -44 10Z') +
              dot('#ff5c93', -24, 4, 7) +
              dot('#4d9fff', -4, -8, 7) +
              dot('#ffd34e', 14, -6, 6),
          ),
        ),
        right: {
          elbow: [76, 158],
          hand: [74, 104],
          sign: 'hold',
          turn: -94,
          prop: at(76, 96, 18, line('#8a5a34', 5, 'M0 24L0 -30') + fill('#ff5c93', 'M-5 -30H5L0 -48Z')),
        },
      },
      5,
    ) +
    dot('#ff9ec8', 34, 34, 4),
  // The window frame is painted after sky, sun, cloud and hill to trim their edges, and the
  // curtains go over the frame. Both hands hold one book, so only one arm carries it as a prop;
  // giving it to both would draw it twice.
  orrin_life2: () =>
    wall('#f3d9c4') +
    fill('#a9dcf5', 'M-96 -220H96V-10H-96Z') +
    dot('#fff4c4', 50, -176, 24) +
    fill('#ffffff', 'M-70 -140Q-64 -162 -44 -156Q-30 -172 -14 -156Q4 -156 2 -140Z', 0.9) +
    fill('#8fce8a', 'M-96 -60Q-40 -96 10 -66T96 -72V-10H-96Z') +
    line('#fffaf2', 9, 'M-96 -220H96V-10H-96ZM0 -220V-10M-96 -116H96') +
    fill('#ff9ec8', 'M-135 -236H-84C-86 -120 -96 -60 -120 10H-135ZM135 -236H84C86 -120 96 -60 120 10H135Z', 0.85) +
    person(
      'orrin',
      'content',
      { left: holding(-1, -44, 164), right: holding(1, 44, 164, at(0, 158, 0, props.openBook('#ff3d97'), 1.3)) },
      -5,
    ) +
    plant(106, 196),
  // The cup is not a prop but comes after the person, so it covers the left hand at (-26, 168) and
  // looks held from behind.
  orrin_life3: () =>
    wall('#3d4a86') +
    fill('#e88a8a', 'M-135 -110H135V30H-135Z') +
    fill('#ffc27a', 'M-135 -50H135V30H-135Z') +
    skyline('#2f3a6e', -20) +
    floor('#5a78b8', -20) +
    line('#2f3a6e', 6, 'M-135 -34H135M-90 -34V0M-30 -34V0M30 -34V0M90 -34V0') +
    line('#ffe08a', 4, 'M-60 0L-60 26M0 4L0 40M60 0L60 26') +
    floor('#5aa06a', 120) +
    person(
      'orrin',
      'smile',
      {
        left: holding(-1, -26, 168),
        right: {
          elbow: [74, 160],
          hand: [48, 112],
          sign: 'hold',
          turn: -130,
          flip: true,
          prop: at(42, 106, -30, line('#c98a5a', 3.4, 'M-4 24L-10 -22M4 24L2 -22')),
        },
      },
      3,
    ) +
    at(
      0,
      172,
      0,
      line('#ffffff', 4, 'M-14 -44Q-22 -56 -14 -68M10 -44Q2 -56 10 -68') +
        fill('#ffe08a', 'M-30 -34Q0 -48 30 -34Z') +
        line('#f2a93c', 3, 'M-20 -37Q-10 -44 0 -38T20 -38') +
        fill('#e8405a', 'M-34 -34H34L25 30H-25Z') +
        fill('#ffffff', 'M-31 -14H31L28 6H-28Z'),
    ),
  // Each box gets shorter by as much as it starts lower, so all end at y + 43, on the shelf line.
  // Bright boxes shift from row to row: y -210 gives -3 and lights indexes 0, 3 and 6, y -140
  // gives -2 and lights 2, 5 and 8. This needs rows at multiples of 70.
  nolwen_life1: () =>
    wall('#24443f') +
    [-210, -140, -70, 0, 70]
      .map(
        (y) =>
          line('#4f8577', 7, `M-135 ${y + 46}H135`) +
          [-120, -92, -64, -36, -8, 20, 48, 76, 104]
            .map((x, index) =>
              box(
                (index + y / 70) % 3 === 0 ? '#2de3a6' : index % 2 ? '#7a9c96' : '#35524e',
                x,
                y + 6 + (index % 3) * 3,
                20,
                37 - (index % 3) * 3,
                3,
              ),
            )
            .join(''),
      )
      .join('') +
    person(
      'nolwen',
      'smile',
      {
        left: holding(-1, -40, 142, at(-26, 130, -6, props.hardDrive('#2de3a6'))),
        right: holding(1, 44, 146, at(32, 134, 8, props.hardDrive('#ffd34e'))),
      },
      -4,
    ),
  // The light cone comes before the person and so stays behind. Cup and reel come after the table
  // because they overlap its edge. The reel's five holes are one dot turned in steps of 72 degrees
  // about the hub at (0, -12), 13 units away from it.
  nolwen_life2: () =>
    wall('#2f5a53') +
    fill('#3f7469', 'M-135 -262H-40V232H-135Z') +
    [-220, -150, -80]
      .map(
        (y) =>
          line('#24443f', 6, `M-135 ${y + 44}H-44`) +
          [-126, -104, -82, -62]
            .map((x, index) => box(index % 2 ? '#b7f3dd' : '#f3b63f', x, y + 4, 16, 37, 2))
            .join(''),
      )
      .join('') +
    line('#1d2f2c', 5, 'M40 -262V-170') +
    fill('#ffe9a8', 'M-30 -60L26 -170H54L110 -60Z', 0.28) +
    fill('#2de3a6', 'M14 -142Q16 -174 40 -174T66 -142Z') +
    person(
      'nolwen',
      'drowsy',
      { left: hanging(-1), right: { elbow: [74, 158], hand: [34, 92], sign: 'fist', turn: -124, flip: true } },
      8,
    ) +
    table('#8a5f3f', 176) +
    at(
      -70,
      170,
      0,
      fill('#b7f3dd', 'M-16 -26H16L13 8H-13Z') + line('#ffffff', 3, 'M-5 -34Q-11 -42 -5 -50M6 -34Q0 -42 6 -50'),
    ) +
    at(
      52,
      176,
      0,
      `<circle r="22" cy="-12" fill="#c8d6dc"/>${dot('#24443f', 0, -12, 6)}${[0, 72, 144, 216, 288].map((turn) => group(`rotate(${turn} 0 -12)`, dot('#24443f', 0, -25, 4))).join('')}`,
    ),
  // The cat's body and then its head are painted after the person, so they cover the right hand at
  // (38, 176) and appear to be carried.
  nolwen_life3: () =>
    wall('#b7f3dd') +
    dot('#d4f9ec', 0, -30, 120) +
    person('nolwen', 'content', { left: selfie, right: holding(1, 38, 176) }, 7, { headwear: 'headphones' }) +
    at(
      6,
      150,
      -4,
      fill('#f2a24a', 'M-40 60C-46 20 -30 -4 0 -4S46 20 40 60V84H-40Z') +
        line('#d9822b', 5, 'M-20 20L-32 26M20 20L32 26M-22 38L-36 42') +
        fill('#fff3e0', 'M-14 60C-18 30 -10 14 0 14S18 30 14 60V84H-14Z'),
    ) +
    at(2, 136, -6, cat('#f2a24a', '#fff3e0'), 1.15),
  // The two columns of lines vary only at their outer ends, by index % 3 and index % 2, so the gap
  // from -8 to 8 stays straight. The seats come last, as the nearest things in view.
  nolwen_life4: () =>
    wall('#14101f') +
    fill('#2b2440', 'M-112 -224H112V-84H-112Z') +
    [-206, -190, -174, -158, -142, -126, -110]
      .map((y, index) => line('#d8d2ee', 3, `M${-46 + (index % 3) * 8} ${y}H-8M8 ${y}H${40 - (index % 2) * 12}`))
      .join('') +
    fill('#e8dcff', 'M-112 -84H112L160 120H-160Z', 0.08) +
    person(
      'nolwen',
      'grin',
      {
        left: holding(-1, -20, 168, at(-4, 160, 0, props.popcorn(), 1.25)),
        right: {
          elbow: [76, 160],
          hand: [30, 62],
          sign: 'hold',
          turn: -138,
          flip: true,
          prop: dot('#ffe08a', 14, 46, 8),
        },
      },
      3,
    ) +
    both(fill('#7a2a3f', 'M62 232V186Q62 166 84 166H118Q135 166 135 186V232Z')),
  // The awning follows the floor because its scallops hang below y 66, where the floor starts.
  // Four pieces of 30 units run from -135 to -15.
  hotclip_life1: () =>
    wall('#a9dcf5') +
    fill('#f7e1c8', 'M-135 -170H-10V232H-135Z') +
    [-150, -84, -18].map((y) => box('#7fb8d0', -112, y, 26, 40, 13) + box('#7fb8d0', -62, y, 26, 40, 13)).join('') +
    fill('#8fa2b8', 'M62 -20L84 -190H92L114 -20H100Q88 -60 76 -20Z') +
    line('#a9dcf5', 4, 'M74 -94H102M78 -130H98') +
    floor('#e3c9ad', 66) +
    [-135, -105, -75, -45]
      .map((x, index) => fill(index % 2 ? '#ffffff' : '#ff5c93', `M${x} 40h30v26q-15 14 -30 0Z`))
      .join('') +
    person(
      'dovane',
      'wink',
      { left: selfie, right: { ...holding(1, 40, 136, at(34, 122, 6, props.coffee('#ff5c93'), 1.2)) } },
      -6,
    ),
  // Every palm frond returns to (84, -150), where the trunk ends, so move them together. The box
  // at the end covers the right hand at (44, 164).
  hotclip_life2: () =>
    wall('#8fdcf2') +
    dot('#fff0a8', -70, -170, 34) +
    floor('#35b6d4', -30) +
    line('#ffffff', 5, 'M-120 -4Q-104 -14 -88 -4T-56 -4M40 10Q56 0 72 10T104 10') +
    floor('#ffe2a8', 50) +
    line('#9a6a3f', 14, 'M100 60Q116 -60 84 -150') +
    fill(
      '#3f9c6a',
      'M84 -150Q40 -190 6 -150Q50 -160 84 -150Q60 -120 30 -100Q70 -116 84 -150Q110 -120 132 -96Q124 -140 84 -150Q120 -180 135 -160Q116 -204 84 -150Q80 -200 50 -214Q66 -180 84 -150Z',
    ) +
    person(
      'dovane',
      'laugh',
      {
        left: { elbow: [-84, 130], hand: [-92, 60], sign: 'peace', turn: -98, flip: true },
        right: holding(1, 44, 164),
      },
      5,
      { outfit: { top: 'shirt', colour: '#ff8fb8', under: '#fff6e0', trousers: '#5b4490', shoes: '#ffb43d' } },
    ) +
    at(12, 182, 2, box('#3a3c52', -52, -34, 104, 62, 6) + dot('#ff5c93', 0, -4, 9)),
  // The two orange dots mark bends of the chart line, (-50, -124) and (26, -160), and have to move
  // with them.
  hotclip_life3: () =>
    wall('#e8dcf5') +
    box('#ffffff', -116, -226, 232, 150, 6) +
    line('#cfc3e0', 3, 'M-96 -98H96M-96 -98V-208') +
    line('#ff5c93', 8, 'M-90 -112L-50 -124L-14 -120L26 -160L74 -200') +
    fill('#ff5c93', 'M86 -212L80 -184L60 -202Z') +
    dot('#ffb43d', -50, -124, 7) +
    dot('#ffb43d', 26, -160, 7) +
    line('#8a7aa8', 4, 'M-120 -72H120') +
    person(
      'dovane',
      'grin',
      {
        left: { elbow: [-84, 132], hand: [-96, 66], sign: 'point', turn: -104, flip: true },
        right: holding(1, 34, 142, at(18, 138, -4, props.notes())),
      },
      -4,
    ),
  // The camera hangs on the right arm alone, though it is centred at x 0 between hands at -44 and
  // 44.
  kivra_life1: () =>
    sunset +
    skyline('#8a4a7a', 60) +
    floor('#5a3a66', 60) +
    line('#f2d0c4', 5, 'M-135 70H135M-135 104H135M-100 70V150M-40 70V150M20 70V150M80 70V150') +
    person(
      'kivra',
      'smirk',
      { left: holding(-1, -44, 116), right: holding(1, 44, 116, at(0, 106, 0, props.camera('#e8405a'), 1.35)) },
      3,
    ),
  // Person and crossed legs are shifted by the same -14, which keeps them joined; the legs come
  // second to cover the hem. Their colour repeats the trousers of the override, so change both
  // together.
  kivra_life2: () =>
    wall('#ffe9d2') +
    fill('#fff6e8', 'M-104 -220H104V20H-104Z') +
    dot('#ffcf7a', 0, -60, 64) +
    fill('#bfe3c8', 'M-104 -30Q-40 -70 10 -36T104 -44V20H-104Z') +
    line('#ffffff', 8, 'M-104 -220H104V20H-104ZM0 -220V20') +
    floor('#d9b088', 120) +
    oval('#22b8d8', 0, 214, 124, 22) +
    at(
      0,
      -14,
      0,
      person(
        'kivra',
        'content',
        {
          left: { elbow: [-80, 40], hand: [-12, -92], sign: 'rest', turn: -68 },
          right: { elbow: [80, 40], hand: [12, -92], sign: 'rest', turn: -112, flip: true },
        },
        0,
        { outfit: { top: 'turtleneck', colour: '#22b8d8', under: '#c8f4fd', trousers: '#23577a', shoes: '#c8f4fd' } },
      ),
    ) +
    at(
      0,
      -14,
      0,
      both(
        fill(
          '#23577a',
          limb(
            [
              [-20, 198],
              [-98, 192],
              [-4, 214],
            ],
            [24, 19, 13],
          ),
        ) + oval('#f5cfb2', 12, 216, 15, 8, -8),
      ),
    ),
  // Whoever stands in front is drawn last. At scale 0.88 the selfie hand lands at x -46 - 116 =
  // -162, outside the view, so the arm leaves the picture.
  kivra_life3: () =>
    sunset +
    dot('#fff0b8', 0, -70, 46) +
    skyline('#7a4070', 20) +
    floor('#4d2f5c', 20) +
    at(
      52,
      30,
      0,
      person(
        'tembry',
        'laugh',
        { left: hanging(-1), right: { elbow: [86, 130], hand: [70, 64], sign: 'peace', turn: -98 } },
        -6,
      ),
      0.88,
    ) +
    at(-46, 34, 0, person('kivra', 'smile', { left: selfie, right: hanging(1) }, 6), 0.88),
}

/**
 * Nothing is kept between calls: the scene is put together anew each time, so callers that show a
 * photo often may want to hold on to the result.
 */
export function drawLifePhoto(photo: ResumePhoto): string {
  // The xmlns is needed for the text to work as a standalone image and not just inside a page. The
  // view is 266 by 474, close to 9:16, and crops what the scenes paint beyond it.
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="-133 -258 266 474">${scenes[photo]()}</svg>`
}
