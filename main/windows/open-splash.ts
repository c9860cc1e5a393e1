import type { AppWindow, Platform } from '../platform/platform.ts'
import { splashPageHtml } from './splash-page.ts'

/** What the user sees while the application starts. */
export function openSplash({ system, windows }: Pick<Platform, 'system' | 'windows'>): Promise<AppWindow> {
  const options = { width: 320, height: 390, background: '#0B0B0E', frameless: true, resizable: false }
  return windows.create({ kind: 'memory', html: splashPageHtml(system.version) }, options)
}
