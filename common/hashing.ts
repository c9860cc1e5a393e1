/**
 * Two small functions that must give the same numbers in every run and every version: stored keys and repeatable draws
 * depend on them. Neither keeps anything secret.
 */

export const fnvBasis = 2166136261
const fnvPrime = 16777619

/** FNV-1a over the text's UTF-16 code units, as an unsigned 32-bit number. */
export function fnv1a32(text: string, basis = fnvBasis): number {
  let hash = basis
  for (let index = 0; index < text.length; index += 1) {
    hash = Math.imul(hash ^ text.charCodeAt(index), fnvPrime)
  }
  return hash >>> 0
}

/** Mulberry32: numbers from 0 up to 1 that follow from the seed alone. */
export function seededRandom(seed: number): () => number {
  let state = seed >>> 0
  return () => {
    state = (state + 0x6d2b79f5) >>> 0
    let mixed = Math.imul(state ^ (state >>> 15), state | 1)
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61)
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4294967296
  }
}
