import { useState } from 'react'
import { keySaveProblem, saveApiKey } from '../../../api-keys/key-access.ts'
import { KeyForm } from '../../../api-keys/key-form.tsx'
import { ttsKeyProviders } from '../../../api-keys/speech-key-providers.ts'
import { useDesktop } from '../../../kit/service/desktop-context.ts'
import styles from './review-desk.module.css'

const fishAudio = ttsKeyProviders.find(({ id }) => id === 'fishaudio')

/** Takes the key with which paid voices speak. */
export function FishAudioKeyForm() {
  const desktop = useDesktop()
  const [typed, setTyped] = useState('')
  const [problem, setProblem] = useState<string | null>(null)
  const save = async (key: string) => {
    setProblem(null)
    try {
      await saveApiKey(desktop, 'fishaudio', key)
      setTyped('')
    } catch (failure) {
      setProblem(keySaveProblem(failure))
    }
  }
  return (
    <>
      <KeyForm
        label="피시오디오 API 키"
        typed={typed}
        onType={setTyped}
        save={(key) => void save(key)}
        placeholder={fishAudio?.placeholder}
        issueUrl={fishAudio?.issueUrl}
      />
      {problem && (
        <p className={styles.problem} role="alert">
          {problem}
        </p>
      )}
    </>
  )
}
