import { useCallback, useEffect, useState } from 'react'
import { Generation } from '../../common/races.ts'
import type { KeyCheckResult } from '../../common/settings/key-check-result.ts'
import { isSavedKeyHandle, type SavedKeyKind } from '../../common/settings/saved-keys.ts'
import { appEvents, onAppEvent } from '../kit/app-events.ts'
import { useFlashText } from '../kit/notices/flash-text.ts'
import { type Desktop, useDesktop } from '../kit/service/desktop-context.ts'
import { keySaveProblem } from './key-access.ts'

/** One of the user's own keys. Has to be the same record every time. */
export interface StoredKey {
  readonly kind: SavedKeyKind
  /** What stands for the stored key, never the key itself. */
  readonly read: (desktop: Desktop) => Promise<string | null>
  readonly write: (desktop: Desktop, key: string | null) => Promise<void>
  /** Whose key it is when it is checked; the others can't be. */
  readonly checkedAs?: 'gemini' | 'youtube'
}

interface KeyTexts {
  readonly typed: string
  /** What stands for the stored key, or the text that was last stored; empty for none. */
  readonly saved: string
}

const flashMs = 2_000
export const lockedKeyText =
  '저장된 키를 지금 열 수 없어요. 컴퓨터의 암호 보관함(키체인)을 연 뒤 이 화면을 다시 열거나, 새 키를 넣어 주세요.'
const unreachable: KeyCheckResult = {
  ok: false,
  status: 'network_error',
  message: '확인할 수 없어요. 인터넷 연결을 점검해 주세요.',
}

/** A key as a screen shows it: typed, stored, checked and cleared. */
export function useStoredKey(key: StoredKey) {
  const desktop = useDesktop()
  const [texts, setTexts] = useState<KeyTexts>({ typed: '', saved: '' })
  const [result, setResult] = useState<KeyCheckResult | null>(null)
  const [problem, setProblem] = useState<string | null>(null)
  const [checking, setChecking] = useState(false)
  const [flash, flashText] = useFlashText()
  /** An answer counts only while the field still holds the key that it is about. */
  const [questions] = useState(() => new Generation())
  const { typed, saved } = texts

  /** A key that is being typed stays; only a field that showed the old value follows the new one. */
  const takeSaved = useCallback((next: string) => {
    setTexts((now) => ({ typed: now.typed === now.saved ? next : now.typed, saved: next }))
  }, [])

  useEffect(() => {
    let shown = true
    const read = async () => {
      try {
        const stored = await key.read(desktop)
        if (!shown) return
        takeSaved(stored ?? '')
        if (stored) return
        const locked = await desktop.isSavedKeyLocked(key.kind)
        if (shown && locked) setProblem(lockedKeyText)
      } catch {
        // The field keeps what it had.
      }
    }
    void read()
    const unsubscribe = onAppEvent(appEvents.ttsKeyChanged, () => void read())
    return () => {
      shown = false
      unsubscribe()
    }
  }, [desktop, key, takeSaved])

  const dropCheck = () => {
    questions.begin()
    setChecking(false)
    setResult(null)
  }
  const check = async (text: string) => {
    const { checkedAs } = key
    if (!checkedAs) return
    dropCheck()
    const question = questions.current
    setChecking(true)
    const found = await desktop.verifyApiKey(checkedAs, text).catch(() => unreachable)
    if (questions.isStale(question)) return
    setChecking(false)
    setResult(found)
  }

  /** Tells whether it is stored now. What the user typed stays in its field until it is. */
  const store = async (text: string): Promise<boolean> => {
    // The key that is stored may be locked, or not read yet: an empty field says nothing about it.
    if (!text && !saved) return false
    setProblem(null)
    try {
      // A handle stands for what is stored already.
      if (!isSavedKeyHandle(text)) await key.write(desktop, text || null)
    } catch (failure) {
      setProblem(keySaveProblem(failure))
      return false
    }
    setTexts((now) => ({ typed: now.typed === typed ? text : now.typed, saved: text }))
    dropCheck()
    flashText.flash(text ? '저장됐어요' : '키를 지웠어요', flashMs)
    return true
  }

  return {
    typed,
    saved,
    changed: typed.trim() !== saved.trim(),
    result,
    /** Why the last change was not stored. */
    problem,
    flash,
    checking,
    edit: (text: string) => {
      dropCheck()
      setTexts((now) => ({ ...now, typed: text }))
      setProblem(null)
    },
    /** Stores what is typed; an empty field clears the stored key. */
    save: () => store(typed.trim()),
    clear: () => store(''),
    check: () => check(typed),
  }
}
