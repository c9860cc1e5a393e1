import { useCallback, useEffect, useState } from 'react'
import { Generation } from '../../../common/races.ts'
import type { KeyCheckResult } from '../../../common/settings/key-check-result.ts'
import { isSavedKeyHandle } from '../../../common/settings/saved-keys.ts'
import { appEvents, onAppEvent } from '../../kit/app-events.ts'
import { useDesktop } from '../../kit/desktop-context.ts'
import { useFlashText } from '../../kit/flash-text.ts'
import {
  isLegacyGeminiKey,
  legacyGeminiKeyMessage,
  legacyGeminiKeySavedMessage,
} from '../../shell/api-keys/gemini-key-format.ts'
import { type ApiKeyId, keySaveProblem, readApiKey, saveApiKey } from '../../shell/api-keys/key-access.ts'

interface KeyTexts {
  readonly typed: string
  /** What stands for the stored key, or the text that was last stored; empty for none. */
  readonly saved: string
}

const flashMs = 2_000
const unreachable: KeyCheckResult = {
  ok: false,
  status: 'network_error',
  message: '확인할 수 없어요. 인터넷 연결을 점검해 주세요.',
}

/** One key of the user's own: typed, stored, checked and cleared. */
export function useApiKey(id: ApiKeyId) {
  const desktop = useDesktop()
  const [texts, setTexts] = useState<KeyTexts>({ typed: '', saved: '' })
  const [savedIsLegacy, setSavedIsLegacy] = useState(false)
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
    const read = () =>
      readApiKey(desktop, id).then(
        (stored) => {
          if (shown) takeSaved(stored)
        },
        () => {
          // The row keeps what it had.
        },
      )
    void read()
    if (id === 'gemini') {
      desktop.isLongformGeminiKeyLegacy().then(
        (legacy) => {
          if (shown) setSavedIsLegacy(legacy)
        },
        () => {
          // Nobody knows, so nobody is warned.
        },
      )
    }
    const unsubscribe = onAppEvent(appEvents.ttsKeyChanged, () => void read())
    return () => {
      shown = false
      unsubscribe()
    }
  }, [desktop, id, takeSaved])

  const typedIsLegacy = id === 'gemini' && isLegacyGeminiKey(typed)
  const savedWarning = savedIsLegacy && saved !== '' && typed === saved ? legacyGeminiKeySavedMessage : null
  const warning = typedIsLegacy ? legacyGeminiKeyMessage : savedWarning
  const canCheck = id === 'gemini' || id === 'youtube'

  const check = async (key: string) => {
    const question = questions.begin()
    setChecking(true)
    setResult(null)
    const found = await desktop.verifyApiKey(id, key).catch(() => unreachable)
    setChecking(false)
    if (!questions.isStale(question)) setResult(found)
  }

  /** Tells whether it is stored now. What the user typed stays in its field until it is. */
  const store = async (key: string): Promise<boolean> => {
    setProblem(null)
    try {
      // A handle stands for what is stored already.
      if (!isSavedKeyHandle(key)) await saveApiKey(desktop, id, key || null)
    } catch (failure) {
      setProblem(keySaveProblem(failure))
      return false
    }
    setTexts((now) => ({ typed: now.typed === typed ? key : now.typed, saved: key }))
    setResult(null)
    flashText.flash(key ? '저장됐어요' : '키를 지웠어요', flashMs)
    return true
  }

  return {
    typed,
    isSaved: saved !== '',
    savedIsLegacy,
    warning,
    result,
    problem,
    flash,
    checking,
    canCheck,
    changed: typed.trim() !== saved.trim() && !typedIsLegacy,
    edit: (text: string) => {
      questions.begin()
      setTexts((now) => ({ ...now, typed: text }))
      setResult(null)
      setProblem(null)
    },
    save: async () => {
      if (typedIsLegacy) return
      const key = typed.trim()
      if (!(await store(key))) return
      if (!isSavedKeyHandle(key)) setSavedIsLegacy(false)
      if (key && canCheck) await check(key)
    },
    clear: async () => {
      if (await store('')) setSavedIsLegacy(false)
    },
    check: () => check(typed),
  }
}
