import { chatPd } from '../../../../common/staff/desk-roles.ts'
import { keepText, type TextPlace, textTaken, unfinishedText } from '../../../kit/saving/unfinished-texts.ts'

/** What was said for the next piece. It waits until that piece has a script, through other desks and restarts. */
export interface NextPiece {
  /** What the user likes. */
  readonly wishes: readonly string[]
  /** Names of instructions for this piece alone. */
  readonly skills: readonly string[]
  /** A video of the user's own, in place of the link's download; empty without one. */
  readonly sourceFile: string
}

/** The line that she is being told. */
export const chatLineField = 'line'
export const nextPieceFields = { wishes: 'next-wishes', skills: 'next-skills', sourceFile: 'source-file' } as const
type ListName = 'wishes' | 'skills'

const placeOf = (name: keyof NextPiece): TextPlace => ({ desk: chatPd, field: nextPieceFields[name] })
export const linesOf = (text: string): readonly string[] => text.split('\n').filter((line) => line.trim() !== '')
const listAt = (name: ListName) => linesOf(unfinishedText(placeOf(name)))

export const nextPiece = (): NextPiece => ({
  wishes: listAt('wishes'),
  skills: listAt('skills'),
  sourceFile: unfinishedText(placeOf('sourceFile')),
})

export function keepForNext(name: ListName, lines: readonly string[]): void {
  const added = lines.map((line) => line.trim()).filter((line) => line !== '')
  if (added.length > 0) keepText(placeOf(name), [...new Set([...listAt(name), ...added])].join('\n'))
}

export const keepSourceFile = (path: string): void => keepText(placeOf('sourceFile'), path)

/** The piece has its script. What has been said since is for the one after it. */
export function nextPieceWritten({ wishes, skills, sourceFile }: Partial<NextPiece>): void {
  const without = (name: ListName, used: readonly string[] = []) =>
    keepText(
      placeOf(name),
      listAt(name)
        .filter((line) => !used.includes(line))
        .join('\n'),
    )
  without('wishes', wishes)
  without('skills', skills)
  if (sourceFile) textTaken(placeOf('sourceFile'), sourceFile)
}
