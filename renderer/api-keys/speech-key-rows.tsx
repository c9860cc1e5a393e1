import { useState } from 'react'
import { StepDot } from '../kit/desk-steps.tsx'
import { useDesktop } from '../kit/service/desktop-context.ts'
import { keySaveProblem, saveApiKey } from './key-access.ts'
import { KeyForm } from './key-form.tsx'
import { type KeyPricing, ttsKeyProviders, ttsPricingColours } from './speech-key-providers.ts'
import styles from './speech-key-rows.module.css'
import type { SavedSpeechKeys, SpeechKeyId } from './speech-keys.ts'

interface TtsKeyRowsProps {
  readonly savedKeys: SavedSpeechKeys
  readonly onSaved: (id: SpeechKeyId, saved: boolean) => void
  /** Number of the first row. */
  readonly startIndex?: number
  readonly onFlash?: (text: string) => void
}

/** The speech services that work with the user's own key. */
export function TtsKeyRows({ savedKeys, onSaved, startIndex = 2, onFlash }: TtsKeyRowsProps) {
  const desktop = useDesktop()
  const [typed, setTyped] = useState<Readonly<Partial<Record<SpeechKeyId, string>>>>({})
  const [problem, setProblem] = useState<{ readonly id: SpeechKeyId; readonly text: string } | null>(null)
  const typeKey = (id: SpeechKeyId, key: string) => setTyped((all) => ({ ...all, [id]: key }))

  const save = async (id: SpeechKeyId, key: string) => {
    setProblem(null)
    try {
      await saveApiKey(desktop, id, key)
    } catch (failure) {
      setProblem({ id, text: keySaveProblem(failure) })
      return
    }
    setTyped((all) => (all[id]?.trim() === key ? { ...all, [id]: '' } : all))
    onSaved(id, true)
    onFlash?.('키 저장됐어요')
  }

  return (
    <ol className={styles.rows}>
      {ttsKeyProviders.map(({ id, name, pricing, freeNote, placeholder, issueUrl }, index) => {
        const saved = savedKeys[id] === true
        return (
          <li key={id} className={styles.row}>
            <StepDot number={startIndex + index} state={saved ? 'passed' : 'ahead'} />
            <span className={styles.name}>{name}</span>
            <PriceBadge price={pricing} text={pricing} />
            {freeNote && <PriceBadge price="무료" text={freeNote} />}
            {saved ? (
              <span className={styles.saved}>
                등록됨
                <button type="button" className={styles.again} onClick={() => onSaved(id, false)}>
                  키 다시 등록
                </button>
              </span>
            ) : (
              <KeyForm
                label={name}
                typed={typed[id] ?? ''}
                onType={(key) => typeKey(id, key)}
                save={(key) => void save(id, key)}
                placeholder={placeholder}
                issueUrl={issueUrl}
              />
            )}
            {problem?.id === id && (
              <p className={styles.failed} role="alert">
                {problem.text}
              </p>
            )}
          </li>
        )
      })}
    </ol>
  )
}

function PriceBadge({ price, text }: { readonly price: KeyPricing; readonly text: string }) {
  const { text: color, background, line } = ttsPricingColours[price]
  return (
    <span className={styles.badge} style={{ color, background, borderColor: line }}>
      {text}
    </span>
  )
}
