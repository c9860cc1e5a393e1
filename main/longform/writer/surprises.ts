import { setImmediate as nextTurn } from 'node:timers/promises'
import { addMoments, type Moment, surpriseList } from '../../../common/longform/surprise-moments.ts'

const linesAtOnce = 500

/** Where people in the video react most strongly. A long film is read in parts, so that nobody else has to wait. */
export async function findSurprises(subtitles: string): Promise<string> {
  const lines = subtitles.split(/\r?\n/)
  const moments: Moment[] = []
  for (let at = 0; at < lines.length; at += linesAtOnce) {
    addMoments(moments, lines.slice(at, at + linesAtOnce).join('\n'))
    await nextTurn()
  }
  return surpriseList(moments)
}
