import type { ReferenceExtract } from '../../../common/production/remake-script.ts'
import { staffById } from '../../../common/staff/staff-roster.ts'
import { hasFreeSlots } from '../../production/draft/production-draft.ts'

/** Where the desks that share the script workspace differ. */
export interface ScriptRules {
  /** Lines are narration or subtitle. Without it every line is a subtitle. */
  readonly marksLines: boolean
  /** Nothing but narration is put into the final script. */
  readonly narrationOnly: boolean
  /** The final script is written freely, instead of line by line along the reference. */
  readonly freeSlots: boolean
  /** Scenes of the film that the reference was cut from are laid under the subtitles. */
  readonly usesOriginal: boolean
  /** Asks before scripts are written without a single narration line. */
  readonly advisesNarration: boolean
  /** Shows how much of the original's own sound the reference keeps. */
  readonly showsDialogueShare: boolean
}

const narrationOnlyMembers: readonly string[] = ['issuepd', 'shoppd', 'shoppd2']

export function scriptRules(member: string, extract: Pick<ReferenceExtract, 'style_id'>): ScriptRules {
  const marksLines = member !== 'merrit'
  const narrationOnly = narrationOnlyMembers.includes(member)
  return {
    marksLines,
    narrationOnly,
    freeSlots: hasFreeSlots(extract),
    usesOriginal: marksLines && !narrationOnly,
    advisesNarration: marksLines && member !== 'quenna',
    showsDialogueShare: member === 'zorrow' || member === 'vadivuv',
  }
}

export function deskName(member: string): string {
  return staffById(member)?.name ?? 'Merrit PD'
}

const boardTitles: Readonly<Record<string, string>> = {
  zorrow: '영화·드라마 리메이크 대본',
  quenna: '영화·드라마 리메이크 대본',
  merrit: '자막형 쇼츠 대본',
}

export function boardTitle(member: string): string {
  const entry = staffById(member)
  return boardTitles[member] ?? entry?.scriptTitle ?? (entry ? `${entry.feat} 대본` : '쇼츠 대본')
}
