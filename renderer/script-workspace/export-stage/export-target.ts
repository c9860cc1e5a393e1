import { useStore } from '../../kit/use-store.ts'
import { loadStyleProfile, onStyleSaved } from '../../style-editor/style-profile.ts'
import type { WorkspaceTarget } from '../workspace-host.ts'

/** Where the member's style wants the finished short. */
export function exportTarget(member: string): WorkspaceTarget {
  return loadStyleProfile(member).deliverTo === 'premiere' ? 'premiere' : 'install'
}

/** Where the finished short goes, also when the user changes the style meanwhile. */
export function useExportTarget(member: string): WorkspaceTarget {
  return useStore({ get: () => exportTarget(member), subscribe: onStyleSaved })
}
