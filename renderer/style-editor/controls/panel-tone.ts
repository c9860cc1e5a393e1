import { createContext, useContext } from 'react'

/**
 * Set by the style editor around each of its panels. Controls outside one take their plain form and the desk's accent.
 */
export const StylePanelContext = createContext<{ readonly tone: string } | null>(null)

export function usePanelTone(): string {
  return useContext(StylePanelContext)?.tone ?? 'var(--acc)'
}
