import { type JsonRecord, recordOf, textOrNull } from '../json-fields.ts'
import { flag, number, numberOrNull, oneOf, type Reader, shape, text } from '../json-shape.ts'
import { type EditorKind, editorKinds } from '../projects/longform-state.ts'
import { type LogoPosition, readLogoPosition } from './logo-place.ts'

/**
 * A channel's own style on a longform desk. The service process keeps the record whole, and the runner's assembly reads it
 * whole. What is missing or null has its default.
 */
export interface LongformProfile {
  readonly channelName: string
  /** How the narrator calls itself; without one by the channel's name. */
  readonly personaName: string
  readonly voiceId: string
  readonly voiceProvider?: string | null
  readonly contactEmail: string
  readonly brightness: number
  readonly bgm: boolean
  /** False leaves the volume of original speech as it is. */
  readonly voiceLevelAuto?: boolean | null
  readonly logoPath?: string | null
  /** Centre of the logo, in fractions of the frame. */
  readonly logoPos?: LogoPosition | null
  readonly logoWidth?: number | null
  readonly subtitleSize?: number | null
  readonly subtitleColor?: string | null
  readonly voiceSubtitleColor?: string | null
  readonly targetMinutes?: number | null
  readonly flipHorizontal?: boolean | null
  readonly zoomPct?: number | null
  /** A clip that is played where the script marks the bridge. */
  readonly bumperPath?: string | null
  readonly editor?: EditorKind | null
}

/** A voice that comes with the free engine, so that a new channel can speak at once. */
export const defaultCloneVoiceId = 'clone:MEL-OR'

export const defaultLongformProfile: LongformProfile = {
  channelName: '',
  personaName: '',
  voiceId: defaultCloneVoiceId,
  contactEmail: '',
  brightness: 0,
  bgm: false,
}

/** The chat PD asks for a voice before her first piece. */
export const chatPdDefaultProfile: LongformProfile = { ...defaultLongformProfile, voiceId: '' }

const flagOrNull: Reader<boolean | null> = (value) => (typeof value === 'boolean' ? value : null)

const readProfile = shape<LongformProfile>({
  channelName: text,
  personaName: text,
  voiceId: text,
  voiceProvider: textOrNull,
  contactEmail: text,
  brightness: number,
  bgm: flag,
  voiceLevelAuto: flagOrNull,
  logoPath: textOrNull,
  logoPos: readLogoPosition,
  logoWidth: numberOrNull,
  subtitleSize: numberOrNull,
  subtitleColor: textOrNull,
  voiceSubtitleColor: textOrNull,
  targetMinutes: numberOrNull,
  flipHorizontal: flagOrNull,
  zoomPct: numberOrNull,
  bumperPath: textOrNull,
  editor: (value) => (value === null || value === undefined ? null : oneOf(...editorKinds)(value)),
})

/** Null when nothing is stored. Fields of newer versions stay in the record. */
export function longformProfileOf(stored: JsonRecord | null): LongformProfile | null {
  return stored && readProfile(recordOf(stored))
}

export interface NarratorNames {
  readonly persona: string
  readonly channel: string
}

/** Who tells the story: the persona, else the channel, else the house's own narrator. */
export function narratorNames({ channelName, personaName }: Pick<LongformProfile, 'channelName' | 'personaName'>) {
  const channel = channelName.trim()
  return {
    persona: personaName.trim() || channel || 'Marlo',
    channel: channel || '(채널명 미설정)',
  } satisfies NarratorNames
}

export function editorLabel(editor: unknown): string {
  return editor === 'premiere' ? '프리미어' : '캡컷'
}

/** "캡컷으로", "프리미어로" */
export function toEditorText(editor: unknown): string {
  return editor === 'premiere' ? '프리미어로' : '캡컷으로'
}
