import { type Desktop, ignoreFailure } from './desktop-context.ts'

/** Opens an address in the user's own browser. */
export const openLink = (desktop: Pick<Desktop, 'searchOpenExternal'>, address: string): void =>
  ignoreFailure(desktop.searchOpenExternal(address))
