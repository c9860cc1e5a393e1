import { useMemo } from 'react'
import { parseJson, recordOf } from '../../../common/json-fields.ts'
import { keepText, type TextPlace, unfinishedText, useUnfinishedText } from './unfinished-texts.ts'

/** What the user has changed in fields that are taken together. An emptied field counts as changed. */
export type FormTexts = Readonly<Record<string, string>>

function formOf(text: string): FormTexts {
  const fields = Object.entries(recordOf(parseJson(text)))
  return Object.fromEntries(fields.flatMap(([name, typed]) => (typeof typed === 'string' ? [[name, typed]] : [])))
}

/** A form whose texts belong to the user, not to the screen: kept as `unfinishedText` keeps a single one. */
export const unfinishedForm = (place: TextPlace): FormTexts => formOf(unfinishedText(place))

export function useUnfinishedForm({ desk, field }: TextPlace): FormTexts {
  const { text } = useUnfinishedText(desk, field)
  return useMemo(() => formOf(text), [text])
}

export function changeForm(place: TextPlace, changes: FormTexts): void {
  keepText(place, JSON.stringify({ ...unfinishedForm(place), ...changes }))
}

/** What was sent has been taken. Fields that have been changed since stay. */
export function formTaken(place: TextPlace, sent: FormTexts): void {
  const left = Object.entries(unfinishedForm(place)).filter(([name, typed]) => sent[name] !== typed)
  keepText(place, left.length > 0 ? JSON.stringify(Object.fromEntries(left)) : '')
}
