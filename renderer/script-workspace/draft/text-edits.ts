import type { ScreenText } from '../../../common/production/remake-script.ts'

/** Changes of the top text and of the texts that stand in the picture, in whatever holds a script. */

interface ScriptTexts {
  readonly topText: string
  readonly screenTexts: readonly ScreenText[]
}

/** Returns the same script when there is nothing to change. */
type TextEdit = <Script extends ScriptTexts>(script: Script) => Script

export const editTopText =
  (topText: string): TextEdit =>
  (script) => ({ ...script, topText })

/** Takes a proposed text over, unless it is blank. */
export const takeTopText =
  (topText: string): TextEdit =>
  (script) =>
    topText.trim() && topText !== script.topText ? { ...script, topText } : script

/** A text replaces the one of the same time. */
export const addScreenTexts =
  (added: readonly ScreenText[]): TextEdit =>
  (script) => {
    if (added.length === 0) return script
    const byTime = new Map(script.screenTexts.map((entry) => [entry.timecode, entry]))
    for (const { timecode, kind, text } of added) byTime.set(timecode, { timecode, kind, text })
    const screenTexts = [...byTime.values()].sort((a, b) => (a.timecode < b.timecode ? -1 : 1))
    return { ...script, screenTexts }
  }

export const removeScreenText =
  (timecode: string): TextEdit =>
  (script) => ({ ...script, screenTexts: script.screenTexts.filter((entry) => entry.timecode !== timecode) })

export const editScreenText =
  (timecode: string, text: string): TextEdit =>
  (script) => ({
    ...script,
    screenTexts: script.screenTexts.map((entry) => (entry.timecode === timecode ? { ...entry, text } : entry)),
  })

export const clearScreenTexts: TextEdit = (script) => ({ ...script, screenTexts: [] })
