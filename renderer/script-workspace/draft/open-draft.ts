import type { ReferenceExtract, ScriptVariants } from '../../../common/production/remake-script.ts'
import { hasFreeSlots, reconcileDraft } from '../../production/draft/production-draft.ts'
import type { WorkspaceDraft, WorkspaceSnapshot } from '../../production/draft/working-draft.ts'
import type { ScriptRules } from '../script-rules.ts'

/** A working draft with everything that the workspace edits. Lists are replaced, never changed. */
export interface OpenDraft extends WorkspaceSnapshot {
  readonly scripts: ScriptVariants | null
  readonly refDirty: boolean
}

/** One change by the user. Returns the same draft when there is nothing to change. */
export type DraftEdit = (draft: OpenDraft, rules: ScriptRules) => OpenDraft

/** What the workspace begins with: the draft as far as it fits the reference, or the reference untouched. */
export function openDraft(extract: ReferenceExtract, draft: WorkspaceDraft | null): OpenDraft {
  const { refLines, slots, refKinds, kept } = reconcileDraft(extract, draft)
  return {
    scripts: draft?.scripts ?? null,
    refLines,
    // Every line of the reference has its slot, those of the user as well.
    slots:
      kept.slots || hasFreeSlots(extract) ? slots : refLines.map(({ sec, origSec }) => ({ sec, origSec, line: null })),
    refKinds:
      refKinds ?? refLines.map((_, index) => (!draft && extract.segments[index]?.kind === 'na' ? 'na' : 'subtitle')),
    screenTexts: draft?.screenTexts ?? [],
    topText: draft?.topText ?? '',
    refDirty: draft?.refDirty ?? false,
  }
}
