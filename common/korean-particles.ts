/** Particles whose form depends on the sound before them. A word in other letters counts as ending in a vowel. */

const firstSyllable = '가'.charCodeAt(0)
const lastSyllable = '힣'.charCodeAt(0)
/** Syllables with the same beginning: one without a final consonant, then one for each of them. */
const endings = 28

/** The brackets around a name are not spoken. */
const lastSound = (word: string): number =>
  word
    .replace(/[」』)]+$/, '')
    .at(-1)
    ?.charCodeAt(0) ?? 0

function endsInConsonant(word: string): boolean {
  const last = lastSound(word)
  return last >= firstSyllable && last <= lastSyllable && (last - firstSyllable) % endings !== 0
}

/** The final consonant ㄹ counts as none where the word says a direction. */
const endsInRieul = (word: string): boolean =>
  endsInConsonant(word) && (lastSound(word) - firstSyllable) % endings === 8

export const withDirectionParticle = (word: string): string =>
  `${word}${endsInConsonant(word) && !endsInRieul(word) ? '으로' : '로'}`
export const withSubjectParticle = (word: string): string => `${word}${endsInConsonant(word) ? '이' : '가'}`
export const withObjectParticle = (word: string): string => `${word}${endsInConsonant(word) ? '을' : '를'}`
export const withTopicParticle = (word: string): string => `${word}${endsInConsonant(word) ? '은' : '는'}`
