import type { ThumbTextBlock } from './scene.ts'

/** The typefaces of thumbnails. Their files are declared in `font-files.css` and fetched when a text first uses them. */
export const thumbFonts = {
  myeongjo: { label: '명조 굵게', family: "'Nanum Myeongjo', serif", weight: 800 },
  songmyung: { label: '붓끝 명조', family: "'Song Myung', serif", weight: 400 },
  brush: { label: '붓글씨', family: "'Nanum Brush Script', cursive", weight: 400 },
  blackhan: { label: '검은고딕', family: "'Black Han Sans', sans-serif", weight: 400 },
  gothic: { label: '고딕 굵게', family: "'Nanum Gothic', sans-serif", weight: 800 },
  dohyeon: { label: '둥근고딕', family: "'Do Hyeon', sans-serif", weight: 400 },
} as const

export type ThumbFontId = keyof typeof thumbFonts

export const isThumbFont = (id: unknown): id is ThumbFontId => typeof id === 'string' && Object.hasOwn(thumbFonts, id)

export function canvasFont(size: number, id: string): string {
  const { weight, family } = thumbFonts[isThumbFont(id) ? id : 'blackhan']
  return `${weight} ${size}px ${family}`
}

const usualSize = 96

/** Completes when each text can be drawn in its own font; a font that can't be had is replaced by the system's. */
export async function loadThumbFonts(
  blocks: readonly Pick<ThumbTextBlock, 'text' | 'font' | 'size'>[],
  fonts: Pick<FontFaceSet, 'load'> | undefined,
): Promise<void> {
  if (!fonts) return
  await Promise.allSettled(
    blocks.map(({ text, font, size }) => fonts.load(canvasFont(size ?? usualSize, font), text.trim() || '가힣')),
  )
}
