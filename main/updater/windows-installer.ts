import { powerShell } from '../platform/run-program.ts'

/**
 * Nobody can write, rename or replace the file while it is held open like this, and Windows starts it all the same. So
 * what was checked is what runs.
 */
const script = [
  "$ErrorActionPreference = 'Stop'",
  "$installer = [IO.File]::Open($env:TLW_INSTALLER, 'Open', 'Read', 'Read')",
  [
    'try {',
    '$hash = (New-Object Security.Cryptography.SHA512CryptoServiceProvider).ComputeHash($installer);',
    "if ([Convert]::ToBase64String($hash) -cne $env:TLW_SHA512) { throw 'the installer does not match its checksum' };",
    "Start-Process -FilePath $env:TLW_INSTALLER -ArgumentList '--start-after-install'",
    '} finally { $installer.Dispose() }',
  ].join(' '),
].join('; ')

/** Through the shell, so that the installer shows itself and Windows may ask for the administrator's consent. */
export async function startWindowsInstaller(installer: string, sha512: string): Promise<void> {
  const { code, stderr } = await powerShell(script, { TLW_INSTALLER: installer, TLW_SHA512: sha512 }, 60_000)
  if (code !== 0) throw new Error(stderr.trim() || 'the installer did not start')
}
