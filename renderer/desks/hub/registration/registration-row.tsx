/*
 * Draws the row for registering a channel, with its problems and the day's count beneath. Typing
 * goes into the shared registration state and the folder choice into the hub record;
 * `registerChannel` reads both from there, so the button and the Enter key pass it nothing but the
 * hub.
 */
import type { ReactNode } from 'react'
import { withDirectionParticle } from '../../../../common/korean-particles.ts'
import { refreshMinutes } from '../../../../common/monitor/monitor-texts.ts'
import { Button } from '../../../kit/button.tsx'
import { classNames } from '../../../kit/class-names.ts'
import { TextField } from '../../../kit/fields/text-field.tsx'
import { categoryView } from '../folders/folder-choice.ts'
import { useHub, useHubRecord } from '../state/hub.ts'
import { canEditHub } from '../state/hub-record.ts'
import { registerInto } from '../state/stored-choices.ts'
import { registerChannel } from './register-channel.ts'
import styles from './registration-row.module.css'
import { typeLink, useRegistration } from './registration-state.ts'

/** More registrations on one day use up what the platform answers. */
const dailyAddWarning = 200

/** Puts a channel under watch by its link. What the caller adds stands at the end of the row. */
export function RegistrationRow({ children }: { readonly children?: ReactNode }) {
  const hub = useHub()
  const isEditable = useHubRecord(canEditHub)
  // `problem` comes from registering, `settingsProblem` from saving labels, memos and languages,
  // and both can show at once. While busy only the button is disabled: the next link can be typed
  // already, and Enter does nothing because `registerChannel` checks `isBusy` itself.
  const { link, isBusy, problem, settingsProblem } = useRegistration()
  const register = () => void registerChannel(hub)
  return (
    <div className={styles.registration}>
      <div className={styles.row}>
        <div className={styles.link}>
          <TextField
            value={link}
            label="채널 주소"
            placeholder="채널 주소·@핸들·영상 링크 붙여넣기 (이름만 쓰면 못 찾아요)"
            disabled={!isEditable}
            onChange={(text) => typeLink(hub, text)}
            onEnter={register}
          />
        </div>
        <FolderOfNewChannels isEditable={isEditable} />
        <Button look="panel" disabled={isBusy || !link.trim() || !isEditable} onClick={register}>
          {isBusy ? '등록 중…' : '＋ 등록'}
        </Button>
        {children}
      </div>
      {[problem, settingsProblem].filter(Boolean).map((text) => (
        <p key={text} className={styles.problem} role="alert">
          {text}
        </p>
      ))}
      <RegistrationsToday />
    </div>
  )
}

/** On a category's tab the channel goes to the tab's own folders. */
function FolderOfNewChannels({ isEditable }: { readonly isEditable: boolean }) {
  const hub = useHub()
  const place = useHubRecord((record) => record.place)
  const folders = useHubRecord((record) => record.hub.folders)
  const chosen = useHubRecord((record) => record.registrationFolder)
  // Comes after the hooks, which have to run in the same order on every render. `registerChannel`
  // ignores `registrationFolder` on such a tab, so a choice here would have no effect.
  if (place?.category) return null
  return (
    <select
      className={styles.select}
      value={chosen}
      title="어느 폴더로 등록할지 지정"
      aria-label="어느 폴더로 등록할지 지정"
      disabled={!isEditable}
      onChange={(event) => registerInto(hub, event.target.value)}
    >
      <option value="">미분류로</option>
      {folders.map(({ id, name }) => (
        <option key={id} value={id}>
          {withDirectionParticle(name.trim())}
        </option>
      ))}
    </select>
  )
}

function RegistrationsToday() {
  const today = useHubRecord((record) => record.registrationsToday)
  const inReach = useHubRecord((record) => categoryView(record).channels.length)
  // The interval is worked out from all channels, not just the tab's: with 10 on this tab and 80
  // in all, `refreshMinutes` gets 80.
  const all = useHubRecord((record) => record.channels.length)
  const isCounted = useHubRecord((record) => record.known.channels && record.accepted !== null)
  // The warning starts at the 200th registration itself, not after it.
  const isMuch = today >= dailyAddWarning
  // The plain line names channel figures, so it waits until they are known; the warning needs only
  // the day's count. With 3 registrations and the channels still unread nothing shows, with 200
  // the warning does.
  if (today === 0 || (!isCounted && !isMuch)) return null
  return (
    <p className={classNames(styles.today, isMuch && styles.warning)}>
      {isMuch
        ? `⚠ 오늘 ${today}개 등록 — 하루 ${dailyAddWarning}개를 넘었어요. 등록 1개당 유튜브 조회권 1개를 쓰는데 하루 1만 개까지라, 여기서 더 넣으면 다른 기능이 오늘 안 돌 수 있어요. 내일 이어서 넣는 게 안전해요.`
        : `오늘 ${today}개 등록 · 이 탭 채널 ${inReach}개 → 새 영상 확인은 약 ${refreshMinutes(all)}분마다 (채널이 늘면 느려지는 대신 차단 위험은 안 커져요)`}
    </p>
  )
}
