/*
 * Shows the notices in the window's corner. Records reach `ToastHost` from the service process
 * and, through `showToast`, as app events from the page; both go into one `ToastList`, which times
 * them and whose store the host draws. The notice of unsaved work stands in the same column, and
 * while either has something to say the column is kept clear of main buttons.
 */
import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import type { ToastAction, ToastRecord } from '../../../common/app/toast.ts'
import { endAll } from '../../../common/end-all.ts'
import type { Timers } from '../../../common/races.ts'
import { accountArrivals } from '../account/account-resets.ts'
import { appEvents, fireAppEvent, onAppEvent } from '../app-events.ts'
import { lightTheme } from '../classic/theme.ts'
import { pageTimers } from '../page-timers.ts'
import { namedInNotice, UnsavedNotice, unsavedWork } from '../saving/unsaved-work.tsx'
import { useDesktop } from '../service/desktop-context.ts'
import { useStore } from '../use-store.ts'
import { keepClearOfMainButtons } from './notice-place.ts'
import styles from './toast.module.css'
import { type ShownToast, ToastList } from './toast-list.ts'

/**
 * The keys double as the list of kinds that `isToastRecord` lets through, so a new kind needs an
 * entry here and in the colours below.
 */
const toastGlyphs = { success: '✓', info: 'ℹ', error: '✕' } as const
const toastKindColors = { success: lightTheme.ok, info: lightTheme.accent, error: lightTheme.err } as const

/** A short notice in the window's corner. Nothing shows while no `ToastHost` is mounted. */
export function showToast(record: ToastRecord): void {
  fireAppEvent(appEvents.localToast, record)
}

/**
 * An app event carries a value of unknown type, so the two fields that every notice is drawn with
 * are checked before it enters the list.
 */
function isToastRecord(value: unknown): value is ToastRecord {
  return (
    typeof value === 'object' &&
    value !== null &&
    'text' in value &&
    typeof value.text === 'string' &&
    'kind' in value &&
    typeof value.kind === 'string' &&
    value.kind in toastGlyphs
  )
}

export function ToastHost({ timers = pageTimers }: { readonly timers?: Timers }) {
  const desktop = useDesktop()
  // Made once per mounted host, with the timers of the first render; other timers passed later are
  // not taken up.
  const [list] = useState(() => new ToastList(timers))
  const toasts = useStore(list.shown)
  const isUnsaved = useStore(unsavedWork, (all) => namedInNotice(all).length > 0)
  const column = useRef<HTMLDivElement>(null)

  useEffect(() => {
    const ends = [
      // What the last account was told is not for the next one.
      accountArrivals.subscribe(() => list.clear()),
      desktop.onToast((record) => list.add(record)),
      onAppEvent(appEvents.localToast, (record) => {
        if (isToastRecord(record)) list.add(record)
      }),
    ]
    // The sources end before the timers stop, so that no late record can start a new one.
    return () => {
      endAll(ends)
      list.stop()
    }
  }, [desktop, list])

  // Runs before the browser paints, so a notice is not first seen over a button. It starts anew
  // with each change of the list, because the column's height, and with it the place, may differ.
  useLayoutEffect(() => {
    return column.current && (isUnsaved || toasts.length > 0) ? keepClearOfMainButtons(column.current) : undefined
  }, [toasts, isUnsaved])

  // Removes the notice whatever the action is; only `download` does more.
  const act = (toast: ShownToast, action: ToastAction) => {
    list.remove(toast.id)
    if (action.go !== 'download') return
    // The notice with the link is gone, so this one carries it again.
    const again: ToastRecord = { kind: 'error', text: '브라우저를 열지 못했어요.', action, hold: true }
    // Goes the way of any page notice, so it reaches whichever host is mounted when the opening
    // fails.
    desktop.searchOpenExternal(action.url).catch(() => showToast(again))
  }

  return (
    <div ref={column} className={styles.column} role="status">
      {toasts.map((toast) => (
        // biome-ignore lint/a11y/noStaticElementInteractions: a shortcut for the mouse; notices leave by themselves
        // biome-ignore lint/a11y/useKeyWithClickEvents: as above
        <div
          key={toast.id}
          className={styles.toast}
          style={{ '--toast-color': toastKindColors[toast.kind] }}
          onClick={() => list.remove(toast.id)}
        >
          <span className={styles.glyph} aria-hidden="true">
            {toastGlyphs[toast.kind]}
          </span>
          <span className={styles.text}>{toast.text}</span>
          {toast.action && <ActionButton action={toast.action} onPress={(action) => act(toast, action)} />}
        </div>
      ))}
      <UnsavedNotice />
    </div>
  )
}

function ActionButton({
  action,
  onPress,
}: {
  readonly action: ToastAction
  readonly onPress: (action: ToastAction) => void
}) {
  return (
    <button
      type="button"
      className={styles.action}
      onClick={(event) => {
        // The notice around the button removes itself on a click. Here `onPress` decides what
        // happens, so the click must not travel on.
        event.stopPropagation()
        onPress(action)
      }}
    >
      {action.label}
    </button>
  )
}
