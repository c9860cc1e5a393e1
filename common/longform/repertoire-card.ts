/*
 * Turns a seed text into a card of angles for one episode, and the card into Korean instructions
 * for the script's writer. The seed is hashed into a random generator, whose numbers pick rows
 * from the repertoire tables one after another; a blank seed skips chance and takes the first
 * rows. Both text functions only read a finished card, so they can be used in either order once it
 * is drawn.
 */
import { fnv1a32, seededRandom } from '../hashing.ts'
import {
  type CatharsisAxis,
  type ContrastCountry,
  catharsisAxes,
  climaxOrders,
  closingLines,
  contrastCountries,
  endingForms,
  episodeDevices,
  koreaTables,
  openingForms,
  type RepertoireTables,
} from './repertoire-tables.ts'

/** The angles of one episode, so that no two episodes converge on the same repertoire. */
export interface RepertoireCard {
  /**
   * The trimmed seed, or "classic" for a blank one; the card's heading shows it.
   */
  readonly seed: string
  /** The main country of contrast, then the second. */
  readonly targets: readonly [ContrastCountry, ContrastCountry]
  readonly spine: CatharsisAxis
  readonly ladder: string
  readonly opening: string
  readonly devices: readonly string[]
  readonly ending: string
  /** The sentence that ends the script, word for word. */
  readonly closing: string
  /**
   * May be empty, and then the card's text has no line about banned phrases.
   */
  readonly banned: readonly string[]
}

/**
 * Must give numbers from 0 up to but not including 1, as a 1 would point past the end of a table.
 */
type Random = () => number

function pickOne<T>(rows: readonly [T, ...T[]] | readonly T[], random: Random): T {
  const picked = rows[Math.floor(random() * rows.length)]
  if (picked === undefined) throw new Error('an empty table')
  return picked
}

/**
 * Uses up one number and returns a row with a chance in proportion to its weight. The row named by
 * `without` is taken out first, and the sum is made of what remains.
 */
function pickWeighted(countries: RepertoireTables['countries'], random: Random, without?: string): ContrastCountry {
  const rows = countries.filter(([{ name }]) => name !== without)
  let left = random() * rows.reduce((sum, [, weight]) => sum + weight, 0)
  // Walks along the weights until the drawn amount is used up. In the Korean table they sum to 43,
  // so a draw of 0.5 gives 21.5; the first five rows take 21, and the sixth, 독일, brings it below
  // zero.
  for (const [row, weight] of rows) {
    left -= weight
    if (left < 0) return row
  }
  // Reached when rounding leaves a remainder after the last row, which is then taken. With no rows
  // at all, pickOne throws.
  return pickOne(rows.slice(-1), random)[0]
}

function pickDistinct<T>(rows: readonly T[], count: number, random: Random): readonly T[] {
  // A copy, because splice removes the drawn rows and the shared tables must stay whole.
  const remaining = [...rows]
  const picked: T[] = []
  // Each pick costs one number. A table with fewer rows than asked for gives all of them instead
  // of failing.
  while (picked.length < count && remaining.length > 0) {
    picked.push(...remaining.splice(Math.floor(random() * remaining.length), 1))
  }
  return picked
}

function first<T>(rows: readonly T[]): T {
  return pickOne(rows, () => 0)
}

/** The same seed always gives the same card: the draws and their order are fixed. */
export function drawRepertoireCard(seedText: string): RepertoireCard {
  const seed = seedText.trim()
  return seed === '' ? classicCard() : drawCard(seed, seededRandom(fnv1a32(seed)))
}

/** Other makers draw with a generator of their own, and for other countries from other tables. */
export function drawCard(seed: string, random: Random, tables: RepertoireTables = koreaTables): RepertoireCard {
  // Drawn ahead of the rest, because the second country must differ from it by name.
  const main = pickWeighted(tables.countries, random)
  // Properties are evaluated as written, so their order here is the order in which the random
  // numbers are spent. Moving a line, or drawing one more row, changes the cards of existing
  // seeds.
  return {
    seed,
    targets: [main, pickWeighted(tables.countries, random, main.name)],
    spine: pickOne(tables.axes, random),
    ladder: pickOne(tables.orders, random),
    opening: pickOne(openingForms, random),
    devices: pickDistinct(episodeDevices, 2, random),
    ending: pickOne(endingForms, random),
    closing: pickOne(tables.closings, random),
    banned: pickDistinct(tables.phrases, 4, random),
  }
}

