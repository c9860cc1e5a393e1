import { type DrawnElement, drawElements } from './compositor.ts'
import { canvasHeight, canvasWidth } from './scene.ts'

interface Kept {
  /** The place of the element that moves. */
  readonly at: number
  readonly elements: readonly DrawnElement[]
  readonly below: HTMLCanvasElement
  readonly above: HTMLCanvasElement
}

/**
 * Draws a scene of which one element follows the pointer. What lies below and above it is drawn once and kept as two
 * pictures, so that forty layers move as smoothly as one.
 */
export class SteadyLayers {
  #before: readonly DrawnElement[] = []
  #kept: Kept | null = null

  draw(context: CanvasRenderingContext2D, elements: readonly DrawnElement[]): void {
    const kept = this.#keptFor(elements)
    this.#before = elements
    const moving = kept && elements[kept.at]
    if (!moving) {
      drawElements(context, elements)
      return
    }
    context.clearRect(0, 0, canvasWidth, canvasHeight)
    context.drawImage(kept.below, 0, 0)
    moving.draw(context)
    context.drawImage(kept.above, 0, 0)
  }

  forget(): void {
    this.#before = []
    this.#kept = null
  }

  #keptFor(elements: readonly DrawnElement[]): Kept | null {
    const known = this.#kept
    if (known && changesBetween(known.elements, elements).every((place) => place === known.at)) return known
    this.#kept = null
    const [at, another] = changesBetween(this.#before, elements)
    // A shade darkens whatever lies below it, and that is not known beforehand.
    if (at === undefined || another !== undefined || elements.slice(at + 1).some(({ hasShade }) => hasShade))
      return null
    const below = flattened(elements.slice(0, at))
    const above = flattened(elements.slice(at + 1))
    if (below && above) this.#kept = { at, elements, below, above }
    return this.#kept
  }
}

/** The places at which the two differ. Another number of elements is a difference everywhere. */
function changesBetween(before: readonly DrawnElement[], now: readonly DrawnElement[]): readonly number[] {
  const isSame = ({ look }: DrawnElement, other: DrawnElement | undefined) =>
    other !== undefined && look.length === other.look.length && look.every((value, part) => value === other.look[part])
  if (before.length !== now.length) return [...now.keys(), now.length]
  return now.flatMap((element, place) => (isSame(element, before[place]) ? [] : [place]))
}

function flattened(elements: readonly DrawnElement[]): HTMLCanvasElement | null {
  const canvas = document.createElement('canvas')
  canvas.width = canvasWidth
  canvas.height = canvasHeight
  const context = canvas.getContext('2d')
  if (!context) return null
  drawElements(context, elements)
  return canvas
}
