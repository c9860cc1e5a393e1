/** Shows an edit the way programmers read it: removed and added lines, with a few unchanged ones around them. */

export interface DiffLine {
  readonly op: ' ' | '-' | '+'
  readonly line: string
}

/** Beyond this many pairs of lines nothing is compared. */
const mostCells = 4_000_000

/**
 * Cuts off the lines that both texts share at their start and end, and compares just the middle,
 * which keeps the table in changedLines small.
 */
export function lineDiff(old: readonly string[], next: readonly string[]): readonly DiffLine[] {
  const all = (op: DiffLine['op'], lines: readonly string[]) => lines.map((line): DiffLine => ({ op, line }))
  // Measured on the full lengths, before anything is cut off. Past the limit the old lines are all
  // shown as removed and the new ones as added, even where they are equal.
  if (old.length * next.length > mostCells) return [...all('-', old), ...all('+', next)]
  const shorter = Math.min(old.length, next.length)
  let prefix = 0
  while (prefix < shorter && old[prefix] === next[prefix]) prefix += 1
  let suffix = 0
  // The bound keeps the suffix from counting lines that the prefix already took. From ['a'] to
  // ['a', 'a'] the prefix is 1 and the suffix 0, which leaves one added line.
  while (suffix < shorter - prefix && old.at(-1 - suffix) === next.at(-1 - suffix)) suffix += 1
  const middle = (lines: readonly string[]) => lines.slice(prefix, lines.length - suffix)
  return [
    ...all(' ', old.slice(0, prefix)),
    ...changedLines(middle(old), middle(next)),
    ...all(' ', old.slice(old.length - suffix)),
  ]
}

/** Keeps the longest common subsequence; where two ways are equally long, removals come first. */
function changedLines(old: readonly string[], next: readonly string[]): readonly DiffLine[] {
  const width = next.length + 1
  // A flat table: the cell for i and j holds how many lines old from i on and next from j on have
  // in common, in order. The extra row and column stay zero and stand for a side that is used up.
  const lengths = new Uint32Array((old.length + 1) * width)
  const common = (i: number, j: number) => lengths[i * width + j] ?? 0
  // Runs backwards because a cell is made from those at i + 1 and j + 1.
  for (let i = old.length - 1; i >= 0; i -= 1) {
    for (let j = next.length - 1; j >= 0; j -= 1) {
      lengths[i * width + j] =
        old[i] === next[j] ? common(i + 1, j + 1) + 1 : Math.max(common(i + 1, j), common(i, j + 1))
    }
  }
  const lines: DiffLine[] = []
  let [i, j] = [0, 0]
  while (i < old.length || j < next.length) {
    // Undefined means that this side is used up, and the other one is then emptied. Otherwise the
    // step is taken that leaves more lines in common.
    const [removed, added] = [old[i], next[j]]
    if (removed !== undefined && removed === added) {
      lines.push({ op: ' ', line: removed })
      i += 1
      j += 1
    } else if (removed !== undefined && (added === undefined || common(i + 1, j) >= common(i, j + 1))) {
      lines.push({ op: '-', line: removed })
      i += 1
    } else if (added !== undefined) {
      lines.push({ op: '+', line: added })
      j += 1
    }
  }
  return lines
}

/**
 * A line break at the end adds no empty line, and CRLF counts as LF, so a change in just these
 * gives no hunk.
 */
function linesOf(text: string): readonly string[] {
  if (text === '') return []
  const lines = text.replaceAll('\r\n', '\n').split('\n')
  return lines.at(-1) === '' ? lines.slice(0, -1) : lines
}

/** Hunks without names of files; empty when nothing changed. */
export function unifiedHunks(oldText: string, newText: string, { context = 3 } = {}): string {
  const lines = lineDiff(linesOf(oldText), linesOf(newText))
  const output: string[] = []
  // Position runs through the diff from 0, while the line numbers of both sides count from 1. An
  // added line doesn't move the old number, nor a removed one the new.
  let [position, oldLine, newLine] = [0, 1, 1]
  const pass = (end: number) => {
    for (; position < end; position += 1) {
      if (lines[position]?.op !== '+') oldLine += 1
      if (lines[position]?.op !== '-') newLine += 1
    }
  }
  for (const { start, end } of windowsOf(lines, context)) {
    pass(start)
    const hunk = lines.slice(start, end)
    const oldCount = hunk.filter(({ op }) => op !== '+').length
    const newCount = hunk.filter(({ op }) => op !== '-').length
    // A side without lines names the line before it: text put into an empty file gives "-0,0
    // +1,1".
    const range = (line: number, count: number) => `${count === 0 ? line - 1 : line},${count}`
    output.push(`@@ -${range(oldLine, oldCount)} +${range(newLine, newCount)} @@`)
    for (const { op, line } of hunk) output.push(op + line)
    pass(end)
  }
  return output.length === 0 ? '' : `${output.join('\n')}\n`
}

function windowsOf(lines: readonly DiffLine[], context: number) {
  const windows: { readonly start: number; end: number }[] = []
  for (const [index, { op }] of lines.entries()) {
    if (op === ' ') continue
    const [start, end] = [Math.max(0, index - context), Math.min(lines.length, index + context + 1)]
    // Windows that overlap or just touch become one, so no line is printed in two hunks.
    const last = windows.at(-1)
    if (last && start <= last.end) last.end = end
    else windows.push({ start, end })
  }
  return windows
}
