import { useState } from 'react'
import { Button } from '../../../../kit/button.tsx'
import { classNames } from '../../../../kit/class-names.ts'
import { useUnfinishedText } from '../../../../kit/saving/unfinished-texts.ts'
import { useDesktop } from '../../../../kit/service/desktop-context.ts'
import { openLink } from '../../../../kit/service/open-link.ts'
import { useStore } from '../../../../kit/use-store.ts'
import type { AccountAnswer } from '../../check-account.ts'
import { type AccountVoices, pastedVoice } from './account-voices.ts'
import styles from './picked-voice-panel.module.css'
import { pickedVoiceTexts } from './picked-voice-texts.ts'
import { maxPickedVoices, type PickedVoiceProvider } from './picked-voices.ts'

interface PickedVoicePanelProps {
  readonly voices: AccountVoices
  readonly provider: PickedVoiceProvider
  readonly account: AccountAnswer | null
}

/** Adds voices that the user has found on the service's web site. */
export function PickedVoicePanel({ voices, provider, account }: PickedVoicePanelProps) {
  const desktop = useDesktop()
  const [isOpen, setIsOpen] = useState(false)
  const place = pastedVoice(provider)
  const { text: pasted, type } = useUnfinishedText(place.desk, place.field)
  const { picked, missing, message } = useStore(voices.state)
  const texts = pickedVoiceTexts[provider]
  const canAdd = pasted.trim() !== ''
  const add = () => {
    if (canAdd) voices.add(pasted)
  }
  return (
    <section className={styles.panel}>
      <button type="button" className={styles.head} aria-expanded={isOpen} onClick={() => setIsOpen(!isOpen)}>
        <span>{`${texts.title} ${isOpen ? '▴' : '▾'}`}</span>
        <span className={styles.count}>{`${picked.length}/${maxPickedVoices}`}</span>
      </button>
      {provider === 'elevenlabs' && isFreePlan(account) && (
        <p className={styles.warning}>
          ⚠ 무료 플랜은 라이브러리 목소리로 듣거나 녹음할 수 없어요 — 종량제(Pay as you go)를 켜거나 유료 플랜이면 돼요.
        </p>
      )}
      {isOpen && (
        <>
          <div className={styles.row}>
            <input
              className={styles.input}
              value={pasted}
              placeholder={texts.placeholder}
              aria-label={texts.inputLabel}
              spellCheck={false}
              onChange={(event) => type(event.target.value)}
              onKeyDown={(event) => {
                if (event.key === 'Enter' && !event.nativeEvent.isComposing) add()
              }}
            />
            <Button look="tiny" disabled={!canAdd} onClick={add}>
              추가
            </Button>
            <Button look="tiny" onClick={() => openLink(desktop, texts.url)}>
              {texts.open}
            </Button>
          </div>
          <p>{texts.howTo}</p>
          {texts.caution && <p>{texts.caution}</p>}
        </>
      )}
      {message && (
        <p className={classNames(message.ok ? styles.good : styles.bad)} role="status">
          {message.text}
        </p>
      )}
      {missing.length > 0 && (
        <p className={styles.row}>
          {`고른 목소리 ${missing.length}개를 지금 불러오지 못했어요 — ${texts.gone}`}
          <Button look="tiny" onClick={() => voices.removeMissing()}>
            목록에서 빼기
          </Button>
        </p>
      )}
    </section>
  )
}

/** What isn't said counts as paid. */
function isFreePlan(account: AccountAnswer | null): boolean {
  return account?.ok === true && (account.plan.toLowerCase() === 'free' || account.status.startsWith('free'))
}
