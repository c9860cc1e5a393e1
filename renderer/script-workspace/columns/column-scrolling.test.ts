// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import { type ColumnName, ColumnScrolling, scrollIntoColumn } from './column-scrolling.ts'

const visible = 100

/** A list of that height; the browser's part is to keep the position within it and to tell of every change. */
function listOf(height: number): HTMLElement {
  const area = document.createElement('div')
  let position = 0
  Object.defineProperties(area, {
    scrollHeight: { value: height },
    clientHeight: { value: visible },
    clientWidth: { value: 200 },
    scrollTop: {
      get: () => position,
      set: (top: number) => {
        const next = Math.max(0, Math.min(top, height - visible))
        if (next === position) return
        position = next
        area.dispatchEvent(new Event('scroll'))
      },
    },
    scrollTo: {
      value: ({ top }: { readonly top: number }) => {
        area.scrollTop = top
      },
    },
  })
  return area
}

function threeColumns(heights: Readonly<Record<ColumnName, number>>) {
  const scrolling = new ColumnScrolling()
  const areas = {
    reference: listOf(heights.reference),
    variant: listOf(heights.variant),
    final: listOf(heights.final),
  }
  scrolling.areas.reference(areas.reference)
  scrolling.areas.variant(areas.variant)
  scrolling.areas.final(areas.final)
  const positions = () => Object.values(areas).map((area) => area.scrollTop)
  const turn = (over: ColumnName, deltaY: number, ctrlKey = false) => {
    const event = new WheelEvent('wheel', { deltaY, cancelable: true })
    Object.defineProperties(event, { target: { value: areas[over] }, ctrlKey: { value: ctrlKey } })
    scrolling.turn(event)
    return event.defaultPrevented
  }
  return { scrolling, areas, positions, turn }
}

/** A row of twenty pixels, that far down the list. */
function addRow(area: HTMLElement, line: number, offset: number): void {
  const row = document.createElement('div')
  row.dataset.zr = String(line)
  area.append(row)
  const top = () => offset - area.scrollTop
  row.getBoundingClientRect = () => new DOMRect(0, top(), 200, 20)
}

it('scrolls the columns together, and a short one at its end pulls none back', () => {
  const { areas, positions, turn } = threeColumns({ reference: 1_000, variant: 300, final: 1_000 })
  areas.reference.scrollTop = 150
  expect(positions()).toEqual([150, 150, 150])
  areas.reference.scrollTop = 500
  expect(positions()).toEqual([500, 200, 500])
  expect(turn('final', 100)).toBe(true)
  expect(positions()).toEqual([600, 200, 600])
  // Zooming, and turns that no list can follow, are for the page.
  expect(turn('final', 100, true)).toBe(false)
  areas.final.scrollTop = 900
  expect(turn('variant', 100)).toBe(false)
})

it('lets the final script go to a new line alone, until the user scrolls again', () => {
  const { scrolling, areas, positions, turn } = threeColumns({ reference: 1_000, variant: 1_000, final: 1_000 })
  addRow(areas.final, 30, 600)
  const showLine = () => scrolling.show({ column: 'final', row: { line: 30 }, solo: true })
  showLine()
  expect(positions()).toEqual([0, 0, 520])
  areas.reference.scrollTop = 40
  expect(positions()).toEqual([40, 40, 520])
  turn('variant', 10)
  expect(positions()).toEqual([50, 50, 50])
  showLine()
  turn('final', 10)
  expect(positions()).toEqual([530, 530, 530])
})

it.each([
  ['above, up to its beginning', 300, 100, 100],
  ['below, down to its end', 0, 150, 70],
  ['in sight, not at all', 100, 150, null],
])('brings a row %s', (_case, position, offset, target) => {
  const area = listOf(1_000)
  area.scrollTop = position
  addRow(area, 0, offset)
  expect(scrollIntoColumn(area, area.firstElementChild as HTMLElement)).toBe(target)
})

it('finds the row again where the user left it, though rows above have changed their heights', () => {
  const before = threeColumns({ reference: 1_000, variant: 1_000, final: 1_000 })
  addRow(before.areas.reference, 4, 300)
  before.areas.reference.scrollTop = 305
  const { place } = before.scrolling
  expect(place).toEqual({ row: '4', below: 5 })
  const after = threeColumns({ reference: 1_000, variant: 1_000, final: 1_000 })
  addRow(after.areas.reference, 4, 420)
  if (place) after.scrolling.goTo(place)
  expect(after.positions()).toEqual([425, 425, 425])
})

it('goes on to a row that rows on the way have pushed out of sight, unless the user goes elsewhere', () => {
  const { scrolling, areas, positions, turn } = threeColumns({ reference: 1_000, variant: 1_000, final: 1_000 })
  addRow(areas.final, 30, 600)
  scrolling.show({ column: 'final', row: { line: 30 }, solo: true })
  const row = areas.final.firstElementChild as HTMLElement
  row.getBoundingClientRect = () => new DOMRect(0, 700 - areas.final.scrollTop, 200, 20)
  areas.final.dispatchEvent(new Event('scrollend'))
  expect(positions()[2]).toBe(620)
  scrolling.show({ column: 'final', row: { line: 30 }, solo: true })
  turn('final', -300)
  areas.final.dispatchEvent(new Event('scrollend'))
  expect(positions()[2]).toBe(320)
})
