import { powerShell } from '../platform/run-program.ts'

const script = `Start-Process -FilePath $env:TLW_INSTALLER -ArgumentList '--start-after-install'`

/** Through the shell, so that the installer shows itself and Windows may ask for the administrator's consent. */
export async function startWindowsInstaller(installer: string): Promise<void> {
  const { code, stderr } = await powerShell(script, { TLW_INSTALLER: installer }, 60_000)
  if (code !== 0) throw new Error(stderr.trim() || 'the installer did not start')
}
