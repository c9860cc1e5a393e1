import { powerShell, runProgram, startProgram } from '../platform/run-program.ts'

/** The system's own programs as the editors are found, started and ended with. */
export interface SystemPrograms {
  readonly run: typeof runProgram
  readonly start: typeof startProgram
  readonly powerShell: typeof powerShell
}

export const systemPrograms: SystemPrograms = { run: runProgram, start: startProgram, powerShell }
