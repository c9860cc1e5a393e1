import type { AccountSession } from '../account/account-session.ts'
import type { AssistantEvent } from '../assistant/assistant-events.ts'
import type { WriterEvent } from '../longform/job-records.ts'
import type { CollectorStatus } from '../monitor/collector-status.ts'
import type { MonitorUpdate } from '../monitor/monitor-records.ts'
import type { LeftOrder } from '../orders/orders.ts'
import type { ProjectsChangedEvent } from '../projects/recent-card.ts'
import type { UpdaterState } from '../updater/updater-state.ts'
import type { LogEntry } from './log-entry.ts'
import type { RunnerProgress } from './progress-event.ts'
import type { ToastRecord } from './toast.ts'

/**
 * What the service process pushes to the main window's page: the subscription's name and what its listener receives.
 * An area that pushes news gives its own payload type here.
 */
export interface DesktopEvents {
  onProgress: RunnerProgress
  onToast: ToastRecord
  onLibraryChanged: undefined
  onUpdaterState: UpdaterState
  onDebugLog: LogEntry
  onMonitorUpdate: MonitorUpdate
  onMonitorCollectorStatus: CollectorStatus
  onProjectsChanged: ProjectsChangedEvent
  onPobbinEvent: AssistantEvent
  onLongformAgent: WriterEvent
  onAccountSession: AccountSession
  onOrderLeft: LeftOrder
}

export type DesktopEventName = keyof DesktopEvents

/** Every name once, so that the page can offer one subscription for each. */
export const desktopEventNames = [
  'onProgress',
  'onToast',
  'onLibraryChanged',
  'onUpdaterState',
  'onDebugLog',
  'onMonitorUpdate',
  'onMonitorCollectorStatus',
  'onProjectsChanged',
  'onPobbinEvent',
  'onLongformAgent',
  'onAccountSession',
  'onOrderLeft',
] as const satisfies readonly DesktopEventName[]
