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

/** How many orders each page is carrying out, by its way to the service process. */
const underWay = new WeakMap<object, number>()

interface OrderingPage extends Pick<Hub, 'storage'> {
  readonly office: { readonly bridge: object }
}

/** Keeps the order until its work has ended, for a page that is loaded anew meanwhile. */
export async function whileKept<Result>(
  { storage, office: { bridge } }: OrderingPage,
  order: RegistrationOrder,
  work: () => Promise<Result>,
): Promise<Result> {
  storage.write(storageName, order)
  underWay.set(bridge, (underWay.get(bridge) ?? 0) + 1)
  try {
    return await work()
  } finally {
    underWay.set(bridge, (underWay.get(bridge) ?? 1) - 1)
    // Another one may have been given since.
    if (recordOf(storage.read(storageName)).typed === order.typed) storage.write(storageName, null)
  }
}

/** What an earlier page has left; null while this one is at an order of its own. */
export function keptOrder({ storage, office }: OrderingPage): RegistrationOrder | null {
  if (underWay.get(office.bridge)) return null
  const { typed, category, folderId } = recordOf(storage.read(storageName))
  if (typeof typed !== 'string' || typeof folderId !== 'string') return null
  return { typed, category: isRecord(category) ? readCategory(category) : null, folderId }
}

function readCategory(stored: Readonly<Record<string, unknown>>): HubCategory | null {
  const [id, hubFolder] = [stored.id, stored.hubFolder].map(textOrNull)
  const form = (['shorts', 'long', 'mixed'] as const).find((known) => known === stored.folderForm)
  return id && hubFolder ? { id, hubFolder, ...(form && { folderForm: form }) } : null
}
