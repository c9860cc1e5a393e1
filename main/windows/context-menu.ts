import type { EditAction, MenuEntry } from '../../common/app/edit-menu.ts'
import type { AppWindow, ContextMenuRequest, SystemId } from '../platform/platform.ts'

const separator: MenuEntry = { kind: 'separator' }

/** The page's edit menu: all actions in a field, copying elsewhere, nothing where there is nothing to do. */
export function editableContextMenu(request: ContextMenuRequest, system: SystemId): readonly MenuEntry[] {
  const control = system === 'darwin' ? '⌘' : 'Ctrl+'
  const item = (action: EditAction, label: string, shortcut: string): MenuEntry => ({
    kind: 'action',
    action,
    label,
    shortcut,
    enabled: request.can[action],
  })
  const copy = item('copy', '복사', `${control}C`)
  if (!request.editable) return request.selection.trim() === '' ? [] : [copy]
  const redo = system === 'win32' ? 'Ctrl+Y' : system === 'darwin' ? '⇧⌘Z' : 'Shift+Ctrl+Z'
  return [
    item('undo', '실행 취소', `${control}Z`),
    item('redo', '다시 실행', redo),
    separator,
    item('cut', '잘라내기', `${control}X`),
    copy,
    item('paste', '붙여넣기', `${control}V`),
    separator,
    item('selectAll', '모두 선택', `${control}A`),
  ]
}

export function installContextMenu(window: AppWindow, system: SystemId): void {
  window.onContextMenu((request) => {
    const entries = editableContextMenu(request, system)
    if (entries.length > 0) window.showMenu(entries, request)
  })
}
