/*
 * Draws a row's picture or coloured letter as a small sample, hidden from screen readers because
 * the name stands beside it.
 */
import type { LayerRow } from './layer-rows.ts'
import styles from './layer-thumb.module.css'

export function LayerThumb({ row: { img, glyph } }: { readonly row: LayerRow }) {
  return (
    <span className={styles.thumb} aria-hidden="true">
      {img && <img src={img} alt="" draggable={false} />}
      {glyph && <b style={{ color: glyph.color }}>{glyph.text}</b>}
    </span>
  )
}
