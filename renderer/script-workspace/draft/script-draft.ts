import type { ReferenceExtract } from '../../../common/production/remake-script.ts'
import {
  draftCache,
  historyCache,
  notifyDraftListeners,
  onDraftChange,
} from '../../production/draft/production-stores.ts'
import type { UndoHistory, WorkspaceDraft, WorkspaceSnapshot } from '../../production/draft/working-draft.ts'
import type { ScriptRules } from '../script-rules.ts'
import { type DraftEdit, type OpenDraft, openDraft } from './open-draft.ts'
import { emptyHistory, recordUndoStep, stepBack, stepForward } from './undo-history.ts'

/**
 * A reference's working draft with its undo history. Both live in the window's stores, so they outlast the workspace,
 * and whoever saves projects hears of every change.
 */
export class ScriptDraft {
  readonly #extract: ReferenceExtract
  readonly #rules: ScriptRules
  #opened: { readonly cached: WorkspaceDraft | undefined; readonly draft: OpenDraft } | null = null

  constructor(extract: ReferenceExtract, rules: ScriptRules) {
    this.#extract = extract
    this.#rules = rules
  }

  readonly get = (): OpenDraft => {
    const cached = draftCache.get(this.#extract)
    if (!this.#opened || this.#opened.cached !== cached) {
      this.#opened = { cached, draft: openDraft(this.#extract, cached ?? null) }
    }
    return this.#opened.draft
  }

  readonly subscribe = (listener: () => void): (() => void) =>
    onDraftChange((extract) => {
      if (extract === this.#extract) listener()
    })

  /** Keeps the draft as it was opened, so that it is saved in the form in which it is shown. */
  keep(): void {
    this.#write(this.get())
  }

  /** A change that undo takes back as a whole. Tells whether there was anything to change. */
  edit(change: DraftEdit): boolean {
    const before = this.get()
    const after = change(before, this.#rules)
    if (after === before) return false
    historyCache.set(this.#extract, recordUndoStep(this.#history, before))
    this.#write(after)
    return true
  }

  /** A change by a key, which the text box itself can undo. */
  type(change: DraftEdit): void {
    this.#write(change(this.get(), this.#rules))
  }

  readonly canUndo = (): boolean => this.#history.past.length > 0
  readonly canRedo = (): boolean => this.#history.future.length > 0

  readonly undoStep = (): void => this.#step(stepBack(this.#history, this.get()))
  readonly redoStep = (): void => this.#step(stepForward(this.#history, this.get()))

  get #history(): UndoHistory {
    return historyCache.get(this.#extract) ?? emptyHistory
  }

  #step(step: { readonly history: UndoHistory; readonly snapshot: WorkspaceSnapshot } | null): void {
    if (!step) return
    historyCache.set(this.#extract, step.history)
    this.#write({ ...this.get(), ...step.snapshot })
  }

  #write(draft: OpenDraft): void {
    if (draftCache.get(this.#extract) === draft) return
    draftCache.set(this.#extract, draft)
    this.#opened = { cached: draft, draft }
    notifyDraftListeners(this.#extract)
  }
}
