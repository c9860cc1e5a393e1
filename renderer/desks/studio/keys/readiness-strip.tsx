import { useState } from 'react'
import { ApiKeyInput } from '../../../api-keys/api-key-input.tsx'
import { keySaveProblem, type SpeechKeyId, saveApiKey } from '../../../api-keys/key-access.ts'
import type { SavedSpeechKeys } from '../../../api-keys/speech-keys.ts'
import { Button } from '../../../kit/button.tsx'
import { classNames } from '../../../kit/class-names.ts'
import { useFlashText } from '../../../kit/notices/flash-text.ts'
import { useDesktop } from '../../../kit/service/desktop-context.ts'
import { openLink } from '../../../kit/service/open-link.ts'
import { FeeChip } from '../fee-badge.tsx'
import { type StudioTab, studioTabs } from '../studio-tabs.ts'
import styles from './readiness-strip.module.css'

interface ReadinessStripProps {
  readonly keys: SavedSpeechKeys
  readonly onSaved: (id: SpeechKeyId) => void
}

const savedNoteMs = 3_000

const hostedTabs = studioTabs.flatMap((tab) => (tab.keyProvider ? [{ tab, id: tab.keyProvider }] : []))

/** Says that one can begin, and takes keys for those who want more voices. */
export function ReadinessStrip({ keys, onSaved }: ReadinessStripProps) {
  const [isOpen, setIsOpen] = useState(false)
  const [saved, savedNote] = useFlashText()
  const [again, setAgain] = useState<SpeechKeyId | null>(null)
  const [typed, setTyped] = useState<Readonly<Partial<Record<SpeechKeyId, string>>>>({})
  const typeKey = (id: SpeechKeyId, key: string) => setTyped((all) => ({ ...all, [id]: key }))

  if (!isOpen) {
    return (
      <button type="button" className={styles.summary} aria-expanded={false} onClick={() => setIsOpen(true)}>
        <strong>✓ 녹음 준비 완료</strong>
        <span className={styles.line}>{summaryOf(keys)}</span>
        <span className={styles.toggle}>펼치기 ⌄</span>
      </button>
    )
  }
  return (
    <section className={styles.panel}>
      <header className={styles.head}>
        <strong>✓ 녹음 준비 완료 — 한 번만 넣으면 계속 쓰여요</strong>
        {saved && (
          <span className={styles.saved} role="status">
            {saved}
          </span>
        )}
        <button type="button" className={styles.fold} aria-expanded onClick={() => setIsOpen(false)}>
          접기 ⌃
        </button>
      </header>
      <ul className={styles.rows}>
        <li className={styles.row}>
          <ReadinessMark ready />
          <span className={classNames(styles.name, styles.ready)}>TLW 보이스</span>
          <FeeChip fee="무료" />
          <span className={classNames(styles.tag, styles.usual)}>기본</span>
          <span className={styles.sub}>우리 소속 성우라 키 없이 바로 써요</span>
          <span className={styles.good}>바로 됨 ✓</span>
        </li>
        {hostedTabs.map(({ tab, id }) => (
          <KeyRow
            key={id}
            tab={tab}
            id={id}
            isSaved={keys[id]}
            isAgain={again === id}
            typed={typed[id] ?? ''}
            onType={(key) => typeKey(id, key)}
            onAgain={() => {
              setAgain(id)
              savedNote.clear()
            }}
            onCancel={() => {
              setAgain(null)
              typeKey(id, '')
            }}
            onSaved={(sent) => {
              onSaved(id)
              // Another key may have been typed meanwhile.
              setTyped((all) => (all[id]?.trim() === sent ? { ...all, [id]: '' } : all))
              setAgain(null)
              savedNote.flash(`${tab.label} 키 저장됐어요`, savedNoteMs)
            }}
          />
        ))}
      </ul>
      <p className={styles.foot}>
        💡 <b>키 등록은 선택이에요</b> — 자체 TLW 보이스가 있어서 하나도 안 넣으셔도 영상은 다 만들어져요. 나만의 다양한
        목소리를 쓰고 싶을 때만 그 회사 키를 넣어서 쓰시면 됩니다 😊
      </p>
    </section>
  )
}

function summaryOf(keys: SavedSpeechKeys): string {
  const states = hostedTabs.map(({ id }) => keys[id])
  if (states.includes(undefined)) return '내 키를 확인하는 중이에요…'
  return states.includes(true)
    ? 'TLW 보이스는 자체 개발한 무료 AI 툴입니다.'
    : 'TLW 보이스로 바로 녹음돼요 — 키는 선택이에요'
}

function ReadinessMark({ ready }: { readonly ready: boolean }) {
  return (
    <span className={classNames(styles.mark, ready && styles.on)} aria-hidden="true">
      {ready ? '✓' : '·'}
    </span>
  )
}

interface KeyRowProps {
  readonly tab: StudioTab
  readonly id: SpeechKeyId
  /** Unknown while the keys are being looked up. */
  readonly isSaved: boolean | undefined
  /** The stored key is to be replaced. */
  readonly isAgain: boolean
  readonly typed: string
  readonly onType: (key: string) => void
  readonly onAgain: () => void
  readonly onCancel: () => void
  readonly onSaved: (key: string) => void
}

function KeyRow({ tab, id, isSaved, isAgain, typed, onType, onAgain, onCancel, onSaved }: KeyRowProps) {
  const desktop = useDesktop()
  const [failure, setFailure] = useState<string | null>(null)
  const { label, fee, sub, issueUrl } = tab
  const name = `${label} API 키`
  const save = async () => {
    const key = typed.trim()
    if (!key) return
    setFailure(null)
    try {
      await saveApiKey(desktop, id, key)
    } catch (error) {
      setFailure(keySaveProblem(error))
      return
    }
    onSaved(key)
  }
  return (
    <li className={styles.row}>
      <ReadinessMark ready={isSaved === true} />
      <span className={classNames(styles.name, isSaved && styles.ready)}>{name}</span>
      <FeeChip fee={fee} />
      <span className={styles.tag}>선택</span>
      <span className={styles.sub}>{sub}</span>
      {isSaved === undefined && <span className={styles.wait}>확인 중…</span>}
      {isSaved && !isAgain && (
        <>
          <span className={styles.good}>등록됨 ✓</span>
          <button type="button" className={styles.link} aria-label={`${label} 키 다시 등록`} onClick={onAgain}>
            키 다시 등록
          </button>
        </>
      )}
      {(isSaved === false || isAgain) && (
        <div className={styles.form}>
          <ApiKeyInput value={typed} onChange={onType} label={name} height={30} />
          <Button look="tiny" label={`${label} 키 저장`} onClick={() => void save()}>
            저장
          </Button>
          {issueUrl && (
            <button type="button" className={styles.link} onClick={() => openLink(desktop, issueUrl)}>
              키 받으러 가기 ↗
            </button>
          )}
          {isAgain && (
            <button type="button" className={styles.link} onClick={onCancel}>
              취소
            </button>
          )}
          {failure && (
            <p className={styles.failure} role="alert">
              {failure}
            </p>
          )}
        </div>
      )}
    </li>
  )
}
