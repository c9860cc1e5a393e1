import { useMemo } from 'react'
import { parseJson, textOrNull } from '../../../../common/json-fields.ts'
import { orNull, shape } from '../../../../common/json-shape.ts'
import { keepText, type TextPlace, unfinishedText, useUnfinishedText } from '../../../kit/saving/unfinished-texts.ts'
import type { OriginalWork } from '../../../office/state/member-state.ts'
import { readOriginalWork } from '../project/stored-remake.ts'

/** What the next remake is cut from. It is kept beside the desk's link, as long as that. */
export interface ChosenOriginal {
  readonly work: OriginalWork | null
  /** Subtitle file of the original, which finds scenes more exactly than sound does. */
  readonly srtPath: string | null
}

const field = 'original'
const placeOf = (member: string): TextPlace => ({ desk: member, field })
const readFields = shape<ChosenOriginal>({ work: orNull(readOriginalWork), srtPath: textOrNull })
const read = (text: string): ChosenOriginal => readFields(parseJson(text))
const write = ({ work, srtPath }: ChosenOriginal) => (work || srtPath ? JSON.stringify({ work, srtPath }) : '')

export const chosenOriginal = (member: string): ChosenOriginal => read(unfinishedText(placeOf(member)))

export function useChosenOriginal(member: string): ChosenOriginal {
  const { text } = useUnfinishedText(member, field)
  return useMemo(() => read(text), [text])
}

export function chooseOriginal(member: string, changes: Partial<ChosenOriginal>): void {
  keepText(placeOf(member), write({ ...chosenOriginal(member), ...changes }))
}

/** The remake has it in its project. What has been chosen since stays. */
export function originalTaken(member: string, taken: ChosenOriginal): void {
  if (write(chosenOriginal(member)) === write(taken)) keepText(placeOf(member), '')
}
