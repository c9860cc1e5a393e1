import { isFolder } from '../files/file-presence.ts'
import type { DesktopShell, SystemId } from '../platform/platform.ts'
import { powerShell } from '../platform/run-program.ts'

/** Opens the folder of the recordings; a window that shows it already comes to the front instead of a second one. */
export async function openNarrationFolder(
  folder: string,
  shell: Pick<DesktopShell, 'openPath'>,
  system: SystemId,
): Promise<void> {
  if (!(await isFolder(folder))) throw new Error('아직 녹음한 파일이 없어요 — 한 번 녹음하면 폴더가 생겨요.')
  if (system === 'win32' && (await focusOpenFolderWindow(folder))) return
  const refusal = await shell.openPath(folder)
  if (refusal !== '') throw new Error(refusal)
}

/** The folder's name reaches the script as a value: names may hold any quotation mark. */
const focusScript = `
$wanted = $env:TALLOWIN_FOLDER.TrimEnd('\\')
Add-Type -Namespace Tallowin -Name Windows -MemberDefinition @'
[DllImport("user32.dll")] public static extern bool IsIconic(IntPtr window);
[DllImport("user32.dll")] public static extern bool ShowWindow(IntPtr window, int command);
[DllImport("user32.dll")] public static extern bool SetForegroundWindow(IntPtr window);
'@
foreach ($window in (New-Object -ComObject Shell.Application).Windows()) {
  try { $shown = $window.Document.Folder.Self.Path.TrimEnd('\\') } catch { continue }
  if ($shown -ine $wanted) { continue }
  $handle = [IntPtr]$window.HWND
  if ([Tallowin.Windows]::IsIconic($handle)) { [void][Tallowin.Windows]::ShowWindow($handle, 9) }
  [void][Tallowin.Windows]::SetForegroundWindow($handle)
  'focused'
  exit
}
'none'
`

async function focusOpenFolderWindow(folder: string): Promise<boolean> {
  try {
    const { code, stdout } = await powerShell(focusScript, { TALLOWIN_FOLDER: folder }, 5000)
    return code === 0 && stdout.trim() === 'focused'
  } catch {
    // Without PowerShell the folder opens in a window of its own.
    return false
  }
}
