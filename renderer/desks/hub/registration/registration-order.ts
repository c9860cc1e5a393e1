import { isRecord, recordOf, textOrNull } from '../../../../common/json-fields.ts'
import type { HubCategory } from '../folders/folder-changes.ts'
import type { Hub } from '../state/hub.ts'

/** What the user has ordered by pressing the button. They may leave the tab before the answer comes. */
export interface RegistrationOrder {
  readonly typed: string
  /** The tab's; null on a desk that shows all folders. */
  readonly category: HubCategory | null
  /** The folder that was chosen; empty for none. */
  readonly folderId: string
}

const storageName = 'chAdding.v1'

/** Outlives the page until the registration has ended. */
export const keepOrder = ({ storage }: Pick<Hub, 'storage'>, order: RegistrationOrder | null): void =>
  storage.write(storageName, order)

export function keptOrder({ storage }: Pick<Hub, 'storage'>): RegistrationOrder | null {
  const { typed, category, folderId } = recordOf(storage.read(storageName))
  if (typeof typed !== 'string' || typeof folderId !== 'string') return null
  return { typed, category: isRecord(category) ? readCategory(category) : null, folderId }
}

function readCategory(stored: Readonly<Record<string, unknown>>): HubCategory | null {
  const [id, hubFolder] = [stored.id, stored.hubFolder].map(textOrNull)
  const form = (['shorts', 'long', 'mixed'] as const).find((known) => known === stored.folderForm)
  return id && hubFolder ? { id, hubFolder, ...(form && { folderForm: form }) } : null
}
