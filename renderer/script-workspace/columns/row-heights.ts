/**
 * Makes the rows that stand for the same moment equally tall in all columns. Only rows whose own text has changed its
 * height are looked at, so a key costs the same in a script of three hundred lines.
 */
export class RowHeights {
  /** How tall rows have become; outlives the columns, so that rows out of sight take their true room from the start. */
  readonly #known: Map<string, number>
  /** For each row name the contents that stand in rows of that name, with the height they take by themselves. */
  readonly #rows = new Map<string, Map<Element, number>>()
  readonly #observer = new ResizeObserver((entries) => {
    const changed = new Set<string>()
    for (const { target, borderBoxSize } of entries) {
      const name = rowName(target)
      this.#rows.get(name)?.set(target, borderBoxSize[0]?.blockSize ?? 0)
      changed.add(name)
    }
    for (const name of changed) {
      this.#align(name)
      this.#known.set(name, Math.max(...(this.#rows.get(name)?.values() ?? []), 0))
    }
  })

  constructor(known: Map<string, number>) {
    this.#known = known
  }

  /** To be given as `ref` to the content of a row. */
  readonly content = (element: HTMLElement | null): (() => void) | undefined => {
    if (!element) return
    const name = rowName(element)
    const row = this.#rows.get(name) ?? new Map<Element, number>()
    this.#rows.set(name, row.set(element, 0))
    this.room(element)
    this.#observer.observe(element)
    return () => {
      this.#observer.unobserve(element)
      row.delete(element)
      this.#align(name)
    }
  }

  /** Gives a row that has no content yet the room that it took before. */
  readonly room = (element: HTMLElement | null): void => {
    const known = element && this.#known.get(rowName(element))
    if (known && element.parentElement) element.parentElement.style.containIntrinsicBlockSize = `auto ${known}px`
  }

  #align(name: string): void {
    const row = this.#rows.get(name) ?? new Map<Element, number>()
    const height = row.size > 1 ? `${Math.max(...row.values())}px` : ''
    for (const content of row.keys()) {
      if (content.parentElement) content.parentElement.style.minHeight = height
    }
  }
}

/** Rows are named by `data-zr`. */
function rowName(content: Element): string {
  return content.parentElement?.dataset.zr ?? ''
}
