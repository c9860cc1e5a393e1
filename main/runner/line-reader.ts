const lineFeed = 0x0a
const beginningBytes = 512

/** Whether a piece of a line can be left out, by what has been kept of the line before it. */
export type LeavesOut = (piece: Uint8Array, before: readonly Uint8Array[]) => boolean

/**
 * Cuts a byte stream into lines. Chunks end anywhere, also inside a character, so bytes are only decoded once their line
 * is whole. Lines may have many megabytes: each chunk is searched once and kept as it came until its line ends.
 */
export class LineReader {
  readonly #onLine: (line: string) => void
  readonly #onOverlong: (beginning: string) => void
  readonly #limit: number
  readonly #isNeedless: LeavesOut
  #rest: Uint8Array[] = []
  #length = 0

  /** A line beyond the limit is no text any more: only its beginning is handed on, and the rest is let go. */
  constructor(
    onLine: (line: string) => void,
    onOverlong: (beginning: string) => void = () => undefined,
    limit = 256 * 1024 ** 2,
    isNeedless: LeavesOut = () => false,
  ) {
    this.#onLine = onLine
    this.#onOverlong = onOverlong
    this.#limit = limit
    this.#isNeedless = isNeedless
  }

  push(chunk: Uint8Array): void {
    let from = 0
    for (let end = chunk.indexOf(lineFeed); end >= 0; end = chunk.indexOf(lineFeed, from)) {
      this.#keep(chunk.subarray(from, end))
      from = end + 1
      this.end()
    }
    if (from < chunk.length) this.#keep(chunk.subarray(from))
  }

  /** Hands on what has no line feed behind it: the stream has ended. */
  end(): void {
    const [pieces, isOverlong] = [this.#rest, this.#length > this.#limit]
    this.#rest = []
    this.#length = 0
    if (isOverlong) {
      this.#onOverlong(Buffer.concat(pieces).toString('utf8'))
      return
    }
    const line = Buffer.concat(pieces).toString('utf8').trim()
    if (line !== '') this.#onLine(line)
  }

  #keep(piece: Uint8Array): void {
    if (this.#isNeedless(piece, this.#rest)) return
    this.#length += piece.length
    if (this.#length <= this.#limit) this.#rest.push(piece)
    else this.#rest = [(this.#rest[0] ?? piece).subarray(0, beginningBytes)]
  }
}
