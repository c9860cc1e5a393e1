import { type JsonRecord, recordOf } from '../../../../common/json-fields.ts'
import { preferences } from '../../../kit/saving/preferences.ts'

/** How a movie review looks and sounds. */
export interface ReviewRenderStyle {
  /** Zoom and vertical place of the scenes under narration. */
  readonly naZoom: number
  readonly naOffsetY: number
  readonly sceneVolume: number
  readonly ttsVolume: number
  /** Characters of the longest piece of a subtitle. */
  readonly subPieceMax: number
  readonly subLineWidth: number
  readonly subBorder: number
  readonly subBgColor: string
  readonly subBgAlpha: number
  readonly subBgWidth: number
  readonly channelName: string
  readonly logoPath: string
  /** In percent of the picture. */
  readonly logoSize: number
  readonly logoBottom: number
}

export const reviewRenderStyleDefaults: ReviewRenderStyle = {
  naZoom: 1.242,
  naOffsetY: -0.1861,
  sceneVolume: 0.75,
  ttsVolume: 1.2,
  subPieceMax: 24,
  subLineWidth: 0.96,
  subBorder: 28.5,
  subBgColor: '#000000',
  subBgAlpha: 1,
  subBgWidth: 0.387,
  channelName: '',
  logoPath: '',
  logoSize: 6,
  logoBottom: 11,
}

const styleKey = 'teodinStyle'
/** The channel's name has a place of its own, since other screens ask for it alone. */
const channelNameKey = 'teodinChannelName'

export function getReviewChannelName(): string {
  return (preferences.read(channelNameKey) ?? '').trim()
}

function setReviewChannelName(name: string): void {
  preferences.write(channelNameKey, name.trim())
}

export function loadReviewRenderStyle(): ReviewRenderStyle {
  const style = withStoredFields(recordOf(preferences.readJson(styleKey)))
  return { ...style, channelName: getReviewChannelName() || style.channelName }
}

export function saveReviewRenderStyle(style: ReviewRenderStyle): void {
  preferences.writeJson(styleKey, style)
  setReviewChannelName(style.channelName)
}

/** A stored field of another type would spoil the whole picture, so its default stands in. */
function withStoredFields(stored: JsonRecord): ReviewRenderStyle {
  const usable = Object.entries(reviewRenderStyleDefaults).filter(
    ([name, value]) =>
      typeof stored[name] === typeof value && (typeof value === 'string' || Number.isFinite(stored[name])),
  )
  return { ...reviewRenderStyleDefaults, ...Object.fromEntries(usable.map(([name]) => [name, stored[name]])) }
}

/** The style as the runner takes it. */
export function reviewRenderParams(style: ReviewRenderStyle) {
  const { naZoom, naOffsetY, sceneVolume, ttsVolume, subLineWidth, subBorder, logoPath } = style
  return {
    naZoom,
    naOffsetY,
    sceneVolume,
    ttsVolume,
    subLineWidth,
    subBorder,
    logoPath,
    subPieceMax: Math.round(style.subPieceMax),
    subBg: {
      background_color: style.subBgColor,
      background_alpha: style.subBgAlpha,
      background_style: 1,
      background_round_radius: 0,
      background_width: style.subBgWidth,
      background_height: 0,
      background_vertical_offset: 0,
      background_horizontal_offset: 0,
    },
    logoSize: style.logoSize / 100,
    logoBottom: style.logoBottom / 100,
  }
}
