import type { ReferenceExtract } from '../../common/production/remake-script.ts'
import { shortsPdScriptSteps } from '../../common/staff/figure-copy.ts'
import { staffById } from '../../common/staff/staff-roster.ts'
import { hasFreeSlots } from '../production/draft/production-draft.ts'
import { exportStepLabels, remakeStepLabels } from '../production/progress/progress-stages.ts'
import { expectedTrackSeconds } from '../production/progress/wait-history.ts'
import { typicalWaitLabel } from '../production/progress/wait-texts.ts'
import {
  overseasRemakeStageFaces,
  remakeDirectorStageFaces,
  type StageFaces,
  shortsPdStageFaces,
  varietyPdStageFaces,
} from '../staff-pictures/progress-images.ts'

/** Where the desks that share the script workspace differ. */
export interface ScriptRules {
  /** Title of the board; by default what the roster says of the member. */
  readonly title: string | null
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
  /** Explains above the board what to do first. */
  readonly explainsBoard: boolean
  /** Shows what is known of the reference, and sends what it says beside each line. */
  readonly usesAnalysis: boolean

  /** The manner in which scripts are written. */
  readonly styleId: string
  /** How many variants are asked for at once: alone, and when the user looks on. */
  readonly variantCounts: readonly [onAutopilot: number, byHand: number]
  /** Scripts are written without being asked for. */
  readonly writesUnasked: boolean

  /** The autopilot shows the stages that it passes, with these words; the others show one view of the whole run. */
  readonly onePass: OnePassWords | null
  /** The autopilot takes a script although its scenes are still being looked for. */
  readonly adoptsWhileMatching: boolean
  /** When a script goes into an editor without being asked: once, each time it is confirmed, or with its pictures. */
  readonly exports: 'once' | 'eachTime' | 'withPictures'

  readonly look: { readonly faces: StageFaces; readonly steps: readonly string[] }
  /** What the cuts of an export are called. */
  readonly cutWord: string
  readonly backLabel: string
  /** How long it takes from here on. */
  readonly waitNote: (() => string) | null
}

interface OnePassWords {
  readonly subtitle: string
  readonly beginning: string
  readonly written: string
}

const remakeTitle = '영화·드라마 리메이크 대본'

const usual: Omit<ScriptRules, 'freeSlots'> = {
  title: null,
  marksLines: true,
  narrationOnly: false,
  usesOriginal: true,
  advisesNarration: true,
  showsDialogueShare: false,
  explainsBoard: false,
  usesAnalysis: false,
  styleId: 'movie_drama',
  variantCounts: [2, 5],
  writesUnasked: false,
  onePass: null,
  adoptsWhileMatching: false,
  exports: 'once',
  look: { faces: remakeDirectorStageFaces, steps: remakeStepLabels },
  cutWord: '찾은',
  backLabel: '← 원본 다시',
  waitNote: null,
}
const ofPhotos = { ...usual, narrationOnly: true, usesOriginal: false, variantCounts: [2, 2] } as const
const ofProducts = {
  ...ofPhotos,
  waitNote: () => `자료조사 + 제작 · ${typicalWaitLabel(expectedTrackSeconds('shopping'))} · `,
} as const

/** One row for each member who works with the script workspace. Anybody else works as the remake director. */
const desks: Readonly<Record<string, Omit<ScriptRules, 'freeSlots'>>> = {
  zorrow: { ...usual, title: remakeTitle, showsDialogueShare: true },
  quenna: {
    ...usual,
    title: remakeTitle,
    advisesNarration: false,
    usesAnalysis: true,
    styleId: 'quenna',
    variantCounts: [1, 2],
    look: { faces: overseasRemakeStageFaces, steps: remakeStepLabels },
  },
  vadivuv: {
    ...usual,
    showsDialogueShare: true,
    styleId: 'variety',
    variantCounts: [1, 2],
    onePass: {
      subtitle:
        '원본 대사는 그대로 두고, 그 사이에 나레이션을 얹은 대본 하나를 씁니다. 다 되면 바로 장면을 찾으러 가요.',
      beginning: '나레이션 자리를 잡는 중…',
      written: '대본 완성 — 내보내기로 넘어가요',
    },
    adoptsWhileMatching: true,
    exports: 'eachTime',
    look: { faces: varietyPdStageFaces, steps: exportStepLabels },
    cutWord: '매칭된',
  },
  merrit: {
    ...usual,
    title: '자막형 쇼츠 대본',
    marksLines: false,
    usesOriginal: false,
    advisesNarration: false,
    explainsBoard: true,
    styleId: 'viral',
    variantCounts: [1, 2],
    writesUnasked: true,
    onePass: {
      subtitle:
        '레퍼런스 자막을 뜯어 대본 하나를 씁니다. 다 되면 대본에 맞는 영상·사진을 찾아 줄마다 넣고 바로 만들어요.',
      beginning: '자막 자리를 잡는 중…',
      written: '대본 완성 — 자료조사로 넘어가요',
    },
    exports: 'withPictures',
    look: { faces: shortsPdStageFaces, steps: shortsPdScriptSteps },
  },
  issuepd: { ...ofPhotos, backLabel: '← 링크 다시' },
  shoppd: ofProducts,
  shoppd2: ofProducts,
}

export function scriptRules(member: string, extract: Pick<ReferenceExtract, 'style_id'>): ScriptRules {
  return { ...(desks[member] ?? usual), freeSlots: hasFreeSlots(extract) }
}

export function scriptVariantCount({ variantCounts }: Pick<ScriptRules, 'variantCounts'>, autopilot: boolean): number {
  return variantCounts[autopilot ? 0 : 1]
}

export function deskName(member: string): string {
  return staffById(member)?.name ?? '담당자'
}

export function boardTitle(member: string, { title }: Pick<ScriptRules, 'title'>): string {
  const entry = staffById(member)
  return title ?? entry?.scriptTitle ?? (entry ? `${entry.feat} 대본` : '쇼츠 대본')
}
