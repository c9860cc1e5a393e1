import { stickerElementId, textElementId } from '../scene/scene.ts'
import type { ThumbEdit } from './thumb-edit.ts'

/** One stacking order for everything on the canvas, back to front. */

export type LayerKind = 'picture' | 'ring' | 'text' | 'logo'

export interface LayerElement {
  readonly id: string
  readonly kind: LayerKind
}

export function layerElements(edit: ThumbEdit, hasLogo: boolean): readonly LayerElement[] {
  return [
    ...edit.stickers.map(({ id, ring }) => ({ id: stickerElementId(id), kind: ring ? 'ring' : 'picture' }) as const),
    { id: 'top', kind: 'text' },
    { id: 'bottom', kind: 'text' },
    ...edit.extras.map(({ id }) => ({ id: textElementId(id), kind: 'text' }) as const),
    ...(hasLogo ? [{ id: 'logo', kind: 'logo' } as const] : []),
  ]
}

/** Behind which kinds a new element goes; the first of them that is there decides. */
const restsOn: Readonly<Record<Exclude<LayerKind, 'logo'>, readonly (readonly LayerKind[])[]>> = {
  picture: [['picture']],
  ring: [['picture', 'ring']],
  text: [['text'], ['picture', 'ring']],
}

/** The arranged order without what is gone, and with what is new in its usual place. */
export function normalizeLayerOrder(stored: readonly string[], elements: readonly LayerElement[]): readonly string[] {
  const kinds = new Map(elements.map(({ id, kind }) => [id, kind]))
  const order = [...new Set(stored)].filter((id) => kinds.has(id))
  const lastOf = (wanted: readonly LayerKind[]) =>
    order.findLastIndex((id) => wanted.some((kind) => kind === kinds.get(id)))
  for (const { id, kind } of elements) {
    if (order.includes(id)) continue
    const below = kind === 'logo' ? order.length - 1 : (restsOn[kind].map(lastOf).find((at) => at >= 0) ?? -1)
    order.splice(below + 1, 0, id)
  }
  return order
}

export type LayerMove = 'front' | 'back' | 1 | -1

/** Null when nothing would move. */
export function moveLayer(order: readonly string[], id: string, move: LayerMove): readonly string[] | null {
  const from = order.indexOf(id)
  if (from < 0) return null
  return moveLayerTo(order, id, move === 'front' ? order.length - 1 : move === 'back' ? 0 : from + move)
}

export function moveLayerTo(order: readonly string[], id: string, to: number): readonly string[] | null {
  const from = order.indexOf(id)
  if (from < 0 || to < 0 || to >= order.length || to === from) return null
  return order.toSpliced(from, 1).toSpliced(to, 0, id)
}

export function layerPositionText(index: number, count: number): string {
  if (index === count - 1) return '맨 앞'
  return index === 0 ? '맨 뒤' : `앞에서 ${count - index}번째`
}
