/**
 * Keeps long and paid orders from running twice. A page that was loaded anew knows nothing of what it ordered before, and
 * would have it made and paid for again. The key names what is made: its folder, or its source.
 */
export function soleOrders(refusal: string): <T>(key: string, work: () => Promise<T>) => Promise<T> {
  const underWay = new Set<string>()
  return async (key, work) => {
    if (underWay.has(key)) throw new Error(refusal)
    underWay.add(key)
    try {
      return await work()
    } finally {
      underWay.delete(key)
    }
  }
}
