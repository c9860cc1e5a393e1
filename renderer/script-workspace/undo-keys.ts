import type { ScriptDraft } from './draft/script-draft.ts'

/** Ctrl+Z and its opposites, by the place of the key: with Korean letters on, the key itself says "ㅋ". */
export function followUndoKeys(draft: Pick<ScriptDraft, 'undoStep' | 'redoStep'>): () => void {
  const press = (event: KeyboardEvent) => {
    // A text box has its own.
    if (!(event.ctrlKey || event.metaKey) || isTyping(event.target)) return
    const step = { KeyZ: event.shiftKey ? draft.redoStep : draft.undoStep, KeyY: draft.redoStep }[event.code]
    if (!step) return
    event.preventDefault()
    step()
  }
  window.addEventListener('keydown', press)
  return () => window.removeEventListener('keydown', press)
}

function isTyping(target: EventTarget | null): boolean {
  return target instanceof HTMLElement && (target.isContentEditable || target.matches('input, textarea'))
}
