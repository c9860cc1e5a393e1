import type { Call } from '../operations.ts'
import { RecordedWindow } from '../platform/recorded-window.ts'
import type { Logger } from './core.ts'

export const silentLog: Logger = { debug() {}, info() {}, warn() {}, error() {} }

/** A request from the main window's page. */
export const callForTests: Call = {
  window: new RecordedWindow(1, { kind: 'application' }, { width: 1, height: 1, background: '#fff' }, null),
}
