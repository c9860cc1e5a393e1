import { createContext, useContext } from 'react'
import { useStore } from '../../kit/use-store.ts'
import type { WizardContext } from './engine/wizard-context.ts'
import type { WizardRecord } from './engine/wizard-record.ts'

/** What every screen of a wizard can reach. */
export interface WizardRoom {
  readonly wizard: WizardContext
  readonly openSettings: () => void
  readonly settingsOpen: boolean
  /** The library, where originals are added. */
  readonly openSearch: () => void
}

export const WizardRoomContext = createContext<WizardRoom | null>(null)

export function useWizardRoom(): WizardRoom {
  const room = useContext(WizardRoomContext)
  if (!room) throw new Error('useWizardRoom needs a WizardRoomContext above it')
  return room
}

/** Follows the part of the wizard's record that the selector picks. */
export function useWizardRecord<Part>(select: (record: WizardRecord) => Part): Part {
  return useStore(useWizardRoom().wizard.store, select)
}
