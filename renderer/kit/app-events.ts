/** Names of the window events by which parts of the page that don't know each other exchange news. */
export const appEvents = {
  localToast: 'kestrelby:local-toast',
  openStudio: 'kestrelby:open-studio',
  openClass: 'kestrelby:open-class',
  ttsKeyChanged: 'kestrelby:tts-key-changed',
  longformProfileChanged: 'kestrelby:longform-profile-changed',
  editHistoryChanged: 'kestrelby:edit-history-changed',
} as const

export function fireAppEvent(name: string, detail?: unknown): void {
  window.dispatchEvent(new CustomEvent(name, { detail }))
}

/** Returns the function that ends the subscription. */
export function onAppEvent(name: string, listener: (detail: unknown) => void): () => void {
  const forward = (event: Event) => listener(event instanceof CustomEvent ? event.detail : undefined)
  window.addEventListener(name, forward)
  return () => window.removeEventListener(name, forward)
}
