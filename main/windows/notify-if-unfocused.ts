import type { AppWindow, Notifications } from '../platform/platform.ts'

/** Tells the user about something that ended while they were elsewhere. A click brings the window back. */
export async function notifyIfUnfocused(
  window: AppWindow | null,
  notice: { readonly title: string; readonly body: string },
  notifications: Notifications,
): Promise<void> {
  if (!window || window.destroyed) return
  const hasFocus = await window.evaluate('document.hasFocus()').catch(() => false)
  if (hasFocus === true) return
  notifications.show({ ...notice, onClick: () => void window.focus().catch(() => {}) })
}
