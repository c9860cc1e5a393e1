import type { PendingOfficeOperations } from './pending-office-operations.ts'

/**
 * Operations that the page already uses and that the service process may not offer yet. Such a request fails like any
 * other that can't be carried out. Where a handler exists its own type counts, and the row here can go.
 */
export interface PendingOperations extends PendingOfficeOperations {
  searchOpenExternal(address: string): Promise<unknown>
  supportOpenWeb(request: SupportWebRequest): Promise<unknown>
  projectsAppReport(): Promise<
    | { readonly status: 'saved'; readonly fileName: string }
    | { readonly status: 'cancelled' }
    | { readonly status: 'failed'; readonly message: string }
  >
}

interface SupportWebRequest {
  readonly to: 'new'
  readonly kind: 'bug'
  readonly title: string
  readonly body?: string
}
