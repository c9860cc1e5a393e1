import { spawn } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { packageApplication } from '../scripts/package.ts'
import { until } from './application.ts'

const folder = mkdtempSync(path.join(os.tmpdir(), 'tallowin-package-'))
afterAll(() => rmSync(folder, { recursive: true, force: true, maxRetries: 5 }))

test('what users get starts without Node.js on the computer, and without a runner its page still opens', async () => {
  const program = await packageApplication(path.join(folder, '새 폴더'))
  const application = spawn(program, {
    cwd: os.tmpdir(),
    env: {
      HOME: folder,
      PATH: '/usr/bin:/bin',
      KESTRELBY_HEADLESS: '1',
      KESTRELBY_BROWSER: process.env.KESTRELBY_BROWSER,
    },
  })
  const exited = new Promise((resolve) => application.once('exit', resolve))
  let output = ''
  for (const stream of [application.stdout, application.stderr]) {
    stream.on('data', (text) => {
      output += text
    })
  }
  try {
    await until(() => expect(output).toContain('← accountSession ok'))
    await until(() => expect(output).toContain('The runner program was not found'))
    expect(output).toContain('"packaged": true')
  } finally {
    application.kill('SIGTERM')
  }
  expect(await exited).toBe(0)
})
