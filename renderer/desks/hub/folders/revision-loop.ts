import { sameJson } from '../../../../common/monitor/folder-filter-patch.ts'
import {
  type HubDocument,
  type HubState,
  type HubUpdateResult,
  normalizeHubState,
} from '../../../../common/monitor/hub-state.ts'

/** Returns the changed folders, or throws the sentence that says why they can't be changed so. */
export type FolderChange = (state: HubState) => HubState

export interface FolderUpdate {
  readonly document: HubDocument
  readonly change: FolderChange
  readonly update: (state: HubState, expectedRevision: number) => Promise<HubUpdateResult>
  /** Told of every newer document on the way. */
  readonly onDocument?: (document: HubDocument) => void
}

export const tooManyChanges = 'monitor hub state changed too many times'
const attempts = 5

const isInitialized = ({ initialized, revision }: HubDocument): boolean => initialized && revision >= 1

/** Whoever was faster stays: the change is made again on top of theirs. */
export async function updateHubStateWithRetry({
  document,
  change,
  update,
  onDocument,
}: FolderUpdate): Promise<HubDocument> {
  if (!isInitialized(document)) throw new Error('monitor hub state is not initialized')
  let current = document
  for (let attempt = 0; attempt < attempts; attempt += 1) {
    const next = normalizeHubState(change(current.state))
    if (sameJson(next, current.state)) return current
    const result = await update(next, current.revision)
    if (!result.initialized) throw new Error('monitor hub state disappeared')
    current = result
    onDocument?.(result)
    if (result.applied) return result
  }
  throw new Error(tooManyChanges)
}

/** Changes the folders of an account that may have none yet. */
export async function bootstrapOrUpdateHubState({
  bootstrap,
  ...update
}: FolderUpdate & { readonly bootstrap: (state: HubState) => Promise<HubDocument> }): Promise<HubDocument> {
  const { document, change, onDocument } = update
  if (isInitialized(document)) return updateHubStateWithRetry(update)
  const created = await bootstrap(normalizeHubState(change(document.state)))
  onDocument?.(created)
  if (!isInitialized(created)) throw new Error('monitor hub state bootstrap did not initialize the document')
  return created.created ? created : updateHubStateWithRetry({ ...update, document: created })
}
