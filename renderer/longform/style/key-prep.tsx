import { type ReactNode, useState } from 'react'
import type { SavedKeyKind } from '../../../common/settings/saved-keys.ts'
import { KeyForm } from '../../api-keys/key-form.tsx'
import { RequiredChip } from '../../api-keys/required-chip.tsx'
import { TtsKeyRows } from '../../api-keys/speech-key-rows.tsx'
import type { SavedSpeechKeys, SpeechKeyId } from '../../api-keys/speech-keys.ts'
import { lockedKeyText } from '../../api-keys/use-stored-key.ts'
import { appEvents, fireAppEvent } from '../../kit/app-events.ts'
import { StepDot } from '../../kit/desk-steps.tsx'
import { HintRow, NoteBox } from '../../kit/notices/note-box.tsx'
import { useDesktop } from '../../kit/service/desktop-context.ts'
import { useLoaded } from '../../kit/service/use-loaded.ts'
import styles from './key-prep.module.css'

interface KeyPrepProps {
  readonly title: string
  readonly note: ReactNode
  /** Name of the key that writes the scripts. */
  readonly keyName: string
  readonly keyLabel: string
  readonly placeholder: string
  readonly issueUrl: string
  readonly keyKind: SavedKeyKind
  /** Null while nobody knows. */
  readonly hasKey: boolean | null
  readonly saveKey: (key: string) => Promise<void>
  /** What is wrong with a typed key, and with the stored one. */
  readonly problemOf: (typed: string) => string | null
  readonly speechPlaces: string
  readonly savedKeys: SavedSpeechKeys
  readonly onSaved: (id: SpeechKeyId, saved: boolean) => void
  readonly say: (text: string) => void
  /** Closes the dialog around it. */
  readonly onLeave: () => void
}

/** Where a desk's keys are registered: the one that writes its scripts, and those of paid voices. */
export function KeyPrep(props: KeyPrepProps) {
  const { keyName, keyLabel, hasKey, saveKey, problemOf, say } = props
  const [typed, setTyped] = useState('')
  const [isReplacing, setIsReplacing] = useState(false)
  const isDone = hasKey === true && !isReplacing
  const desktop = useDesktop()
  // A key behind a closed keychain is not gone.
  const isLocked = useLoaded(() => desktop.isSavedKeyLocked(props.keyKind), `${props.keyKind} ${hasKey}`)
  const typedKey = typed.trim()
  const lockedText = typedKey === '' && hasKey === false && isLocked ? lockedKeyText : null
  const problem = isDone ? null : (problemOf(typedKey) ?? lockedText)
  const save = async (key: string) => {
    if (problemOf(key) !== null) return
    try {
      await saveKey(key)
      setTyped('')
      setIsReplacing(false)
      say('키 저장됐어요')
    } catch {
      say('저장에 실패했어요. 다시 시도해 주세요.')
    }
  }
  return (
    <div className={styles.prep}>
      <NoteBox title={props.title} note={props.note} big>
        <div className={styles.row}>
          <StepDot number={1} state={isDone ? 'passed' : 'current'} />
          <b>{keyName}</b>
          <RequiredChip required />
          {hasKey === null ? (
            <span className={styles.quiet}>확인 중…</span>
          ) : isDone ? (
            <span className={styles.done}>
              등록됨 · 대본 생성에 사용
              <button type="button" className={styles.link} onClick={() => setIsReplacing(true)}>
                키 다시 등록
              </button>
            </span>
          ) : (
            <>
              <span className={styles.missing}>대본을 쓰는 키예요 — 없으면 시작할 수 없어요</span>
              <KeyForm
                label={keyLabel}
                typed={typed}
                onType={setTyped}
                save={(key) => void save(key)}
                placeholder={props.placeholder}
                issueUrl={props.issueUrl}
              />
            </>
          )}
        </div>
        {problem && (
          <p className={styles.problem} role="alert">
            {`✗ ${problem}`}
          </p>
        )}
      </NoteBox>
      <NoteBox
        title="🔊 TTS(AI 목소리) 추가"
        note={
          <>
            무료 목소리(TLW TTS)는 키 없이 바로 돼요. 더 다양한 유료 목소리를 쓰려면 <b>그 서비스의 API 키</b>를
            등록해요(선택). {props.speechPlaces}
          </>
        }
      >
        <TtsKeyRows savedKeys={props.savedKeys} onSaved={props.onSaved} onFlash={say} />
      </NoteBox>
      <HintRow
        text="키 등록 방법을 모르겠으면 TLW클래스의 영상 안내를 보세요."
        label="▶ TLW클래스 가이드 보기"
        onClick={() => {
          props.onLeave()
          fireAppEvent(appEvents.openClass)
        }}
      />
    </div>
  )
}
