import { type JsonRecord, recordOf } from '../../common/json-fields.ts'
import { createStore } from '../../common/store.ts'
import { type Preferences, preferences } from '../kit/saving/preferences.ts'
import { defaultSfxFiles, defaultSfxGains, sfxFilesOf, sfxGainsOf } from './sound-effects.ts'
import { styledMember } from './styled-members.ts'

/**
 * How a member makes videos, until the user says otherwise. Sizes and places are per cent of the frame; "Pos" counts from
 * the top for title and captions and from the bottom for everything else, "X" from the left.
 */
export interface StyleProfile {
  readonly deliverTo: 'capcut' | 'premiere'
  readonly ttsProvider: string | null
  readonly ttsVoice: string | null
  /** 100 is the original size. */
  readonly zoomPct: number
  readonly flipHorizontal: boolean
  readonly letterbox: boolean
  readonly letterboxTop: number
  readonly letterboxBottom: number
  readonly letterboxLeft: number
  readonly letterboxRight: number
  /** Opposite bands move together. */
  readonly letterboxLinkV: boolean
  readonly letterboxLinkH: boolean
  readonly bandColor: string
  readonly cornerPct: number
  /** Captions of what is spoken; narration has a colour of its own. Both are always on. */
  readonly midOn: true
  readonly midSizePct: number
  readonly midPosPct: number
  readonly midXPct: number
  readonly midColor: string
  readonly naColorOn: true
  readonly naColor: string
  /** Texts that stand in the picture. */
  readonly screenOn: boolean
  readonly screenSizePct: number
  readonly screenPosPct: number
  readonly screenXPct: number
  readonly screenColor: string
  /** One fixed line, with or without a box behind it. */
  readonly bottomOn: boolean
  readonly bottomText: string
  readonly bottomSizePct: number
  readonly bottomPosPct: number
  readonly bottomXPct: number
  readonly bottomColor: string
  readonly bottomBox: boolean
  readonly bottomBoxColor: string
  readonly bottomBoxManual: boolean
  readonly bottomBoxLink: boolean
  readonly bottomBoxWPct: number
  readonly bottomBoxHPct: number
  readonly bottomBoxPosPct: number
  readonly logoPath: string | null
  readonly logoScalePct: number
  readonly logoPosPct: number
  readonly logoXPct: number
  readonly channelName: string
  readonly sfxFiles: readonly string[]
  /** One for each file, in decibels. */
  readonly sfxGainDb: readonly number[]
  readonly titleSizePct: number
  readonly titlePosPct: number
  readonly titleXPct: number
  readonly titleColor1: string
  readonly titleColor2: string
}

export const defaultStyleProfile: StyleProfile = {
  deliverTo: 'capcut',
  ttsProvider: null,
  ttsVoice: null,
  zoomPct: 100,
  flipHorizontal: false,
  letterbox: true,
  letterboxTop: 18,
  letterboxBottom: 22,
  letterboxLeft: 0,
  letterboxRight: 0,
  letterboxLinkV: false,
  letterboxLinkH: true,
  bandColor: '#000000',
  cornerPct: 0,
  midOn: true,
  midSizePct: 4,
  midPosPct: 72,
  midXPct: 50,
  midColor: '#ff7ba3',
  naColorOn: true,
  naColor: '#ffd633',
  screenOn: true,
  screenSizePct: 3.5,
  screenPosPct: 20,
  screenXPct: 50,
  screenColor: '#ffffff',
  bottomOn: false,
  bottomText: '',
  bottomSizePct: 3.5,
  bottomPosPct: 20,
  bottomXPct: 50,
  bottomColor: '#ffffff',
  bottomBox: true,
  bottomBoxColor: '#d92b3a',
  bottomBoxManual: false,
  bottomBoxLink: true,
  bottomBoxWPct: 60,
  bottomBoxHPct: 7,
  bottomBoxPosPct: 20,
  logoPath: null,
  logoScalePct: 14,
  logoPosPct: 11,
  logoXPct: 50,
  channelName: '',
  sfxFiles: defaultSfxFiles,
  sfxGainDb: defaultSfxGains,
  titleSizePct: 14,
  titlePosPct: 9,
  titleXPct: 50,
  titleColor1: '#F5A11E',
  titleColor2: '#FFFFFF',
}

/** Dark text on white, in the frame of an article. */
export const articleStyleProfile: StyleProfile = {
  ...defaultStyleProfile,
  letterboxTop: 34.6,
  letterboxBottom: 26.2,
  bandColor: '#FFFFFF',
  midSizePct: 3,
  midPosPct: 30,
  midColor: '#141416',
  naColor: '#141416',
  logoScalePct: 6,
  logoPosPct: 91.4,
  titleSizePct: 13,
  titlePosPct: 16,
  titleColor1: '#141416',
  titleColor2: '#141416',
}

function styleProfileDefaultsFor(member: string): StyleProfile {
  return styledMember(member).article ? articleStyleProfile : defaultStyleProfile
}

export const minZoomPct = 100
export const maxZoomPct = 300
export const channelNameMaxLength = 40

type FieldOf<Kind> = {
  [Name in keyof StyleProfile]: StyleProfile[Name] extends Kind ? Name : never
}[keyof StyleProfile]

