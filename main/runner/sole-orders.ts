/**
 * Keeps long and paid orders from running twice. A page that was loaded anew knows nothing of what it ordered before, and
 * would have it made and paid for again. The key names what is made: its folder, or its source. An order that the user has
 * stopped keeps nobody out, though it may take a while to end.
 */
export function soleOrders(
  refusal: string,
): <T>(key: string, work: () => Promise<T>, isStopped?: () => boolean) => Promise<T> {
  const underWay = new Map<string, () => boolean>()
  return async (key, work, isStopped = () => false) => {
    if (underWay.get(key)?.() === false) throw new Error(refusal)
    const order = () => isStopped()
    underWay.set(key, order)
    try {
      return await work()
    } finally {
      if (underWay.get(key) === order) underWay.delete(key)
    }
  }
}
