/** Closes what a token holds open. */
export interface TokenCloser {
  projectsClose(request: { readonly t: string }): Promise<unknown>
}

/** Nobody waits for it, and a project that can't be closed was closed already. */
export function closeProjectToken(projects: TokenCloser, token: string | null | undefined): void {
  if (token) projects.projectsClose({ t: token }).catch(() => undefined)
}
