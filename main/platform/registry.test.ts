/*
 * Points the real documents setting of the current user at a Korean path and checks that the
 * system facts report it as found, not guessed.
 */
import { expect, it } from 'vitest'
import { readRegistryValues } from './registry.ts'
import { runProgram } from './run-program.ts'
import { readSystemFacts } from './system-facts.ts'

const shellFolders = 'HKCU\\Software\\Microsoft\\Windows\\CurrentVersion\\Explorer\\User Shell Folders'

it.runIf(process.platform === 'win32')('finds a documents folder with a Korean name', async () => {
  const before = (await readRegistryValues(shellFolders)).get('Personal')
  const set = (folder: string) =>
    runProgram('reg', ['add', shellFolders, '/v', 'Personal', '/t', 'REG_EXPAND_SZ', '/d', folder, '/f'])
  try {
    await set('%SystemDrive%\\내 문서 보관함')
    const { folders } = await readSystemFacts(process.cwd(), process.env)
    expect(folders).toMatchObject({ documents: 'C:\\내 문서 보관함', documentsGuessed: false })
  } finally {
    // Runs even when the expectation fails, because the change would otherwise outlast the test in
    // the user's account.
    await set(before ?? '%USERPROFILE%\\Documents')
  }
})
