import type { RowRequest } from '../script-session.ts'

export type ColumnName = 'reference' | 'variant' | 'final'

/** Where an area has to scroll to so that the row shows; null when it does already. */
export function scrollIntoColumn(area: HTMLElement, row: HTMLElement): number | null {
  const top = area.getBoundingClientRect().top + area.clientTop
  const { top: rowTop, bottom: rowBottom } = row.getBoundingClientRect()
  const above = rowTop - top
  const below = rowBottom - (top + area.clientHeight)
  const offset = above < 0 ? above : Math.max(0, Math.min(below, above))
  const target = Math.max(0, Math.min(area.scrollTop + offset, area.scrollHeight - area.clientHeight))
  return Math.abs(target - area.scrollTop) < 1 ? null : target
}

/** Where a list begins to show: in this row, that far below its top. It holds when rows have changed their heights. */
export interface ScrollPlace {
  readonly row: string
  readonly below: number
}

/** The three lists scroll as one table. Only the final script goes its own way for a while, to show a new line. */
export class ColumnScrolling {
  readonly #areas = new Map<ColumnName, HTMLElement>()
  #solo = false
  /** What the user has asked to see, until it does show. */
  #sought: { readonly area: HTMLElement; readonly row: HTMLElement } | null = null

  /** To be given as `ref` to the scrolling lists. */
  readonly areas: Readonly<Record<ColumnName, (area: HTMLElement | null) => (() => void) | undefined>> = {
    reference: (area) => this.#attach('reference', area),
    variant: (area) => this.#attach('variant', area),
    final: (area) => this.#attach('final', area),
  }

  /** Where the lists have been scrolled to together; null at their beginning. */
  get place(): ScrollPlace | null {
    const leading = [...this.#areas.values()].toSorted((a, b) => b.scrollTop - a.scrollTop)[0]
    if (!leading?.scrollTop) return null
    const top = leading.getBoundingClientRect().top + leading.clientTop
    for (const row of leading.querySelectorAll<HTMLElement>('[data-zr]')) {
      const { top: rowTop, bottom } = row.getBoundingClientRect()
      if (bottom > top) return { row: row.dataset.zr ?? '', below: top - rowTop }
    }
    return null
  }

  goTo({ row, below }: ScrollPlace): void {
    const tops = [...this.#areas.values()].flatMap((area) => {
      const element = area.querySelector(`[data-zr="${CSS.escape(row)}"]`)
      if (!element) return []
      const top = area.getBoundingClientRect().top + area.clientTop
      return [area.scrollTop + element.getBoundingClientRect().top - top + below]
    })
    if (tops.length > 0) this.#scrollAll(Math.max(...tops))
  }

  #scrollAll(top: number): void {
    for (const area of this.#areas.values()) area.scrollTop = top
  }

  #attach(name: ColumnName, area: HTMLElement | null): (() => void) | undefined {
    if (!area) return
    this.#areas.set(name, area)
    const follow = () => this.#follow(name, area)
    // A press beside the rows, on the scroll bar, takes the script back among the others.
    const press = ({ target, offsetX }: PointerEvent) => {
      this.#sought = null
      if (name === 'final' && target === area && offsetX >= area.clientWidth) this.#solo = false
    }
    area.addEventListener('scroll', follow, { passive: true })
    area.addEventListener('pointerdown', press)
    area.addEventListener('scrollend', this.#seek)
    return () => {
      area.removeEventListener('scroll', follow)
      area.removeEventListener('pointerdown', press)
      area.removeEventListener('scrollend', this.#seek)
      this.#areas.delete(name)
    }
  }

  #follow(name: ColumnName, area: HTMLElement): void {
    if (this.#solo && name === 'final') return
    const position = area.scrollTop
    const atEnd = position >= area.scrollHeight - area.clientHeight - 1
    for (const [otherName, other] of this.#areas) {
      if (other === area || (this.#solo && otherName === 'final')) continue
      // A short list at its end doesn't pull the longer ones back.
      if (atEnd && other.scrollTop > position) continue
      if (Math.abs(other.scrollTop - position) > 0.5) other.scrollTop = position
    }
  }

  /** For wheel turns anywhere over the columns. */
  readonly turn = (event: WheelEvent): void => {
    if (event.ctrlKey || this.#areas.size === 0) return
    const base = this.#wheelBase(event.target)
    const before = [...this.#areas.values()].map((area) => area.scrollTop)
    this.#sought = null
    this.#scrollAll(base + event.deltaY)
    const moved = [...this.#areas.values()].some((area, index) => area.scrollTop !== before[index])
    // At the end of all lists the turn is for the page, on which more may lie below them.
    if (moved) event.preventDefault()
  }

  #wheelBase(target: EventTarget | null): number {
    const final = this.#areas.get('final')
    const wasSolo = this.#solo
    this.#solo = false
    if (wasSolo && final && target instanceof Node && final.contains(target)) return final.scrollTop
    const leading = [...this.#areas.values()].filter((area) => !wasSolo || area !== final)
    return Math.max(0, ...leading.map((area) => area.scrollTop))
  }

  /** Shows a row that has been drawn by now, and puts the caret into it. */
  show({ column, row, solo, caret }: RowRequest): void {
    const area = this.#areas.get(column)
    const name = 'line' in row ? `[data-zr="${row.line}"]` : `[data-st="${CSS.escape(row.screenText)}"]`
    const element = area?.querySelector<HTMLElement>(name)
    if (!area || !element) return
    const textBox = caret === undefined ? null : element.querySelector('textarea')
    textBox?.focus({ preventScroll: true })
    textBox?.setSelectionRange(caret ?? 0, caret ?? 0)
    const top = scrollIntoColumn(area, element)
    if (top === null) return
    if (solo) this.#solo = true
    this.#sought = { area, row: element }
    const isMotionReduced = matchMedia('(prefers-reduced-motion: reduce)').matches
    area.scrollTo({ top, behavior: isMotionReduced ? 'instant' : 'smooth' })
  }
  /** Rows on the way get their true heights as they pass, so a long way may end beside the row. */
  readonly #seek = (): void => {
    if (!this.#sought) return
    const { area, row } = this.#sought
    const top = area.contains(row) ? scrollIntoColumn(area, row) : null
    if (top === null) this.#sought = null
    else area.scrollTop = top
  }
}
