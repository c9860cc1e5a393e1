import { type ReactNode, useEffect, useRef } from 'react'
import { isLegacyGeminiKey, legacyGeminiKeyMessage } from '../../api-keys/gemini-key-format.ts'
import { apiKeyIssuers } from '../../api-keys/key-issuers.ts'
import type { StoredKey } from '../../api-keys/use-stored-key.ts'
import { classNames } from '../../kit/class-names.ts'
import { darkTheme, ThemeContext } from '../../kit/classic/theme.ts'
import { accentStyle } from '../../kit/team-accents.ts'
import { LongformChannelSection } from './longform-channel-section.tsx'
import { ProfileSettingsSection } from './profile-settings-section.tsx'
import type { SettingsModalProps } from './settings-modal.tsx'
import styles from './settings-sections.module.css'
import { StoredKeyField } from './stored-key-field.tsx'

/** The key of everything that looks at pictures and films; the longform desks have one of their own. */
const generalGeminiKey: StoredKey = {
  kind: 'gemini',
  read: (desktop) => desktop.getGeminiApiKey(),
  write: (desktop, key) => desktop.setGeminiApiKey(key),
  checkedAs: 'gemini',
}
const youtubeKey: StoredKey = {
  kind: 'youtube',
  read: (desktop) => desktop.getYoutubeDataApiKey(),
  write: (desktop, key) => desktop.setYoutubeDataApiKey(key),
  checkedAs: 'youtube',
}
const speechKey = (id: 'typecast' | 'fishaudio'): StoredKey => ({
  kind: `tts-${id}`,
  read: (desktop) => desktop.getTtsApiKey(id),
  write: (desktop, key) => desktop.setTtsApiKey(id, key),
})
const ttsKeyFields = [
  { id: 'typecast', label: 'Typecast', stored: speechKey('typecast') },
  { id: 'fishaudio', label: 'Fish Audio', stored: speechKey('fishaudio') },
] as const

type SettingsSectionsProps = Pick<SettingsModalProps, 'session' | 'onSessionChange' | 'highlightKey'>

/** Made anew with each opening, so what is shown is what is stored. */
export default function SettingsSections({ session, onSessionChange, highlightKey }: SettingsSectionsProps) {
  return (
    <ThemeContext value={darkTheme}>
      <div className={styles.sections} style={accentStyle(darkTheme.accent, darkTheme.accentText)}>
        {session.status === 'valid' && (
          <SettingsSection title="프로필">
            <ProfileSettingsSection session={session} onSessionChange={onSessionChange} />
          </SettingsSection>
        )}
        <SettingsSection title="Gemini API 키" highlighted={highlightKey === 'gemini'}>
          <p className={styles.text}>
            여기에 한 번 저장하면 다음 실행에도 자동으로 불러와져요. AI 자막 추천 · 음성 생성에 사용돼요.
          </p>
          <StoredKeyField
            label="키"
            name="제미나이 API 키"
            stored={generalGeminiKey}
            issuer={apiKeyIssuers.gemini}
            problemOf={(typed) => (isLegacyGeminiKey(typed) ? legacyGeminiKeyMessage : null)}
          />
        </SettingsSection>
        <SettingsSection title="YouTube Data API 키 (선택)" highlighted={highlightKey === 'youtube'}>
          <p className={styles.text}>댓글 분석 축을 활성화하려면 입력하세요. 없어도 4축으로 동작해요.</p>
          <StoredKeyField label="키" name="유튜브 API 키" stored={youtubeKey} issuer={apiKeyIssuers.youtube} />
        </SettingsSection>
        <SettingsSection title="음성 생성(TTS) API 키">
          <p className={styles.text}>
            자막을 음성으로 만들 때 쓰는 키예요. 사용할 제공자만 채워도 돼요. 한 번 저장하면 다음 실행에도 자동으로
            불러와져요.
          </p>
          {ttsKeyFields.map(({ id, label, stored }) => (
            <Highlight key={id} on={highlightKey === id}>
              <StoredKeyField label={label} name="목소리 API 키" stored={stored} issuer={apiKeyIssuers[id]} />
            </Highlight>
          ))}
        </SettingsSection>
        <SettingsSection title="Marlo PD 채널 설정" highlighted={highlightKey === 'longform'}>
          <p className={styles.text}>
            롱폼 해외반응 영상에 들어갈 채널 정보예요. 목소리·채널명·문의 이메일을 채워야 Marlo PD 에게 제작을 맡길 수
            있어요. 한 번 저장하면 다음 영상에도 자동으로 적용돼요.
          </p>
          <LongformChannelSection />
        </SettingsSection>
      </div>
    </ThemeContext>
  )
}

interface SettingsSectionProps {
  readonly title: string
  readonly highlighted?: boolean
  readonly children: ReactNode
}

function SettingsSection({ title, highlighted = false, children }: SettingsSectionProps) {
  return (
    <Highlight on={highlighted}>
      <section className={styles.section} aria-label={title}>
        <h3 className={styles.title}>{title}</h3>
        {children}
      </section>
    </Highlight>
  )
}

/** Brings the place that the user was sent to into sight. */
function Highlight({ on, children }: { readonly on: boolean; readonly children: ReactNode }) {
  const place = useRef<HTMLDivElement>(null)
  useEffect(() => {
    if (on) place.current?.scrollIntoView({ behavior: 'smooth', block: 'center' })
  }, [on])
  return (
    <div ref={place} className={classNames(on && styles.highlighted)}>
      {children}
    </div>
  )
}
