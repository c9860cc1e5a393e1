/*
 * Puts a style into words: the entries of the editor's list with their summaries and lamps, and a
 * single line for a desk. Both are worked out afresh from the arguments, and nothing is stored.
 * Whether the desk works with photos changes the list itself, not just its texts: the sound
 * effects come in and the flip and zoom go out. Colours belong to parts rather than to layers, so
 * a layer gets its colour through its parts.
 */
import { pathBaseName } from '../../common/path-parts.ts'
import { isDefaultSfxSet } from './sound-effects.ts'
import type { StyleDesk } from './style-desk.ts'

/** A group of controls. Each has a colour of its own, in the list, in its panel and in the preview. */
export const partTones = {
  prep: '#F0B94D',
  voice: '#4AA8FF',
  screen: '#7C6BF5',
  frame: '#FF8BA7',
  title: '#F5A11E',
  mid: '#FF7BA3',
  screenText: '#8FD0F5',
  bottom: '#FFD166',
  logo: '#2DE3A6',
  sfx: '#F0C674',
  deliver: '#B48CFF',
} as const

/**
 * The preview looks up tones by the ids of its movable parts, so those ids have to remain keys of
 * partTones.
 */
export type StylePart = keyof typeof partTones

/** An entry of the editor's list. Its name is not always that of its part: the bands are the layer "letterbox". */
export interface StyleLayer {
  readonly id: 'prep' | 'voice' | 'letterbox' | 'frame' | 'screen' | 'subs' | 'caption' | 'logo' | 'sfx' | 'deliver'
  readonly title: string
  /**
   * At least one, because the preview takes the layer's colour from the first. The preview also
   * compares these with the ids of its movable parts to find what is selected, so one layer can
   * select two of them, as title and screenText do.
   */
  readonly parts: readonly [StylePart, ...StylePart[]]
  readonly summary: string
  /** Its lamp in the list. */
  readonly lit: boolean
}

/**
 * The voice comes as a finished label and is shown as it is; its lamp depends on the provider and
 * voice in the style instead.
 */
type StyleFacts = Pick<StyleDesk, 'style' | 'photos' | 'article'> & {
  readonly voice: string
  /** Speech services with a key of the user's. */
  readonly keyCount: number
}

export function styleLayers({
  style,
  photos,
  article,
  voice,
  keyCount,
}: StyleFacts): readonly [StyleLayer, ...StyleLayer[]] {
  // Trimmed as for an export, so a caption of blanks gets the hint to write something and an unlit
  // lamp, even while it is switched on.
  const caption = style.bottomText.trim()
  const channel = style.channelName.trim()
  // A null path stays null, which is what the logo's lamp tests for; otherwise the list shows just
  // the file's name.
  const logoName = style.logoPath && pathBaseName(style.logoPath)
  // Joins the list for photos only, right before the delivery layer.
  const photoLayer: StyleLayer = {
    id: 'sfx',
    title: '효과음',
    parts: ['sfx'],
    summary: `${style.sfxFiles.length}개${isDefaultSfxSet(style.sfxFiles, style.sfxGainDb) ? ' (기본)' : ''}`,
    lit: style.sfxFiles.length > 0,
  }
  // Left out for photos, whose preview applies neither flip nor zoom.
  const footageLayer: StyleLayer = {
    id: 'frame',
    title: '화면 반전·줌',
    parts: ['frame'],
    summary: flipAndZoomText(style),
    lit: true,
  }
  // The entries keep this order. The first one is unconditional, which is what lets the array
  // satisfy the non-empty return type; an optional layer can't take its place. Photos count as
  // letterboxed whatever the switch says, so that layer is then lit and shows its measures.
  return [
    {
      id: 'prep',
      title: 'API 키 등록',
      parts: ['prep'],
      summary: `제작 무료 · ${keyCount > 0 ? `목소리 키 ${keyCount}개` : '목소리 키는 선택'}`,
      lit: keyCount > 0,
    },
    {
      id: 'voice',
      title: '목소리',
      parts: ['voice'],
      summary: voice,
      lit: Boolean(style.ttsProvider && style.ttsVoice),
    },
    {
      id: 'letterbox',
      title: '레터박스',
      parts: ['screen'],
      summary: style.letterbox || photos ? letterboxText(style) : '끔 · 전체 화면',
      lit: style.letterbox || photos,
    },
    ...(photos ? [] : [footageLayer]),
    {
      id: 'screen',
      title: '상단문구·화면 텍스트',
      parts: ['title', 'screenText'],
      summary: `상단 ${style.titleSizePct}pt · 화면 텍스트 ${style.screenOn ? `${style.screenSizePct}%` : '끔'}`,
      lit: true,
    },
    {
      id: 'subs',
      title: '음성·나레이션 자막',
      parts: ['mid'],
      summary: `크기 ${style.midSizePct}% · 위에서 ${style.midPosPct}%`,
      lit: true,
    },
    {
      id: 'caption',
      title: '하단문구',
      parts: ['bottom'],
      summary: style.bottomOn
        ? caption
          ? `「${caption}」 · 아래서 ${style.bottomPosPct}%`
          : '글을 적어야 나가요'
        : '안 써요',
      lit: style.bottomOn && caption !== '',
    },
    {
      id: 'logo',
      title: '로고 및 이미지',
      parts: ['logo'],
      summary: article
        ? `${logoName || '로고 없음'} · ${channel || '채널 이름 없음'}`
        : logoName
          ? `${logoName} · 크기 ${style.logoScalePct}%`
          : '없음',
      lit: logoName !== null || (article && channel !== ''),
    },
    ...(photos ? [photoLayer] : []),
    {
      id: 'deliver',
      title: '편집 모드',
      parts: ['deliver'],
      summary: style.deliverTo === 'premiere' ? '프리미어로 받기' : '캡컷으로 받기',
      lit: true,
    },
  ]
}

type Style = StyleDesk['style']

/** How much larger than the original the picture is. */
export function zoomGainLabel(zoomPct: number): string {
  // 150 becomes "50%" and 100 becomes "0%"; a value below 100 gives a negative gain.
  return `${zoomPct - 100}%`
}

export function flipAndZoomText({ flipHorizontal, zoomPct }: Style): string {
  // With a flip and a zoom of 150 this reads "좌우반전 · 줌 50%". The badge in the preview uses the
  // same text.
  return `${flipHorizontal ? '좌우반전' : '반전 없음'} · 줌 ${zoomGainLabel(zoomPct)}`
}

function letterboxText(style: Style): string {
  // One side that isn't zero is enough to show both: 0 and 5 give "옆 0·5%". Two zeros drop the
  // entry.
  const sides = style.letterboxLeft || style.letterboxRight
  return [
    `위·아래 ${style.letterboxTop}·${style.letterboxBottom}%`,
    ...(sides ? [`옆 ${style.letterboxLeft}·${style.letterboxRight}%`] : []),
    ...(style.cornerPct > 0 ? ['둥근 모서리'] : []),
  ].join(' · ')
}

/** The whole style in one line, for the bar on a desk. */
export function styleSummary({ style, photos, voice }: Omit<StyleFacts, 'keyCount' | 'article'>): string {
  // The zoom is named only when there are no bands, and photos count as having them, as in
  // styleLayers.
  const screen =
    style.letterbox || photos
      ? `레터박스 ${style.letterboxTop}/${style.letterboxBottom}`
      : `꽉 채우기 · 줌 ${zoomGainLabel(style.zoomPct)}`
  return `🎙 ${voice} · ${screen} · 완성본 ${style.deliverTo === 'premiere' ? '프리미어' : '캡컷'}`
}
