import { spawn } from 'node:child_process'
import path from 'node:path'
import { buildApplication, projectRoot } from './build.ts'
import { startStandIns } from './stand-ins.ts'
import { ensureSystemPrograms, hasDisplay } from './system-programs.ts'

ensureSystemPrograms()
await buildApplication()
if (process.platform === 'linux' && !hasDisplay) {
  console.log('There is no display here: the browser runs without one, so no window will show.')
}
const standIns = await startStandIns(process.env)
const service = spawn(process.execPath, [path.join(projectRoot, 'dist', 'service', 'service.js')], {
  stdio: 'inherit',
  env: { ...process.env, ...standIns.env },
})
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) {
  // On Windows the service has heard it already; passed on, it would end the service without its last steps.
  process.on(signal, () => process.platform === 'win32' || service.kill(signal))
}
service.on('exit', (code, signal) => {
  standIns.stop()
  process.exit(code ?? (signal ? 1 : 0))
})
