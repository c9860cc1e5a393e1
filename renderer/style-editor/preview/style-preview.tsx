/*
 * Draws a 9:16 frame from the render parameters and lays the movable parts over a sample picture.
 * Each render turns the desk's style into parameters, elementContent makes the parts from them,
 * and useDragging supplies their handlers. A drag changes the desk's style, and the new place
 * comes back through the same path. The selected layer decides which parts stand out and which
 * colour the badge has.
 */
import { useRef } from 'react'
import { classNames } from '../../kit/class-names.ts'
import { LedDot } from '../../kit/led-dot.tsx'
import { flipAndZoomText, partTones, type StyleLayer } from '../layers.ts'
import type { StyleDesk } from '../style-desk.ts'
import { ArticleHead } from './article-head.tsx'
import { cornerRadius, cssColor, previewParams } from './frame-measures.ts'
import { MovableElement } from './movable-element.tsx'
import { type MovableId, movableParts, placeOf } from './movable-parts.ts'
import { elementContent } from './preview-elements.tsx'
import { SampleFrame } from './sample-frame.tsx'
import styles from './style-preview.module.css'
import { useDragging } from './use-dragging.ts'

interface StylePreviewProps {
  readonly desk: StyleDesk
  readonly layer: StyleLayer
}

/** A frame of the finished short, drawn from what an export would send. Its texts and its logo can be moved about. */
export function StylePreview({ desk, layer }: StylePreviewProps) {
  // Shared with useDragging, which measures this element to turn pixels into per cent.
  const frameRef = useRef<HTMLDivElement>(null)
  const { dragged, handlersOf } = useDragging(desk, frameRef)
  const { style, photos, article, logo, overlay } = desk
  // Photos get bands even if the style has them switched off, in line with how styleLayers
  // describes them.
  const params = previewParams(photos ? { ...style, letterbox: true } : style)
  const selected = (id: MovableId) => layer.parts.some((part) => part === id)
  // False for a layer such as the voice, which has no movable part; then no part is dimmed for
  // being unselected.
  const choosing = movableIds.some(selected)
  const opacityOf = (id: MovableId) => {
    // Sample words stay faint even while their layer is selected, because an export leaves a blank
    // caption out.
    if (id === 'bottom' && !style.bottomText.trim()) return 0.4
    return choosing && !selected(id) ? 0.45 : 1
  }
  // The bands come as top, bottom, left, right, but CSS inset wants top, right, bottom, left, so
  // the indices below run 0, 3, 1, 2.
  const { final_cut_letterbox: bands, final_cut_bottom: caption } = params
  // Null outside a drag, so the guides light up only during one. The test for exactly 50 suffices
  // because moveTo snaps: a part dropped at 48 across is stored as 50.
  const [x, y] = dragged ? placeOf(dragged, style) : [null, null]
  // A layer with several parts shows the colour of its first, so the badge for title and screen
  // text has the title's.
  const tone = partTones[layer.parts[0]]

  return (
    <figure className={styles.preview}>
      <figcaption className={styles.caption}>
        <LedDot on={true} color="#3de07a" />
        <b>PREVIEW</b>
        <span>9:16 · 지금 값으로</span>
      </figcaption>
      <div ref={frameRef} className={styles.frame}>
        <SampleFrame flip={!photos && params.final_cut_flip} zoom={photos ? 1 : params.final_cut_zoom} fill={photos} />
        {bands && (
          <div
            className={styles.window}
            style={{
              inset: `${bands[0]}% ${bands[3]}% ${bands[1]}% ${bands[2]}%`,
              borderRadius: `${cornerRadius(bands, params.final_cut_corner ?? 0)}cqh`,
              color: `rgb(${params.final_cut_band_rgb?.join(' ')})`,
            }}
          />
        )}
        {article && <ArticleHead desk={desk} params={params} opacity={opacityOf('logo')} />}
        {caption?.box_w_pct !== undefined && (
          <div
            className={styles.captionBox}
            style={{
              left: `${caption.x_pct}%`,
              bottom: `${caption.box_pos_pct}%`,
              width: `${caption.box_w_pct}%`,
              height: `${caption.box_h_pct}%`,
              background: cssColor(caption.box_color),
              opacity: opacityOf('bottom'),
            }}
          />
        )}
        <div className={classNames(styles.guide, styles.upright, x === 50 && styles.met)} />
        <div className={classNames(styles.guide, styles.level, y === 50 && styles.met)} />
        {movableIds.map((id) => {
          // Null for a part the video goes without, and then no button is rendered. For an article
          // the logo is such a part, and ArticleHead above takes the logo's opacity instead.
          const element = elementContent(id, params, { article, logo: logo.picture.url })
          return (
            element && (
              <MovableElement
                key={id}
                {...element}
                from={movableParts[id].from}
                tone={partTones[id]}
                opacity={opacityOf(id)}
                state={dragged === id ? 'dragged' : selected(id) ? 'selected' : null}
                handlers={handlersOf(id)}
              />
            )
          )
        })}
        <span className={styles.layerBadge} style={{ borderColor: tone, color: tone }}>
          {layer.title}
        </span>
        {layer.id === 'frame' && (
          <span className={styles.frameBadge}>{`${style.flipHorizontal ? '↔ ' : ''}${flipAndZoomText(style)}`}</span>
        )}
        {overlay.picture.url && (
          <img className={styles.overlay} src={overlay.picture.url} alt="" style={{ opacity: overlay.opacity / 100 }} />
        )}
      </div>
    </figure>
  )
}

/**
 * Also the order in which Tab reaches the parts. The component reads this while rendering, when
 * the module has long been evaluated, so it may stand below.
 */
const movableIds: readonly MovableId[] = ['title', 'mid', 'screenText', 'bottom', 'logo']
