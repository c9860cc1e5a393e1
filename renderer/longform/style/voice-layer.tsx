import { type ReactNode, useState } from 'react'
import { isAdministrator } from '../../../common/account/permissions.ts'
import { appEvents, fireAppEvent } from '../../kit/app-events.ts'
import { Button } from '../../kit/button.tsx'
import { preferences } from '../../kit/saving/preferences.ts'
import { useStore } from '../../kit/use-store.ts'
import { useOfficeRoom } from '../../office/shell/office-room.ts'
import { voiceFavorites } from '../../voice/favorites/voice-favorites.ts'
import { Choices, DialButton, DialRow } from './dial-row.tsx'
import styles from './longform-style-dialog.module.css'
import type { StyleDials } from './style-dials.ts'

interface VoiceLayerProps {
  readonly dials: StyleDials
  readonly voiceList: ReactNode
  readonly onClose: () => void
}

const voiceGuideDismissedKey = 'kestrelby:voice-guide-dismissed'

export function VoiceLayer({ dials: { profile, save }, voiceList, onClose }: VoiceLayerProps) {
  const { session } = useOfficeRoom()
  const hasFavorites = useStore(voiceFavorites).length > 0
  const [isDismissed, setIsDismissed] = useState(() => preferences.read(voiceGuideDismissedKey) === '1')
  const [isPreviewed, setIsPreviewed] = useState(false)
  const dismiss = () => {
    setIsPreviewed(false)
    if (isPreviewed) return
    preferences.write(voiceGuideDismissedKey, '1')
    setIsDismissed(true)
  }
  const openStudio = () => {
    onClose()
    fireAppEvent(appEvents.openStudio)
  }
  return (
    <>
      {(isPreviewed || (!hasFavorites && !isDismissed)) && <VoiceGuide onOpenStudio={openStudio} onDismiss={dismiss} />}
      {voiceList}
      <DialRow label="원본 육성 소리" hint="원본 육성이 작으면 나레이션 크기까지 키워요(최대 +12dB) · 다음 제작부터">
        <Choices
          options={[
            ['match', '나레이션에 맞춤'],
            ['keep', '그대로'],
          ]}
          current={profile.voiceLevelAuto === false ? 'keep' : 'match'}
          onChoose={(choice) =>
            choice === 'keep'
              ? save({ voiceLevelAuto: false }, '원본 육성 소리를 그대로 둬요')
              : save({ voiceLevelAuto: null }, '원본 육성 소리를 나레이션 크기에 맞춰요')
          }
        />
      </DialRow>
      {isAdministrator(session) && !isPreviewed && hasFavorites && (
        <DialButton
          title="별이 하나도 없는 처음 온 사람에게 뜨는 안내 카드를 지금 띄워 봐요(관리자만 보이는 단추)"
          onClick={() => setIsPreviewed(true)}
        >
          관리자 · 첫 방문 안내 미리 보기
        </DialButton>
      )}
    </>
  )
}

interface VoiceGuideProps {
  readonly onOpenStudio: () => void
  readonly onDismiss: () => void
}

/** For whoever has no voice of their own yet: two ways, both good. */
function VoiceGuide({ onOpenStudio, onDismiss }: VoiceGuideProps) {
  return (
    <section className={styles.guide}>
      <header>
        <b>👋 아직 담아 둔 목소리가 없어요</b>
        <span>어느 길로 가도 돼요 — 둘 중 하나를 고르세요</span>
        <Button look="tiny" onClick={onDismiss}>
          이 안내 그만 보기
        </Button>
      </header>
      <div className={styles.ways}>
        <article>
          <b>🎙 녹음실에서 들어 보고 ⭐ 담기</b>
          <p>
            유료 목소리(피시오디오·일레븐랩스 등)까지 수십 개를 듣고 속도를 맞춘 뒤 ⭐ 를 누르면, 여기 맨 위 「내
            즐겨찾기」에 바로 떠요. 유료 서비스의 API 키도 녹음실에서 넣어요.
          </p>
          <Button look="tiny" onClick={onOpenStudio}>
            녹음실 열기
          </Button>
        </article>
        <article>
          <b>🆓 그냥 TLW보이스로 시작</b>
          <p>
            키도 즐겨찾기도 없이 지금 바로 만들어요. 아래 TLW보이스(무료)로 나가고, 내 PC에서 소리를 만들어서 제작
            시간이 더 걸릴 수 있어요.
          </p>
          <Button look="tiny" onClick={onDismiss}>
            TLW보이스로 시작
          </Button>
        </article>
      </div>
    </section>
  )
}
