/** The menu of a right click: the service process decides what it holds, the page shows it. */
export type MenuEntry =
  | { readonly kind: 'separator' }
  | {
      readonly kind: 'action'
      readonly action: EditAction
      readonly label: string
      readonly shortcut: string
      readonly enabled: boolean
    }

export type EditAction = 'undo' | 'redo' | 'cut' | 'copy' | 'paste' | 'selectAll'
