/** Below zero when version `a` came before version `b`. Parts that are missing or no numbers count as 0. */
export function compareVersions(a: string, b: string): number {
  const left = versionParts(a)
  const right = versionParts(b)
  for (let index = 0; index < Math.max(left.length, right.length); index += 1) {
    const difference = (left[index] ?? 0) - (right[index] ?? 0)
    if (difference !== 0) return difference
  }
  return 0
}

export function isOlderVersion(a: string, b: string): boolean {
  return compareVersions(a, b) < 0
}

const versionParts = (version: string) =>
  version.split('.').map((part) => {
    const number = Number.parseInt(part, 10)
    return Number.isNaN(number) ? 0 : number
  })
