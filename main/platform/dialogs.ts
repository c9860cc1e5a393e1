/*
 * Shows open, save and failure dialogs by running zenity, osascript or PowerShell, whichever fits
 * the system. Each variant translates titles, filters and start paths into arguments or
 * environment variables, and the chosen paths come back as lines of the program's output. All
 * results pass through one reading of exit code and error text, which keeps a cancelled dialog (an
 * empty list or null) apart from one that failed (an error).
 */
import path from 'node:path'
import type { Dialogs, FileFilter, OpenDialogOptions, SaveDialogOptions, SystemFacts } from './platform.ts'
import { type ProgramResult, powerShell, runProgram, startProgram } from './run-program.ts'

/** The system's own dialogs, shown by the small programs that every desktop brings for that. */
export function createDialogs(system: SystemFacts): Dialogs {
  if (system.id === 'win32') return windowsDialogs
  if (system.id === 'darwin') return macDialogs
  return linuxDialogs(system)
}

/**
 * Takes Windows and Unix line ends alike; the empty piece after the last line end is dropped.
 */
function lines(text: string): string[] {
  return text.split(/\r?\n/).filter((line) => line !== '')
}

/** Chosen paths, none when the user cancelled; anything else is a failure to show the dialog. */
function chosenPaths(result: ProgramResult, cancelCode: number): string[] {
  // Success is tested first, so where cancelling also exits with 0, the empty output alone yields
  // the empty list.
  if (result.code === 0) return lines(result.stdout)
  // The cancel code may also accompany a real failure, such as a missing display, so the error
  // text is consulted too.
  if (result.code === cancelCode && !/cannot open display|not found/i.test(result.stderr)) return []
  throw new Error(`the dialog could not be shown: ${result.stderr.trim() || `exit ${result.code}`}`)
}

function linuxDialogs(system: SystemFacts): Dialogs {
  const zenity = system.environment.KESTRELBY_ZENITY ?? 'zenity'
  const ask = async (args: readonly string[], filters: readonly FileFilter[] = []) => {
    // Both spellings are listed because the patterns are sensitive to case: `Images` with `png`
    // becomes `Images | *.png *.PNG`.
    const patterns = filters.map(
      ({ name, extensions }) =>
        `--file-filter=${name} | ${extensions.flatMap((end) => [`*.${end}`, `*.${end.toUpperCase()}`]).join(' ')}`,
    )
    // The separator must be a line end, since the output is split into lines; zenity exits with 1
    // on cancel.
    return chosenPaths(await runProgram(zenity, ['--file-selection', '--separator=\n', ...args, ...patterns]), 1)
  }
  return {
    showFailure: (text) => startProgram(zenity, ['--error', '--title=Tallowin', '--no-markup', `--text=${text}`]),
    // A start folder gets a closing slash so that the dialog opens inside it instead of selecting
    // it in its parent.
    open: ({ title, pick, filters, defaultPath }) =>
      ask(
        [
          `--title=${title}`,
          ...(pick === 'files' ? ['--multiple'] : []),
          ...(pick === 'folder' ? ['--directory'] : []),
          ...(defaultPath ? [`--filename=${defaultPath}${pick === 'folder' ? '/' : ''}`] : []),
        ],
        filters,
      ),
    save: async ({ title, defaultPath, filters }) => {
      const [chosen] = await ask(
        ['--save', '--confirm-overwrite', `--title=${title}`, `--filename=${defaultPath}`],
        filters,
      )
      return chosen ? withExtension(chosen, filters) : null
    },
  }
}

/** Dialogs that don't add the ending themselves leave that to the program. */
function withExtension(chosen: string, filters: readonly FileFilter[] = []): string {
  // Only the first ending of the first filter counts: with `pdf`, `report` becomes `report.pdf`,
  // while `report.txt` stays as it is.
  const [wanted] = filters[0]?.extensions ?? []
  return !wanted || wanted === '*' || path.extname(chosen) !== '' ? chosen : `${chosen}.${wanted}`
}

/** The script reads every text from its arguments, so none of them can become a command. */
const macOpenScript = `on run {kind, prompt, types, folder}
  if folder is not "" then set startFolder to (POSIX file folder) as alias
  if types is "" then set wanted to {} else
    set AppleScript's text item delimiters to ","
    set wanted to text items of types
  end if
  if kind is "folder" then
    if folder is "" then set picked to {choose folder with prompt prompt} else set picked to {choose folder with prompt prompt default location startFolder}
  else if kind is "files" then
    if folder is "" then set picked to (choose file with prompt prompt of type wanted with multiple selections allowed) else set picked to (choose file with prompt prompt of type wanted default location startFolder with multiple selections allowed)
  else
    if folder is "" then set picked to {choose file with prompt prompt of type wanted} else set picked to {choose file with prompt prompt of type wanted default location startFolder}
  end if
  set output to ""
  repeat with one in picked
    set output to output & POSIX path of one & linefeed
  end repeat
  return output
end run`

