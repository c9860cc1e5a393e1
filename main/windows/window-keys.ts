import type { KeyInput } from '../platform/platform.ts'

/** The key's name whatever the keyboard layout: the letter of a physical letter key, F1 to F99, else what it types. */
function keyOfInputEvent({ code, key }: Pick<KeyInput, 'code' | 'key'>): string | null {
  const letter = /^Key([A-Z])$/.exec(code)?.[1]
  if (letter) return letter
  if (/^F[1-9]\d?$/.test(code)) return code
  const typed = key.toUpperCase()
  return typed.length === 1 || /^F[1-9]\d?$/.test(typed) ? typed : null
}

/** Keys that reload the page or open developer tools; packaged builds keep them from the page. */
export function isBlockedDevKey(input: KeyInput): boolean {
  if (input.type !== 'keyDown') return false
  const key = keyOfInputEvent(input)
  if (key === 'F12' || key === 'F5') return true
  if (!input.control && !input.meta) return false
  return key === 'R' || ((key === 'I' || key === 'J' || key === 'C') && (input.shift || input.alt))
}
