import { useCallback, useMemo } from 'react'
import { parseChatExport, type ReferenceFormRow, toReferenceForms } from '../../../common/archive/chat-export.ts'
import { parseJson, recordOf } from '../../../common/json-fields.ts'
import { shape, text } from '../../../common/json-shape.ts'
import { keepText, unfinishedText, useUnfinishedText } from '../../kit/saving/unfinished-texts.ts'

const chatPlace = { desk: 'archive', field: 'pasted chat' }
/** Only the rows that the user has put right, by their places. */
const changesPlace = { desk: 'archive', field: 'changed rows of the chat' }

export interface PastedChat {
  readonly text: string
  /** The videos found in it, as the user has put them right. */
  readonly rows: readonly ReferenceFormRow[]
  /** What was pasted can be pasted again; what the user has put right can't. */
  readonly isPutRight: boolean
  readonly paste: (text: string) => void
  readonly changeRow: (at: number, row: ReferenceFormRow) => void
  /** To be called once all rows have been saved; what was pasted or put right since stays. */
  readonly taken: () => void
}

const readRow = shape<ReferenceFormRow>({
  title: text,
  url: text,
  category: text,
  country: text,
  subtype: text,
  feature: text,
  comment: text,
  score: text,
})

/** A chat that waits to be saved. It is there until it has been, or until the user gives it up. */
export function usePastedChat(): PastedChat {
  const { text: chat } = useUnfinishedText(chatPlace.desk, chatPlace.field)
  const { text: changes } = useUnfinishedText(changesPlace.desk, changesPlace.field)
  const found = useMemo(() => toReferenceForms(parseChatExport(chat)), [chat])
  const rows = useMemo(() => {
    const changed = recordOf(parseJson(changes))
    return found.map((row, at) => (at in changed ? readRow(changed[at]) : row))
  }, [found, changes])
  const changeRow = useCallback((at: number, row: ReferenceFormRow) => {
    const changed = recordOf(parseJson(unfinishedText(changesPlace)))
    keepText(changesPlace, JSON.stringify({ ...changed, [at]: row }))
  }, [])
  const paste = useCallback((next: string) => {
    keepText(changesPlace, '')
    keepText(chatPlace, next)
  }, [])
  const taken = () => {
    if (unfinishedText(chatPlace) === chat && unfinishedText(changesPlace) === changes) paste('')
  }
  return { text: chat, rows, isPutRight: changes !== '', paste, changeRow, taken }
}
