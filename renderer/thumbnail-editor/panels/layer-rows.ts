/*
 * Turns the elements of the edit into rows with a name, a detail, a sample and their hidden and
 * locked flags. The stacking order comes from effectiveOrder, back to front, and the finished list
 * is turned round for display. An id is tried as the logo, then as a text line, then as a picture;
 * one that is none of these still gets a plain picture row.
 */
import { layerPositionText } from '../document/layer-order.ts'
import { baseStickerId, stickerOf, type ThumbEdit, textLineOf } from '../document/thumb-edit.ts'
import { effectiveOrder, logoKey, type ThumbEditor } from '../editor/editor.ts'
import { sceneOf } from '../editor/editor-scene.ts'
import { textElementId } from '../scene/scene.ts'

/** How an element is called in lists. */
export interface LayerRow {
  readonly id: string
  readonly name: string
  readonly detail: string | null
  readonly img: string | null
  readonly glyph: { readonly text: string; readonly color: string } | null
  readonly hidden: boolean
  readonly locked: boolean
}

/** Front-most first. */
export function layerRows(editor: ThumbEditor): readonly LayerRow[] {
  const order = effectiveOrder(editor)
  // The order is passed on so that it isn't worked out again for every row. The reversal works on
  // the new array from map and leaves the order itself alone.
  return order.map((id) => layerRow(editor, id, order)).reverse()
}

export function layerRow(editor: ThumbEditor, id: string, order = effectiveOrder(editor)): LayerRow {
  const { edit } = editor.view.get()
  const row = {
    id,
    detail: null,
    img: null,
    glyph: null,
    hidden: edit.hidden.includes(id),
    locked: edit.locked.includes(id),
  }
  // The logo's hidden flag comes from its own switch, not from the edit's hidden list.
  if (id === 'logo') {
    return {
      ...row,
      name: '채널 로고',
      img: editor.pictures.get().get(logoKey)?.dataUrl ?? null,
      hidden: !edit.logo.on,
    }
  }
  if (textLineOf(edit, id)) {
    // Text and colour are taken from the built scene, not from the stored line. A text of nothing
    // but spaces gets the placeholder too.
    const { top, bottom, extra } = sceneOf(editor)
    const block = id === 'top' ? top : id === 'bottom' ? bottom : extra.find((line) => textElementId(line.id) === id)
    return {
      ...row,
      name: textLineName(edit, id),
      detail: block?.text.trim() || '(비어 있음)',
      glyph: { text: '가', color: block?.color ?? '#FFFFFF' },
    }
  }
  const sticker = stickerOf(edit, id)
  const detail = layerPositionText(order.indexOf(id), order.length)
  if (!sticker) return { ...row, name: '그림', detail }
  // The first match wins: the base picture keeps its name even when it is cut out.
  const kind =
    sticker.id === baseStickerId ? '바탕 장면' : sticker.ring ? '동그라미' : sticker.cut ? '누끼 사진' : '사진'
  // An empty data URL becomes null, so the thumbnail draws no broken image.
  return { ...row, name: kind, detail, img: sticker.dataUrl || null }
}

function textLineName({ extras }: ThumbEdit, id: string): string {
  if (id === 'top') return '윗줄 문구'
  if (id === 'bottom') return '아랫줄 문구'
  // The two fixed lines count as 1 and 2, so the first added line is number 3.
  return `문구 ${extras.findIndex((line) => textElementId(line.id) === id) + 3}`
}
