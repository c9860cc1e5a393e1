/**
 * Operations that the page already uses and that the service process may not offer yet. Such a request fails like any
 * other that can't be carried out. Where a handler exists its own type counts, and the row here can go.
 */
export interface PendingOperations {
  longformPickSourceFile(): Promise<string | null>
  /** Stops the script that is being written, and the assembly that runs in the folder. */
  longformWriteCancel(): Promise<unknown>
  longformExecuteCancel(request: { readonly dir: string }): Promise<unknown>
}