/** A whole profile from whatever is stored: what is missing, broken or out of range is as the member does it anyway. */
export function readStyleProfile(stored: JsonRecord, usual: StyleProfile): StyleProfile {
  const within = (value: unknown, min: number, max: number): value is number =>
    typeof value === 'number' && value >= min && value <= max
  const size = (name: FieldOf<number>, min: number, max: number) => {
    const value = stored[name]
    return within(value, min, max) ? value : usual[name]
  }
  const place = (name: FieldOf<number>) => Math.round(size(name, 0, 100))
  const flag = (name: FieldOf<boolean>) => {
    const value = stored[name]
    return typeof value === 'boolean' ? value : usual[name]
  }
  const text = (name: FieldOf<string>) => {
    const value = stored[name]
    return typeof value === 'string' ? value : usual[name]
  }
  const zoom = stored.zoomPct
  const sfxFiles = sfxFilesOf(stored)
  // Texts in the picture once shared the fields of the fixed line, with that line's limits.
  const { bottomOn, bottomColor, bottomSizePct, bottomPosPct } = stored
  return {
    deliverTo: stored.deliverTo === 'premiere' ? 'premiere' : 'capcut',
    ttsProvider: typeof stored.ttsProvider === 'string' ? stored.ttsProvider : null,
    ttsVoice: typeof stored.ttsVoice === 'string' ? stored.ttsVoice : null,
    zoomPct: typeof zoom === 'number' && zoom >= minZoomPct ? Math.min(zoom, maxZoomPct) : usual.zoomPct,
    flipHorizontal: flag('flipHorizontal'),
    letterbox: flag('letterbox'),
    letterboxTop: size('letterboxTop', 0, 60),
    letterboxBottom: size('letterboxBottom', 0, 60),
    letterboxLeft: size('letterboxLeft', 0, 60),
    letterboxRight: size('letterboxRight', 0, 60),
    letterboxLinkV: flag('letterboxLinkV'),
    letterboxLinkH: flag('letterboxLinkH'),
    bandColor: text('bandColor'),
    cornerPct: size('cornerPct', 0, 50),
    midOn: true,
    midSizePct: size('midSizePct', 2, 12),
    midPosPct: size('midPosPct', 30, 95),
    midXPct: place('midXPct'),
    midColor: text('midColor'),
    naColorOn: true,
    naColor: text('naColor'),
    screenOn: typeof stored.screenOn !== 'boolean' && typeof bottomOn === 'boolean' ? bottomOn : flag('screenOn'),
    screenSizePct:
      !within(stored.screenSizePct, 2, 10) && within(bottomSizePct, 2, 10)
        ? bottomSizePct
        : size('screenSizePct', 2, 10),
    screenPosPct:
      !within(stored.screenPosPct, 2, 90) && within(bottomPosPct, 2, 45) ? bottomPosPct : size('screenPosPct', 2, 90),
    screenXPct: place('screenXPct'),
    screenColor:
      typeof stored.screenColor !== 'string' && typeof bottomColor === 'string' ? bottomColor : text('screenColor'),
    bottomOn: flag('bottomOn'),
    bottomText: text('bottomText'),
    bottomSizePct: size('bottomSizePct', 2, 10),
    bottomPosPct: size('bottomPosPct', 2, 45),
    bottomXPct: place('bottomXPct'),
    bottomColor: text('bottomColor'),
    bottomBox: flag('bottomBox'),
    bottomBoxColor: text('bottomBoxColor'),
    bottomBoxManual: flag('bottomBoxManual'),
    bottomBoxLink: flag('bottomBoxLink'),
    bottomBoxWPct: size('bottomBoxWPct', 10, 95),
    bottomBoxHPct: size('bottomBoxHPct', 3, 25),
    bottomBoxPosPct: size('bottomBoxPosPct', 2, 45),
    logoPath: typeof stored.logoPath === 'string' && stored.logoPath ? stored.logoPath : null,
    logoScalePct: size('logoScalePct', 3, 30),
    logoPosPct: size('logoPosPct', 0, 100),
    logoXPct: place('logoXPct'),
    channelName: text('channelName').slice(0, channelNameMaxLength),
    sfxFiles,
    sfxGainDb: sfxGainsOf(stored.sfxGainDb, sfxFiles),
    titleSizePct: size('titleSizePct', 8, 30),
    titlePosPct: size('titlePosPct', 0, 40),
    titleXPct: place('titleXPct'),
    titleColor1: text('titleColor1'),
    titleColor2: text('titleColor2'),
  }
}

export function styleProfileKey(member: string): string {
  return `kestrelby.${styledMember(member).keptAs}.note`
}

export function loadStyleProfile(member: string, storage: Preferences = preferences): StyleProfile {
  return readStyleProfile(recordOf(storage.readJson(styleProfileKey(member))), styleProfileDefaultsFor(member))
}

const lastSaved = createStore<StyleProfile | null>(null)
/** For screens that show part of a style which is edited beside them. */
export const onStyleSaved = lastSaved.subscribe

export function saveStyleProfile(profile: StyleProfile, member: string, storage: Preferences = preferences): void {
  storage.writeJson(styleProfileKey(member), profile)
  lastSaved.set(profile)
}

/** Red, green and blue from 0 to 1. A pair of digits that can't be read counts as full. */
export function hexToRgbUnit(color: string | null | undefined): readonly [number, number, number] {
  const given = (color || '#ffffff').replace('#', '')
  const digits = given.length === 3 ? given.replaceAll(/./g, '$&$&') : given
  const unit = (at: number) => {
    const value = Number.parseInt(digits.slice(at, at + 2), 16)
    return Number.isNaN(value) ? 1 : value / 255
  }
  return [unit(0), unit(2), unit(4)]
}
