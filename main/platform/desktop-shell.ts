import path from 'node:path'
import { pathToFileURL } from 'node:url'
import type { DesktopShell, SystemFacts } from './platform.ts'
import { powerShell, runOpener, runProgram, startProgram } from './run-program.ts'

/** Opens addresses, files and folders with whatever the system has for them. */
export function createDesktopShell(system: SystemFacts): DesktopShell {
  const open = async (target: string): Promise<void> => {
    if (system.id === 'linux') return runOpener('xdg-open', target)
    const result =
      system.id === 'win32'
        ? await powerShell('Start-Process -FilePath $env:TLW_TARGET', { TLW_TARGET: target })
        : await runProgram('open', [target])
    if (result.code !== 0) throw new Error(result.stderr.trim() || `exit ${result.code}`)
  }
  return {
    openExternal: open,
    openPath: (target) =>
      open(target).then(
        () => '',
        (error: Error) => error.message,
      ),
    showItemInFolder: async (target) => {
      if (system.id === 'win32') return startProgram('explorer.exe', [explorerSelection(target)], { verbatim: true })
      if (system.id === 'darwin') return startProgram('open', ['-R', target])
      const shown = await runProgram('gdbus', [
        'call',
        '--session',
        '--dest=org.freedesktop.FileManager1',
        '--object-path=/org/freedesktop/FileManager1',
        '--method=org.freedesktop.FileManager1.ShowItems',
        `['${pathToFileURL(target).href.replaceAll("'", '%27')}']`,
        '',
      ]).catch(() => null)
      // A desktop without that service still has something that opens a folder.
      if (shown?.code !== 0) await open(path.dirname(target))
    },
  }
}

/**
 * Explorer wants the quotation marks around the path alone. With those that are usually put around the whole argument it
 * takes a path with a blank for none, and shows the documents folder.
 */
export function explorerSelection(target: string): string {
  return `/select,"${path.win32.normalize(target).replaceAll('"', '')}"`
}
