import type { AccountSession } from '../../../common/account/account-session.ts'
import { Button } from '../../kit/classic/button.tsx'
import { Field, TextInput } from '../../kit/classic/form.tsx'
import { Card } from '../../kit/classic/surface.tsx'
import { darkTheme } from '../../kit/classic/theme.ts'
import { officeTagline } from '../../kit/company-name.ts'
import { ProfileImageEditor } from '../profile/profile-image-editor.tsx'
import { useCompanyProfile } from '../profile/use-company-profile.ts'
import styles from './settings-sections.module.css'

interface ProfileSettingsSectionProps {
  readonly session: AccountSession
  readonly onSessionChange: (session: AccountSession) => void
}

/** The company's names and pictures. */
export function ProfileSettingsSection({ session, onSessionChange }: ProfileSettingsSectionProps) {
  const profile = useCompanyProfile(session, onSessionChange)
  const { nickname, companyName, companySlogan, busy } = profile
  const [initial = '대'] = nickname.trim() || session.email
  const save = () =>
    profile.apply({
      nickname: nickname.trim(),
      companyName: companyName.trim(),
      companySlogan: companySlogan.trim(),
    })
  return (
    <Card padding={16}>
      <div className={styles.form}>
        <div className={styles.pictures}>
          <figure className={styles.picture}>
            <ProfileImageEditor
              kind="avatar"
              url={session.profile.avatar_url}
              fallback={initial.toUpperCase()}
              fallbackBackground={darkTheme.border}
              fallbackColor={darkTheme.text}
              busy={busy}
              onChange={() => void profile.pickAndUpload('avatar')}
              onRemove={() => profile.removeImage('avatar')}
            />
            <figcaption>대표 이미지</figcaption>
          </figure>
          <figure className={styles.picture}>
            <ProfileImageEditor
              kind="logo"
              url={session.profile.logo_url}
              companyName={companyName}
              busy={busy}
              onChange={() => void profile.pickAndUpload('logo')}
              onRemove={() => profile.removeImage('logo')}
            />
            <figcaption>회사 이미지</figcaption>
          </figure>
        </div>
        <Field label="닉네임" hint="사용자 정보에 표시">
          <TextInput
            value={nickname}
            onChange={(text) => profile.edit('nickname', text)}
            placeholder="닉네임"
            disabled={busy}
          />
        </Field>
        <Field label="회사명" hint="앱 상단에 표시 — 비우면 Tallowin">
          <TextInput
            value={companyName}
            onChange={(text) => profile.edit('companyName', text)}
            placeholder="Tallowin"
            disabled={busy}
          />
        </Field>
        <Field label="회사 슬로건" hint="회사명 옆 안내 문구 — 비우면 기본 문구">
          <TextInput
            value={companySlogan}
            onChange={(text) => profile.edit('companySlogan', text)}
            placeholder={officeTagline}
            disabled={busy}
          />
        </Field>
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