function classicCard(): RepertoireCard {
  // Each table row is a pair of country and weight; the inner brackets keep only the country.
  const [[main], [second]] = [first(contrastCountries), first(contrastCountries.slice(1))]
  return {
    seed: 'classic',
    targets: [main, second],
    spine: first(catharsisAxes),
    ladder: first(climaxOrders),
    opening: first(openingForms),
    devices: episodeDevices.slice(0, 2),
    ending: first(endingForms),
    closing: first(closingLines),
    banned: [],
  }
}

/** For the system instruction of whoever writes the script. */
export function repertoireCardText(card: RepertoireCard): string {
  const [main, second] = card.targets
  // The empty defaults keep "undefined" out of the instructions when a card has fewer than two
  // devices.
  const [one = '', two = ''] = card.devices
  const bullets = [
    `대비 국가: **${main.name}**(최소 두 비트), **${second.name}**(최소 한 비트). 다른 나라는 한 비트까지만 쓴다. 이 지정이 헌법의 기본 국가 지시를 대신하며, 카드에 없는 나라를 습관처럼 끌어오지 않는다. 출발점 — ${main.name}: ${main.hints} / ${second.name}: ${second.hints}. 반드시 원본에 실제로 나온 장면에서 시작한다.`,
    `카타르시스 축: **${card.spine.name}** — ${card.spine.how} 이 축에 가장 큰 무게를 싣는다.`,
    `클라이맥스 순서: ${card.ladder}. 하나하나 세게 치되 이 순서를 지킨다.`,
    `첫 훅 형식: ${card.opening} 자부심 선언 한두 줄 다음에 오는 첫 훅 나레이션 한 줄에만 적용한다.`,
    `이번 편 장치: ① ${one} ② ${two} 헌법의 다른 장치는 이번 편에 쓰지 않는다. 계약이 정한 도입부 떡밥과 회수는 그대로 지킨다.`,
    `결말 형식: ${card.ending}`,
    `맨 마지막 줄: "${card.closing}" — 나레이터의 서명 인사 다음, 대본의 맨 끝에 한 글자도 바꾸지 않고 쓴다.`,
    '나레이터 서명: 자기소개와 끝인사를 이번 편에 맞게 새로 쓴다. 헌법의 예문을 베끼지 않는다.',
    ...(card.banned.length > 0
      ? [`이번 편 금지 문구: ${card.banned.join(', ')}. 같은 뜻이 필요하면 새 문장으로 말한다.`]
      : []),
  ]
  return [
    `# 이번 편 레퍼토리 카드 (#${card.seed})`,
    '',
    '카드와 헌법이 다르면 카드가 이긴다.',
    '',
    '다른 편이나 다른 채널과 같은 레퍼토리로 수렴하면 실패다. 이번 편의 각도는 이 카드에서 가져온다. (카드도 바꿀 수 없는 것: 지어낸 사실 금지, 분량, 한 줄 사십 자, 출력 형식, 육성의 밀도.)',
    '',
    ...bullets.map((bullet) => `- ${bullet}`),
  ].join('\n')
}

/** Opens the request itself: plan first, then write. */
export function planHintText({ ladder, targets: [main, second] }: RepertoireCard): string {
  // The minimum of two beats for the main country and one for the second also stands in the card's
  // text; the two must agree.
  return `이 일은 여러 단계의 설계가 필요하다. 쓰기 전에 꼼꼼히 계획하라: 클라이맥스 순서(${ladder}), 강한 대비 비트 최소 다섯 개(${main.name} 최소 둘, ${second.name} 최소 하나 — 나라 이름을 분명히 말하고, 어디에나 붙는 뻔한 비교는 쓰지 않는다), 도입부에 심을 떡밥과 회수할 자리, 중간 구독 권유의 자리. 각도에 관해서는 시스템 지시의 카드가 최종 기준이다.`
}
