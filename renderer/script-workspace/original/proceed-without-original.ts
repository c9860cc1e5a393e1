import type { ReferenceExtract } from '../../../common/production/remake-script.ts'
import { useStore } from '../../kit/use-store.ts'
import { notifyDraftListeners, onDraftChange } from '../../production/draft/production-stores.ts'
import { type ScriptSession, useScriptSession } from '../script-session.ts'
import { useWorkspaceHost } from '../workspace-host.ts'
import { isOriginalMissing } from './found-original.ts'
import { proceedWithoutOriginal } from './without-original.ts'

/** The user goes on although the original was not found. It holds for this reference, also in its saved project. */
export function goOnWithoutOriginal({ extract }: Pick<ScriptSession, 'extract'>): void {
  proceedWithoutOriginal.add(extract)
  notifyDraftListeners(extract)
}

export function useGoesOnWithoutOriginal(extract: ReferenceExtract | null): boolean {
  return useStore({ get: () => extract !== null && proceedWithoutOriginal.has(extract), subscribe: onDraftChange })
}

/** The original is missing, and the user still has to say how to go on. */
export function isOriginalHeld({ extract, rules, host }: Pick<ScriptSession, 'extract' | 'rules' | 'host'>): boolean {
  return isOriginalMissing(rules, host.get()) && !proceedWithoutOriginal.has(extract)
}

export function useMissingOriginal(): {
  readonly isMissing: boolean
  /** The user still has to say how to go on. */
  readonly isHeld: boolean
} {
  const { extract, rules } = useScriptSession()
  const goesOn = useGoesOnWithoutOriginal(extract)
  const isMissing = isOriginalMissing(rules, useWorkspaceHost())
  return { isMissing, isHeld: isMissing && !goesOn }
}
