import type { ScreenText } from '../../../common/production/remake-script.ts'
import type { DraftEdit } from './open-draft.ts'

/** Changes of the top text and of the texts that stand in the picture. */

export const editTopText =
  (topText: string): DraftEdit =>
  (draft) => ({ ...draft, topText })

/** Takes a proposed text over, unless it is blank. */
export const takeTopText =
  (topText: string): DraftEdit =>
  (draft) =>
    topText.trim() && topText !== draft.topText ? { ...draft, topText } : draft

/** A text replaces the one of the same time. */
export const addScreenTexts =
  (added: readonly ScreenText[]): DraftEdit =>
  (draft) => {
    if (added.length === 0) return draft
    const byTime = new Map(draft.screenTexts.map((entry) => [entry.timecode, entry]))
    for (const { timecode, kind, text } of added) byTime.set(timecode, { timecode, kind, text })
    const screenTexts = [...byTime.values()].sort((a, b) => (a.timecode < b.timecode ? -1 : 1))
    return { ...draft, screenTexts }
  }

export const removeScreenText =
  (timecode: string): DraftEdit =>
  (draft) => ({ ...draft, screenTexts: draft.screenTexts.filter((entry) => entry.timecode !== timecode) })

export const editScreenText =
  (timecode: string, text: string): DraftEdit =>
  (draft) => ({
    ...draft,
    screenTexts: draft.screenTexts.map((entry) => (entry.timecode === timecode ? { ...entry, text } : entry)),
  })

export const clearScreenTexts: DraftEdit = (draft) => ({ ...draft, screenTexts: [] })
