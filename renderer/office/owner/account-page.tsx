import type { CSSProperties } from 'react'
import { accountScopeId } from '../../../common/account/account-scope.ts'
import { Button } from '../../kit/button.tsx'
import { TextField } from '../../kit/fields/text-field.tsx'
import { PanelCard } from '../../kit/panel-card.tsx'
import { changeForm, formTaken, useUnfinishedForm } from '../../kit/saving/unfinished-form.ts'
import { officeTagline } from '../../kit/texts/company-name.ts'
import { ProfileImageEditor } from '../../shell/profile/profile-image-editor.tsx'
import { changedTexts, useCompanyProfile } from '../../shell/profile/use-company-profile.ts'
import { signOut } from '../actions/sign-out.ts'
import { useOfficeRoom } from '../shell/office-room.ts'
import { roleBadges } from '../sidebar/role-badges.ts'
import {
  clampOwnerTitle,
  defaultOwnerTitle,
  ownerTitleMaxLength,
  ownerTitleSuggestions,
  writeOwnerTitle,
} from '../sidebar/stored-owner-title.ts'
import { DeskLayout } from '../workspace-layout.tsx'
import styles from './account-page.module.css'

/** The owner's own page: who they are, and what their company is called. */
export default function AccountPage() {
  const { session, replaceSession, ownerTitle, setOwnerTitle, context } = useOfficeRoom()
  const profile = useCompanyProfile(session, replaceSession)
  const { nickname, companyName, companySlogan, busy, message, error } = profile
  const { title = ownerTitle } = useUnfinishedForm(titlePlace)

  const changes = changedTexts(profile, session)
  const textsChanged = Object.keys(changes).length > 0
  const titleChanged = clampOwnerTitle(title) !== ownerTitle.trim()
  const canSave = (textsChanged || titleChanged) && !busy
  const save = () => {
    if (!canSave) return
    if (titleChanged) {
      const clamped = clampOwnerTitle(title)
      writeOwnerTitle(accountScopeId(session), clamped)
      setOwnerTitle(clamped || defaultOwnerTitle)
      formTaken(titlePlace, { title })
    }
    if (textsChanged) void profile.apply(changes)
  }

  return (
    <DeskLayout>
      <div className={styles.page}>
        <PanelCard title="👤 대표 프로필">
          <div className={styles.identity}>
            <ProfileImageEditor kind="avatar" session={session} profile={profile} />
            <div className={styles.field}>
              <span className={styles.label}>대표 이름</span>
              <TextField
                label="대표 이름"
                value={nickname}
                onChange={(text) => profile.edit('nickname', text)}
                onEnter={save}
                placeholder="대표님 이름"
                disabled={busy}
              />
            </div>
          </div>
        </PanelCard>
        <PanelCard title="🏢 회사 정보">
          <div className={styles.identity}>
            <ProfileImageEditor kind="logo" session={session} profile={profile} />
            <div className={styles.field}>
              <span className={styles.label}>회사 이름</span>
              <TextField
                label="회사 이름"
                value={companyName}
                onChange={(text) => profile.edit('companyName', text)}
                onEnter={save}
                placeholder="Tallowin"
                disabled={busy}
              />
            </div>
          </div>
        </PanelCard>
        <div className={styles.wide}>
          <PanelCard title="🏆 내 칭호" hint={`왼쪽 이름 아래 · ${ownerTitleMaxLength}자까지 · 이 컴퓨터에만`}>
            <div className={styles.line}>
              <TextField
                label="내 칭호"
                value={title}
                onChange={setTitle}
                onEnter={save}
                placeholder={defaultOwnerTitle}
              />
            </div>
            <div className={styles.suggestions}>
              {ownerTitleSuggestions.map((suggestion) => (
                <button
                  key={suggestion}
                  type="button"
                  className={styles.suggestion}
                  aria-pressed={suggestion === clampOwnerTitle(title)}
                  onClick={() => setTitle(suggestion)}
                >
                  {suggestion}
                </button>
              ))}
            </div>
          </PanelCard>
        </div>
        <div className={styles.wide}>
          <PanelCard title="💬 헤더 문구" hint="상단 회사명 옆 · 모든 기기에 적용">
            <div className={styles.line}>
              <TextField
                label="헤더 문구"
                value={companySlogan}
                onChange={(text) => profile.edit('companySlogan', text)}
                onEnter={save}
                placeholder={officeTagline}
              />
            </div>
            <div className={styles.saving}>
              {canSave && <span className={styles.changed}>바뀐 내용 있음</span>}
              <Button look="main" onClick={save} disabled={!canSave}>
                {busy ? '저장 중…' : '저장'}
              </Button>
            </div>
          </PanelCard>
        </div>
        <p className={styles.message} data-failed={error ? '' : undefined} role="status">
          {error ?? message}
        </p>
        <section className={styles.account} aria-label="계정">
          <div className={styles.badges}>
            <RoleBadges />
          </div>
          <dl className={styles.row}>
            <dt>이메일</dt>
            <dd title={session.email}>{session.email}</dd>
          </dl>
          <div className={styles.leave}>
            <Button look="quiet" onClick={() => void signOut(context)}>
              로그아웃
            </Button>
          </div>
        </section>
      </div>
    </DeskLayout>
  )
}

const titlePlace = { desk: 'company', field: 'title' }

function setTitle(text: string): void {
  // A blank at the end may be the one between two words.
  changeForm(titlePlace, { title: [...text.normalize('NFC').trimStart()].slice(0, ownerTitleMaxLength).join('') })
}

function RoleBadges() {
  const { session } = useOfficeRoom()
  const badges = roleBadges(session.roles ?? null, session.badges)
  if (badges.length === 0) return <span className={styles.plainBadge}>대표</span>
  return badges.map(({ key, label, icon, isEmoji, pageColor }) => {
    const color: CSSProperties = { '--badge-color': pageColor }
    return (
      <span key={key} className={styles.badge} style={color} title={`${label} 뱃지`}>
        {isEmoji ? <span aria-hidden="true">{icon}</span> : <span className={styles.dot} />}
        {label}
      </span>
    )
  })
}
