import { runProgram } from './run-program.ts'

type Environment = Record<string, string | undefined>

/**
 * On Linux, programs read their arguments and file names by the locale. Without one that knows Korean (a remote shell, or
 * a language that was never generated) dialogs refuse their titles and the browser finds no folder with a Korean name, so
 * every program started from here gets one.
 */
export async function ensureUtf8Locale(environment: Environment): Promise<void> {
  if (process.platform !== 'linux') return
  // A system without that program has no locales, and reads everything as UTF-8.
  const known = await runProgram('locale', ['charmap'], { env: environment }).catch(() => null)
  if (known && known.stdout.trim() !== 'UTF-8') environment.LC_ALL = 'C.UTF-8'
}
