/**
 * A project that came from somebody else brings texts that nobody here has read. A writer with tools must not work on
 * them: its script stays as it is, and everything made from it still works.
 *
 * Returns the sentence that refuses the rewrite, or null. A new address starts a script of one's own.
 */
export function importedScriptLock(
  request: { readonly url?: string; readonly dir?: string },
  isImported: (folder: string) => boolean,
): string | null {
  if (request.url?.trim() || !request.dir || !isImported(request.dir)) return null
  return '넘겨받은 프로젝트는 안전을 위해 대본 고치기를 막아 두었어요 — 조립·썸네일은 돼요.'
}
