import { useEffect, useState } from 'react'
import { defaultCloneVoiceId, type LongformProfile } from '../../../common/longform/longform-profile.ts'
import { apiKeyIssuers } from '../../api-keys/key-issuers.ts'
import type { StoredKey } from '../../api-keys/use-stored-key.ts'
import { appEvents, fireAppEvent } from '../../kit/app-events.ts'
import { Button } from '../../kit/classic/button.tsx'
import { Field, Switch, TextInput } from '../../kit/classic/form.tsx'
import { useFlashText } from '../../kit/notices/flash-text.ts'
import { changeForm, type FormTexts, formTaken, useUnfinishedForm } from '../../kit/saving/unfinished-form.ts'
import { useDesktop } from '../../kit/service/desktop-context.ts'
import { failureSentence } from '../../kit/texts/task-errors.ts'
import { useStore } from '../../kit/use-store.ts'
import { profileKeepers } from '../../longform/style/profile-keeper.ts'
import { voiceSettingOf } from '../../longform/style/voice-choice.ts'
import { matchVoiceId } from '../../voice/catalogue/find-voice.ts'
import { useNarratorVoices } from '../../voice/catalogue/narrator-voices.ts'
import styles from './settings-sections.module.css'
import { StoredKeyField } from './stored-key-field.tsx'

const anthropicKey: StoredKey = {
  kind: 'anthropic',
  read: (desktop) => desktop.getAnthropicApiKey(),
  write: (desktop, key) => desktop.setAnthropicApiKey(key),
}

const keeper = profileKeepers.marlo
const flashMs = 2_000

/** What was typed and not saved is there again when the dialog is. */
const typedPlace = { desk: 'marlo', field: 'channel' }

type Choices = Partial<Pick<LongformProfile, 'voiceId' | 'voiceProvider' | 'bgm'>>

/** The channel for which the longform PD works. */
export function LongformChannelSection() {
  const desktop = useDesktop()
  const { profile } = useStore(keeper.store)
  const voices = useNarratorVoices()
  const typed = useUnfinishedForm(typedPlace)
  const [choices, setChoices] = useState<Choices>({})
  const [problem, setProblem] = useState<string | null>(null)
  const [flash, flashText] = useFlashText()
  useEffect(() => void keeper.load(desktop), [desktop])

  const type = (change: FormTexts) => changeForm(typedPlace, change)
  const choose = (change: Choices) => setChoices((now) => ({ ...now, ...change }))
  const edited = { ...profile, ...typed, ...choices }
  const known = voices.loaded ? matchVoiceId(voices.rows, edited.voiceId) : edited.voiceId
  // Earlier versions stored the id without the label that it now carries.
  const shown = { ...edited, voiceId: known ?? edited.voiceId }
  const changed = JSON.stringify(shown) !== JSON.stringify(profile)

  const save = async () => {
    setProblem(null)
    const voice = shown.voiceId.trim()
      ? { voiceId: shown.voiceId.trim() }
      : { voiceId: defaultCloneVoiceId, voiceProvider: 'local' }
    try {
      await keeper.save(desktop, {
        ...choices,
        ...voice,
        channelName: shown.channelName.trim(),
        personaName: shown.personaName.trim(),
        contactEmail: shown.contactEmail.trim(),
      })
    } catch (failure) {
      setProblem(failureSentence(failure, 'company', '저장에 실패했어요. 다시 시도해 주세요.'))
      return
    }
    formTaken(typedPlace, typed)
    setChoices((now) => (now === choices ? {} : now))
    fireAppEvent(appEvents.longformProfileChanged)
    flashText.flash('저장됐어요', flashMs)
  }

  return (
    <div className={styles.form}>
      <StoredKeyField
        label="Anthropic API 키 (대본 집필용)"
        name="클로드 API 키"
        stored={anthropicKey}
        issuer={apiKeyIssuers.anthropic}
        canClear={false}
      />
      <p className={styles.note}>
        Marlo PD 가 영상을 보고 대본을 쓸 때 이 키로 작업해요. 비용은 대표님 계정으로 직접 나가고, 앱은 키를 서버로
        보내지 않아요.
      </p>
      <Field label="채널명" hint="영상 로고 자막에 들어가요">
        <TextInput
          value={shown.channelName}
          onChange={(channelName) => type({ channelName })}
          placeholder="예: 세계는 지금 한국"
        />
      </Field>
      <Field label="화자명 (페르소나)" hint="담당자·나레이터 이름">
        <TextInput
          value={shown.personaName}
          onChange={(personaName) => type({ personaName })}
          placeholder="예: Marlo"
        />
      </Field>
      <div className={styles.field}>
        <p className={styles.label}>
          목소리
          <span className={styles.note}>
            {' · 무료 목소리는 키 없이 내 PC에서 — 피시오디오 API 키를 넣으면 유료 목소리도 열려요'}
          </span>
        </p>
        <div className={styles.voices}>
          {voices.visibleRows.map((row) => (
            <button
              key={`${row.provider} ${row.id}`}
              type="button"
              className={styles.voice}
              aria-pressed={row.id === shown.voiceId}
              onClick={() => choose(voiceSettingOf(row))}
            >
              <b>{row.parsed.title}</b>
              {row.parsed.code && row.parsed.code !== row.parsed.title && <span>{row.parsed.code}</span>}
              <span className={row.cost === 'byok' ? undefined : styles.free}>{row.providerChip}</span>
            </button>
          ))}
        </div>
        {voices.loaded && edited.voiceId !== '' && known === null && (
          <p className={styles.note}>
            {`예전에 고른 목소리는 더 쓸 수 없어요 (${edited.voiceId}) — 위에서 다시 골라 주세요.`}
          </p>
        )}
      </div>
      <Field label="문의 이메일" hint="설명글 출처·삭제 요청 안내에 들어가요">
        <TextInput
          type="email"
          value={shown.contactEmail}
          onChange={(contactEmail) => type({ contactEmail })}
          placeholder="contact@example.com"
        />
      </Field>
      <div className={styles.line}>
        <Switch on={shown.bgm} onChange={(bgm) => choose({ bgm })} label="배경음 넣기" />
        <span className={styles.label}>
          배경음(BGM) 넣기 <span className={styles.note}>· 배경음 기능은 준비 중이에요</span>
        </span>
      </div>
      <div className={styles.line}>
        <Button kind="secondary" size="sm" disabled={!changed} onClick={() => void save()}>
          저장
        </Button>
        <span className={styles.flash} role="status">
          {flash}
        </span>
      </div>
      {problem && (
        <p className={styles.failure} role="alert">
          {problem}
        </p>
      )}
    </div>
  )
}
