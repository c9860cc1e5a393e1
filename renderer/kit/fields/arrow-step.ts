const arrows: Readonly<Record<string, readonly [right: number, down: number]>> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
}

/** Which way an arrow key moves something, one step to the right and down; null for every other key. */
export const arrowStep = (key: string): readonly [right: number, down: number] | null => arrows[key] ?? null
