import type { AccountSession } from '../../../common/account/account-session.ts'
import { Button } from '../../kit/classic/button.tsx'
import { Field, TextInput } from '../../kit/classic/form.tsx'
import { Card } from '../../kit/classic/surface.tsx'
import { darkTheme } from '../../kit/classic/theme.ts'
import { officeTagline } from '../../kit/texts/company-name.ts'
import { ProfileImageEditor } from '../profile/profile-image-editor.tsx'
import { useCompanyProfile } from '../profile/use-company-profile.ts'
import styles from './settings-sections.module.css'

interface ProfileSettingsSectionProps {
  readonly session: AccountSession
  readonly onSessionChange: (session: AccountSession) => void
}

const pictures = [
  ['avatar', '대표 이미지'],
  ['logo', '회사 이미지'],
] as const
const fields = [
  { name: 'nickname', label: '닉네임', hint: '사용자 정보에 표시', placeholder: '닉네임' },
  { name: 'companyName', label: '회사명', hint: '앱 상단에 표시 — 비우면 Tallowin', placeholder: 'Tallowin' },
  {
    name: 'companySlogan',
    label: '회사 슬로건',
    hint: '회사명 옆 안내 문구 — 비우면 기본 문구',
    placeholder: officeTagline,
  },
] as const

/** The company's names and pictures. */
export function ProfileSettingsSection({ session, onSessionChange }: ProfileSettingsSectionProps) {
  const profile = useCompanyProfile(session, onSessionChange)
  const { busy } = profile
  const save = () => profile.apply(Object.fromEntries(fields.map(({ name }) => [name, profile[name].trim()])))
  return (
    <Card padding={16}>
      <div className={styles.form}>
        <div className={styles.pictures}>
          {pictures.map(([kind, caption]) => (
            <figure key={kind} className={styles.picture}>
              <ProfileImageEditor
                kind={kind}
                session={session}
                profile={profile}
                fallbackBackground={darkTheme.border}
                fallbackColor={darkTheme.text}
              />
              <figcaption>{caption}</figcaption>
            </figure>
          ))}
        </div>
        {fields.map(({ name, label, hint, placeholder }) => (
          <Field key={name} label={label} hint={hint}>
            <TextInput
              value={profile[name]}
              onChange={(text) => profile.edit(name, text)}
              placeholder={placeholder}
              disabled={busy}
            />
          </Field>
        ))}
        <div className={styles.line}>
          <Button kind="secondary" size="sm" disabled={busy} onClick={() => void save()}>
            저장
          </Button>
          <span className={styles.flash} role="status">
            {profile.message}
          </span>
        </div>
        {profile.error && (
          <p className={styles.failure} role="alert">
            {profile.error}
          </p>
        )}
      </div>
    </Card>
  )
}
