/*
 * Runs on Linux only and looks at LC_ALL afterwards: set for a language that doesn't exist,
 * untouched where LC_CTYPE already gives UTF-8.
 */
import { expect, it } from 'vitest'
import { ensureUtf8Locale } from './utf8-locale.ts'

it.runIf(process.platform === 'linux')(
  'gives programs a locale that reads Korean, and leaves one that does',
  async () => {
    const missing = { LC_ALL: '', LC_CTYPE: '', LANG: 'xx_XX.UTF-8' }
    await ensureUtf8Locale(missing)
    expect(missing.LC_ALL).toBe('C.UTF-8')
    const korean = { LC_ALL: '', LC_CTYPE: 'C.UTF-8', LANG: 'C' }
    await ensureUtf8Locale(korean)
    expect(korean.LC_ALL).toBe('')
  },
)
