const lineFeed = 0x0a

/**
 * Cuts a byte stream into lines. Chunks end anywhere, also inside a character, so bytes are only decoded once their line
 * is whole. Lines may have many megabytes: each chunk is searched once and kept as it came until its line ends.
 */
export class LineReader {
  readonly #onLine: (line: string) => void
  #rest: Uint8Array[] = []

  constructor(onLine: (line: string) => void) {
    this.#onLine = onLine
  }

  push(chunk: Uint8Array): void {
    let from = 0
    for (let end = chunk.indexOf(lineFeed); end >= 0; end = chunk.indexOf(lineFeed, from)) {
      this.#rest.push(chunk.subarray(from, end))
      from = end + 1
      this.end()
    }
    if (from < chunk.length) this.#rest.push(chunk.subarray(from))
  }

  /** Hands on what has no line feed behind it: the stream has ended. */
  end(): void {
    const line = Buffer.concat(this.#rest).toString('utf8').trim()
    this.#rest = []
    if (line !== '') this.#onLine(line)
  }
}
