/** Each way to close a window tells its page in only one of these; what is sent from here still arrives. */
const lastMoments = ['beforeunload', 'pagehide'] as const

/** Has what was typed last be stored though the window closes. Returns the function that ends it. */
export function onLastMoment(store: () => void): () => void {
  for (const moment of lastMoments) window.addEventListener(moment, store)
  return () => {
    for (const moment of lastMoments) window.removeEventListener(moment, store)
  }
}
