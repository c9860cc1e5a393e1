/*
 * Checks that Windows' own programs are called by their full path and that explorer gets a path
 * with blanks in quotes. On Windows it also starts a real program from the working folder, once
 * without and once with the variable that forbids it.
 */
import { copyFileSync, mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, it, vi } from 'vitest'
import { explorerSelection } from './desktop-shell.ts'
import { runProgram } from './run-program.ts'
import { systemProgram } from './system-program.ts'

it("names Windows' own programs by their place", () => {
  const environment = { SystemRoot: 'D:\\Windows' }
  expect(systemProgram('reg', 'win32', environment)).toBe('D:\\Windows\\System32\\reg.exe')
  expect(systemProgram('explorer.exe', 'win32', environment)).toBe('D:\\Windows\\explorer.exe')
  // A full path is no key of the table of places, so it comes back unchanged.
  expect(systemProgram('C:\\CapCut\\CapCut.exe', 'win32', environment)).toBe('C:\\CapCut\\CapCut.exe')
  expect(systemProgram('reg', 'linux', environment)).toBe('reg')
})

it('shows a file whose path has blanks', () => {
  expect(explorerSelection('D:/내 영상/1, 2.mp4')).toBe('/select,"D:\\내 영상\\1, 2.mp4"')
})

it.runIf(process.platform === 'win32')('runs no program that lies in the working folder', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'programs-'))
  const before = process.cwd()
  copyFileSync(process.execPath, join(folder, 'tallowin-foreign.exe'))
  process.chdir(folder)
  try {
    // Shows that the copy runs at all, so the ENOENT below can only come from the variable.
    expect((await runProgram('tallowin-foreign.exe', ['--version'])).code).toBe(0)
    vi.stubEnv('NoDefaultCurrentDirectoryInExePath', '1')
    await expect(runProgram('tallowin-foreign.exe', ['--version'])).rejects.toThrow('ENOENT')
  } finally {
    // Variables and working folder belong to the whole process and would otherwise leak into later
    // tests.
    vi.unstubAllEnvs()
    process.chdir(before)
  }
})
