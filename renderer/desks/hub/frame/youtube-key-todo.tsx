import { useState } from 'react'
import { KeyForm } from '../../../api-keys/key-form.tsx'
import { apiKeyIssuers } from '../../../api-keys/key-issuers.ts'
import { useFlashText } from '../../../kit/notices/flash-text.ts'
import { ignoreFailure, useDesktop } from '../../../kit/service/desktop-context.ts'
import { useLoaded } from '../../../kit/service/use-loaded.ts'
import { forgetProblems } from '../registration/registration-state.ts'
import { type Hub, useHub, useHubRecord } from '../state/hub.ts'
import { refreshHubData } from '../state/hub-videos.ts'
import controls from './hub-controls.module.css'
import styles from './youtube-key-todo.module.css'

const noteMs = 1_800
const { issueUrl, placeholder } = apiKeyIssuers.youtube

/** Channels that were due while there was no key would else wait for the next round. */
function collectWithKey(hub: Hub): void {
  // A registration may have failed for want of it.
  forgetProblems(hub)
  ignoreFailure(hub.office.bridge.monitorNudgeNow(hub.store.get().account.owner))
  void refreshHubData(hub, { inBackground: true })
}

/** Channels can only be read with a key of the user's own: the card asks for it until there is one. */
export function YoutubeKeyTodoCard({ onOpenSettings }: { readonly onOpenSettings: () => void }) {
  const hub = useHub()
  const desktop = useDesktop()
  const stored = useLoaded(
    () =>
      desktop.getYoutubeDataApiKey().then(
        (key) => ({ hasKey: Boolean(key) }),
        () => ({ hasKey: false }),
      ),
    'youtube',
  )
  const isCollecting = useHubRecord(({ collector }) => collector?.pauseReason !== 'no_key')
  const [isSaved, setIsSaved] = useState(false)
  const [chosenOpen, setChosenOpen] = useState<boolean | null>(null)
  const [typed, setTyped] = useState('')
  const [note, notes] = useFlashText()
  if (!stored) return null
  // One that the platform no longer takes is as good as none.
  const hadKey = stored.hasKey && isCollecting
  const hasKey = isSaved || hadKey
  const save = async (key: string) => {
    try {
      await desktop.setYoutubeDataApiKey(key)
      setIsSaved(true)
      setTyped('')
      collectWithKey(hub)
      notes.flash('저장됐어요', noteMs)
    } catch {
      notes.flash('저장에 실패했어요. 다시 시도해 주세요.', noteMs)
    }
  }
  if (!(chosenOpen ?? !hadKey)) {
    return (
      <button type="button" className={styles.done} aria-expanded={false} onClick={() => setChosenOpen(true)}>
        <b>✓ 채널 불러올 준비 완료</b>
        <span>유튜브 데이터 API 키가 등록돼 바로 채널을 불러올 수 있어요</span>
        <span className={styles.more}>할 일 보기 ⌄</span>
      </button>
    )
  }
  return (
    <section className={styles.card}>
      <div className={controls.row}>
        <h2 className={styles.title}>📋 시작하기 전에 · 할 일 — 한 번만 넣으면 계속 쓰여요</h2>
        <span className={styles.note} role="status">
          {note}
        </span>
        {hasKey && (
          <button type="button" className={controls.link} aria-expanded onClick={() => setChosenOpen(false)}>
            접기 ⌃
          </button>
        )}
      </div>
      <div className={styles.step}>
        <span className={styles.badge}>{hasKey ? '✓' : '1'}</span>
        <span className={styles.words}>
          <b>유튜브 데이터 API 키</b>
          <small>채널을 불러오려면 필요해요</small>
        </span>
        {hasKey ? (
          <b className={styles.good}>등록됨 ✓</b>
        ) : (
          <div className={styles.form}>
            <KeyForm
              label="유튜브 API 키"
              typed={typed}
              onType={setTyped}
              save={(key) => void save(key)}
              placeholder={placeholder}
              issueUrl={issueUrl}
            />
          </div>
        )}
      </div>
      {hasKey ? (
        <p className={controls.note}>
          다 됐어요! 이제 관심 채널만 등록하면 제가 24시간 지켜보다 알아서 영상을 모아둘게요 😊
        </p>
      ) : (
        <p className={controls.note}>
          🔑 <b>API 키가 뭔지 모르시겠으면 「Hadric 개발자」에게 문의하세요</b> — 발급부터 등록까지 안내해 드려요. 키는{' '}
          <button type="button" className={controls.link} onClick={onOpenSettings}>
            Hadric 개발자 화면
          </button>
          에서도 넣을 수 있어요.
        </p>
      )}
    </section>
  )
}