/**
 * The cast to an alias needs an existing folder; without one the script fails, and the caller gets
 * an error, not a cancel.
 */
const macSaveScript = `on run {prompt, folder, fileName}
  return POSIX path of (choose file name with prompt prompt default location ((POSIX file folder) as alias) default name fileName)
end run`

const macFailureScript = `on run {message}
  display alert "Tallowin" message message as critical
end run`

const macDialogs: Dialogs = {
  showFailure: (text) => startProgram('osascript', ['-e', macFailureScript, text]),
  open: async ({ title, pick, filters, defaultPath }: OpenDialogOptions) => {
    // The script knows one list of types, not groups, so `png,jpg` and `pdf` merge into
    // `png,jpg,pdf`.
    const types = (filters ?? []).flatMap((filter) => filter.extensions).join(',')
    // The order of these arguments must match the parameters of the script's `on run`.
    return macPaths(await runProgram('osascript', ['-e', macOpenScript, pick, title, types, defaultPath ?? '']))
  },
  save: async ({ title, defaultPath, filters }: SaveDialogOptions) => {
    const { dir, base } = path.posix.parse(defaultPath)
    const [chosen] = macPaths(await runProgram('osascript', ['-e', macSaveScript, title, dir, base]))
    return chosen ? withExtension(chosen, filters) : null
  },
}

/** A cancelled dialog ends the script with the system's error -128. */
function macPaths(result: ProgramResult): string[] {
  // No exit code equals NaN, so every failure other than a cancel throws. Folders lose their
  // closing slash, `/Music/` becoming `/Music`, but the root `/` stays because the pattern needs a
  // character before the slash.
  return result.code !== 0 && result.stderr.includes('-128')
    ? []
    : chosenPaths(result, Number.NaN).map((one) => one.replace(/(.)\/$/, '$1'))
}

function windowsFilter(filters: readonly FileFilter[] = []): string {
  // Label and patterns alternate between bars: `Images` with `png` and `jpg` gives
  // `Images|*.png;*.jpg`.
  return filters.map(({ name, extensions }) => `${name}|${extensions.map((end) => `*.${end}`).join(';')}`).join('|')
}

/**
 * The topmost owner keeps the dialog in front of other windows. A block must follow directly; on
 * cancel it is skipped and nothing is printed.
 */
const windowsShow = `
if ($dialog.ShowDialog((New-Object Windows.Forms.Form -Property @{ TopMost = $true })) -eq 'OK') `

const windowsDialogs: Dialogs = {
  // Waited for: the text reaches the program through this process's own call.
  showFailure: async (text) => {
    // The text travels in an environment variable, so quotation marks in it can't end the script's
    // strings.
    const script = `Add-Type -AssemblyName System.Windows.Forms; [Windows.Forms.MessageBox]::Show($env:TLW_TEXT, 'Tallowin', 'OK', 'Error')`
    await powerShell(script, { TLW_TEXT: text })
  },
  open: async ({ title, pick, filters, defaultPath }) => {
    // The boolean after the dollar sign turns into PowerShell's `$true` or `$false`.
    const script =
      pick === 'folder'
        ? `$dialog = New-Object Windows.Forms.FolderBrowserDialog; $dialog.Description = $env:TLW_TITLE; $dialog.SelectedPath = $env:TLW_PATH;${windowsShow}{ $dialog.SelectedPath }`
        : `$dialog = New-Object Windows.Forms.OpenFileDialog; $dialog.Title = $env:TLW_TITLE; $dialog.Filter = $env:TLW_FILTER; $dialog.InitialDirectory = $env:TLW_PATH; $dialog.Multiselect = $${pick === 'files'};${windowsShow}{ $dialog.FileNames }`
    const env = { TLW_TITLE: title, TLW_FILTER: windowsFilter(filters), TLW_PATH: defaultPath ?? '' }
    // Cancelling exits with 0 as well, so any other code throws.
    return chosenPaths(await powerShell(`Add-Type -AssemblyName System.Windows.Forms; ${script}`, env), 0)
  },
  save: async ({ title, defaultPath, filters }) => {
    const { dir, base } = path.win32.parse(defaultPath)
    const script = `Add-Type -AssemblyName System.Windows.Forms; $dialog = New-Object Windows.Forms.SaveFileDialog; $dialog.Title = $env:TLW_TITLE; $dialog.Filter = $env:TLW_FILTER; $dialog.InitialDirectory = $env:TLW_PATH; $dialog.FileName = $env:TLW_NAME;${windowsShow}{ $dialog.FileName }`
    const env = { TLW_TITLE: title, TLW_FILTER: windowsFilter(filters), TLW_PATH: dir, TLW_NAME: base }
    const [chosen] = chosenPaths(await powerShell(script, env), 0)
    // The Windows dialog appends the filter's ending itself, so none is added here.
    return chosen ?? null
  },
}
