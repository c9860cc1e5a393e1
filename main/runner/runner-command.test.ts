/*
 * Exercises the choice of the runner's command and the building of its environment. The command
 * cases run against real files in one temporary folder, because the resolver asks the file system
 * which programs exist; that folder is shared by the file and removed after the last test. The
 * environment cases need no files, since `runnerEnvironment` works from the facts passed in alone.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { resolveRunnerCommand } from './runner-command.ts'
import { runnerEnvironment } from './runner-environment.ts'

const root = mkdtempSync(path.join(tmpdir(), 'runner-command-'))
afterAll(() => rmSync(root, { recursive: true }))

/**
 * Creates the parent folders too and returns the absolute path, so that a case can compare it with
 * the resolved `program`.
 */
function write(file: string, text = ''): string {
  const target = path.join(root, file)
  mkdirSync(path.dirname(target), { recursive: true })
  writeFileSync(target, text)
  return target
}

const folders = {
  userData: '/data',
  applicationData: '/',
  home: '/',
  documents: '/',
  downloads: '/',
  desktop: '/',
  temporary: '/',
}
const place = (applicationRoot: string, packaged = false, resourcesRoot: string | null = null) => ({
  id: 'linux' as const,
  packaged,
  applicationRoot: path.join(root, applicationRoot),
  resourcesRoot: resourcesRoot && path.join(root, resourcesRoot),
  folders,
})

test('the runner is found where each kind of build keeps it', () => {
  const packaged = write('resources/python/kestrelby_runner')
  const own = write('own/python/.venv/bin/python')
  // A linked worktree two folders above the application, whose primary checkout has the interpreter.
  write('linked/.git', 'gitdir: ../primary/.git/worktrees/linked\n')
  // Both links are relative: the `gitdir` is resolved from `linked`, and `../..` from
  // `primary/.git/worktrees/linked` gives `primary/.git`, whose parent is the primary checkout.
  write('primary/.git/worktrees/linked/commondir', '../..\n')
  const shared = write('primary/apps/desktop/python/.venv/bin/python')
  const module = ['-m', 'kestrelby_runner']

  expect(resolveRunnerCommand(place('own'), '/opt/python')).toMatchObject({ program: '/opt/python', args: module })
  expect(resolveRunnerCommand(place('own'), 'stand-in.mjs')).toMatchObject({
    program: process.execPath,
    args: [path.join(root, 'own/stand-in.mjs'), ...module],
  })
  // A packaged build ignores the development program, even though one is passed here.
  expect(resolveRunnerCommand(place('own', true, 'resources'), '/opt/python')).toEqual({
    program: packaged,
    args: [],
    folder: '/data',
  })
  expect(resolveRunnerCommand(place('own'), undefined)).toMatchObject({ program: own, args: module })
  expect(resolveRunnerCommand(place('linked/apps/desktop'), undefined)?.program).toBe(shared)
  expect(resolveRunnerCommand(place('nothing'), undefined)?.program).toBe('python3')
  // Only a development build falls back to `python3` from the path; a packaged one reports null.
  expect(resolveRunnerCommand(place('nothing', true), undefined)).toBeNull()
})

test('the tools folder leads the path, under the name that each system uses', () => {
  const facts = { processorCores: 16, toolsFolder: '/tools', searchAddress: 'http://search' }
  const windows = runnerEnvironment({ ...facts, system: 'win32', inherited: { Path: 'C:\\Windows' } })
  expect(windows).toMatchObject({ PATH: '/tools;C:\\Windows', OMP_NUM_THREADS: '4' })
  // `ko_KR` names no UTF-8 encoding, so the locale fix applies.
  const mac = runnerEnvironment({ ...facts, system: 'darwin', inherited: { PATH: '/bin', LANG: 'ko_KR' } })
  expect(mac).toMatchObject({ PATH: '/tools:/bin', LC_CTYPE: 'UTF-8' })
})
