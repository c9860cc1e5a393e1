/*
 * Turns render parameters into the name, place and content of each movable part, leaving the
 * placing and dragging to others. elementContent picks the builder by id, and a null from it means
 * that nothing is drawn for that part. The builders read the fields an export would send rather
 * than the style, so a change of units there shows here as well. An article changes the look of
 * its title and subtitles and gives up the movable logo.
 */
import type { ReactNode } from 'react'
import { classNames } from '../../kit/class-names.ts'
import type { StyleRenderParams } from '../render-params.ts'
import { cssColor, titleLinePct } from './frame-measures.ts'
import type { MovableId } from './movable-parts.ts'
import styles from './preview-elements.module.css'

export interface PreviewElement {
  readonly name: string
  /** The centre, in per cent of the frame. */
  readonly x: number
  /**
   * Counted from the top or the bottom, as movableParts says for the part; it isn't converted
   * here.
   */
  readonly y: number
  /** Begins at the text margin of an article instead. */
  readonly atMargin?: boolean
  readonly content: ReactNode
}

interface PreviewSetting {
  readonly article: boolean
  /** Address of the logo, as soon as it is known. */
  readonly logo: string | null
}

/** A movable part as it looks now; null when the video goes without it. */
export function elementContent(
  id: MovableId,
  params: StyleRenderParams,
  setting: PreviewSetting,
): PreviewElement | null {
  // Has no default case: under strict null checks, a new MovableId without a case here fails to
  // compile, as the return type has no undefined.
  switch (id) {
    case 'title':
      return titleElement(params, setting.article)
    case 'mid':
      return subtitleElement(params, setting.article)
    case 'screenText':
      return screenTextElement(params)
    case 'bottom':
      return captionElement(params)
    case 'logo':
      // An article's logo is drawn by ArticleHead, at a height that depends on the title.
      return setting.article ? null : logoElement(params, setting.logo)
  }
}

function titleElement({ final_cut_title: title }: StyleRenderParams, article: boolean): PreviewElement {
  const { x_pct: x, pos_pct: y } = title
  // The title's size is in points, while the other texts already come in per cent. 14 points are
  // 84 pixels of 1920, so 4.375.
  const text = { '--size': titleLinePct(title.size_pt), color: cssColor(title.color1) }
  // An article's title is a single line in the first colour, without an outline; color2 goes
  // unused.
  if (article) {
    const content = (
      <span className={styles.text} style={text}>
        기사 제목 한 줄
      </span>
    )
    return { name: '기사 제목 — 끌어서 위아래로 옮기기', x, y, atMargin: true, content }
  }
  const content = (
    <span className={classNames(styles.text, styles.outlined)} style={text}>
      상단문구
      <br />
      <span style={{ color: cssColor(title.color2) }}>둘째 줄</span>
    </span>
  )
  return { name: '상단문구 — 끌어서 옮기기', x, y, content }
}

function subtitleElement({ final_cut_mid: mid }: StyleRenderParams, article: boolean): PreviewElement {
  // The main colour applies to the whole text. Without an article, the word for narration
  // overrides it with na_color.
  const text = { '--size': mid.size_pct, color: cssColor(mid.color) }
  const content = article ? (
    <span className={classNames(styles.text, styles.articleText)} style={text}>
      자막 첫 줄
      <br />
      밑에 붙는 둘째 줄
    </span>
  ) : (
    <span className={classNames(styles.text, styles.outlined)} style={text}>
      <span style={{ color: cssColor(mid.na_color) }}>나레이션</span> 및 음성 자막
    </span>
  )
  return { name: '음성·나레이션 자막 — 끌어서 옮기기', x: mid.x_pct, y: mid.pos_pct, content }
}

function screenTextElement({ final_cut_screen: screen }: StyleRenderParams): PreviewElement | null {
  // The field is missing when screen text is switched off.
  if (!screen) return null
  const content = (
    <span
      className={classNames(styles.text, styles.outlined)}
      style={{ '--size': screen.size_pct, color: cssColor(screen.color) }}
    >
      화면 텍스트
    </span>
  )
  return { name: '화면 텍스트 — 끌어서 옮기기', x: screen.x_pct, y: screen.pos_pct, content }
}

function captionElement({ final_cut_bottom: caption }: StyleRenderParams): PreviewElement | null {
  // Missing only when the caption is switched off: previewParams fills in sample words for a blank
  // one, so there is something to drag.
  if (!caption) return null
  // A box without a width of its own wraps the text, so the text carries the background. One sized
  // by hand has its own place, and StylePreview draws it as a separate element; the text then gets
  // neither background nor outline.
  const fitted = caption.box && caption.box_w_pct === undefined
  const content = (
    <span
      className={classNames(styles.text, !caption.box && styles.outlined, fitted && styles.boxed)}
      style={{
        '--size': caption.size_pct,
        color: cssColor(caption.color),
        ...(fitted && { background: cssColor(caption.box_color) }),
      }}
    >
      {caption.text}
    </span>
  )
  return { name: '하단문구 — 끌어서 옮기기', x: caption.x_pct, y: caption.pos_pct, content }
}

function logoElement(params: StyleRenderParams, url: string | null): PreviewElement {
  // previewParams replaces a null path, so scale and place arrive even before a logo is chosen,
  // and the empty spot can be dragged to where the logo will go. The zeros serve the optional
  // types.
  const { final_cut_logo_scale: scale = 0, final_cut_logo_pos: y = 0, final_cut_logo_x: x = 0 } = params
  const size = { '--size': scale }
  const content = url ? (
    <img className={styles.logo} src={url} alt="" draggable={false} style={size} />
  ) : (
    <span className={styles.noLogo} style={size}>
      이미지 자리
    </span>
  )
  return { name: '로고 — 끌어서 옮기기, 화살표 키로 조금씩', x, y, content }
}
