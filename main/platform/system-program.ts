import path from 'node:path'

type Environment = Readonly<Record<string, string | undefined>>

const places: Readonly<Record<string, string>> = {
  'explorer.exe': '.',
  'powershell.exe': 'System32\\WindowsPowerShell\\v1.0',
  'reg.exe': 'System32',
  'taskkill.exe': 'System32',
  'tasklist.exe': 'System32',
}

/**
 * Where one of Windows' own programs lies. By its bare name, a file of that name in the working folder or in any folder of
 * the search path would run in its place. Everything else keeps the name it has.
 */
export function systemProgram(
  name: string,
  system: NodeJS.Platform = process.platform,
  environment: Environment = process.env,
): string {
  if (system !== 'win32') return name
  const file = name.endsWith('.exe') ? name : `${name}.exe`
  const place = places[file]
  return place === undefined ? name : path.win32.join(environment.SystemRoot ?? 'C:\\Windows', place, file)
}
