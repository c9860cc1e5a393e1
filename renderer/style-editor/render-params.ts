import { hexToRgbUnit, type StyleProfile } from './style-profile.ts'

/** A style in the fields of an export request, as the runner reads them. What is switched off is left out. */
export type StyleRenderParams = {
  /** Bands at the top, bottom, left and right, in per cent of the frame. */
  readonly final_cut_letterbox?: readonly [number, number, number, number]
  /** From 0 to 255; all other colours go from 0 to 1. */
  readonly final_cut_band_rgb?: Rgb
  readonly final_cut_corner?: number
  readonly final_cut_mid: TextParams & { readonly na_color: Rgb }
  readonly final_cut_screen?: TextParams
  readonly final_cut_bottom?: CaptionParams
  /** 1 is the original size. */
  readonly final_cut_zoom: number
  readonly final_cut_flip: boolean
  readonly final_cut_logo?: string
  readonly final_cut_logo_scale?: number
  readonly final_cut_logo_pos?: number
  readonly final_cut_logo_x?: number
  readonly final_cut_title: {
    readonly size_pt: number
    readonly color1: Rgb
    readonly color2: Rgb
    readonly pos_pct: number
    readonly x_pct: number
  }
}

export type Rgb = readonly [number, number, number]

interface TextParams {
  readonly size_pct: number
  readonly pos_pct: number
  readonly x_pct: number
  readonly color: Rgb
}

interface CaptionParams extends TextParams {
  readonly text: string
  readonly box: boolean
  readonly box_color: Rgb
  /** Only for a box that was sized by hand. */
  readonly box_w_pct?: number
  readonly box_h_pct?: number
  readonly box_pos_pct?: number
}

/** The preview draws from these too, so that what the user sees is what an export asks for. */
export function styleRenderParams(style: StyleProfile): StyleRenderParams {
  const caption = style.bottomOn && captionParams(style)
  return {
    ...(style.letterbox && {
      final_cut_letterbox: [
        style.letterboxTop,
        style.letterboxBottom,
        style.letterboxLeft,
        style.letterboxRight,
      ] as const,
      final_cut_band_rgb: bytes(hexToRgbUnit(style.bandColor)),
      final_cut_corner: style.cornerPct,
    }),
    final_cut_mid: {
      size_pct: style.midSizePct,
      pos_pct: style.midPosPct,
      x_pct: style.midXPct,
      color: hexToRgbUnit(style.midColor),
      na_color: hexToRgbUnit(style.naColor),
    },
    ...(style.screenOn && {
      final_cut_screen: {
        size_pct: style.screenSizePct,
        pos_pct: style.screenPosPct,
        x_pct: style.screenXPct,
        color: hexToRgbUnit(style.screenColor),
      },
    }),
    ...(caption && { final_cut_bottom: caption }),
    final_cut_zoom: style.zoomPct / 100,
    final_cut_flip: style.flipHorizontal,
    ...(style.logoPath && {
      final_cut_logo: style.logoPath,
      final_cut_logo_scale: style.logoScalePct,
      final_cut_logo_pos: style.logoPosPct,
      final_cut_logo_x: style.logoXPct,
    }),
    final_cut_title: {
      size_pt: style.titleSizePct,
      color1: hexToRgbUnit(style.titleColor1),
      color2: hexToRgbUnit(style.titleColor2),
      pos_pct: style.titlePosPct,
      x_pct: style.titleXPct,
    },
  }
}

/** Nothing is drawn for a line without words. */
function captionParams(style: StyleProfile): CaptionParams | null {
  const text = style.bottomText.trim()
  if (!text) return null
  return {
    text,
    size_pct: style.bottomSizePct,
    pos_pct: style.bottomPosPct,
    x_pct: style.bottomXPct,
    color: hexToRgbUnit(style.bottomColor),
    box: style.bottomBox,
    box_color: hexToRgbUnit(style.bottomBoxColor),
    ...(style.bottomBox &&
      style.bottomBoxManual && {
        box_w_pct: style.bottomBoxWPct,
        box_h_pct: style.bottomBoxHPct,
        box_pos_pct: style.bottomBoxPosPct,
      }),
  }
}

const bytes = ([red, green, blue]: Rgb): Rgb => [Math.round(red * 255), Math.round(green * 255), Math.round(blue * 255)]
