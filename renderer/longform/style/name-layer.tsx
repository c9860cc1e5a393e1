import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { clampLogoWidth, maxLogoWidth, minLogoWidth } from '../../../common/longform/logo-place.ts'
import { pathBaseName } from '../../../common/path-parts.ts'
import type { Timer } from '../../../common/races.ts'
import { LedDot } from '../../kit/led-dot.tsx'
import { pageTimers } from '../../kit/page-timers.ts'
import { onLastMoment } from '../../kit/saving/last-moments.ts'
import { SaveMark } from '../../kit/saving/unsaved-work.tsx'
import { Range } from '../../style-editor/controls/range.tsx'
import { DialButton, DialRow } from './dial-row.tsx'
import styles from './longform-style-dialog.module.css'
import type { KeptProfile } from './profile-keeper.ts'
import type { SaveProfile, StyleDials } from './style-dials.ts'
import { toneOf } from './style-layers.ts'
import type { LogoTools } from './use-logo.ts'

interface NameLayerProps {
  readonly dials: StyleDials
  readonly kept: Pick<KeptProfile, 'saved' | 'isRefused'>
  readonly saveProfile: SaveProfile
  readonly logo: LogoTools
  /** Told of the name as it is typed. */
  readonly onChannelName: (name: string | null) => void
}

const statusTexts = {
  none: '아직 저장한 채널이 없어요 — 바꾸면 바로 저장돼요',
  saved: '저장돼 있어요 — 바꾸면 바로 저장돼요',
  saving: '저장하는 중…',
  pending: '입력 중 — 손을 떼면 저장돼요',
} as const

const tone = toneOf('name')

export function NameLayer({ dials, kept, saveProfile, logo, onChannelName }: NameLayerProps) {
  const { profile, save } = dials
  const names = useNames(dials, saveProfile)
  const status = names.status === 'saved' && !kept.saved ? 'none' : names.status
  const { logoPath } = profile
  const width = Math.round(clampLogoWidth(profile.logoWidth) * 100)
  return (
    <>
      <div className={styles.names}>
        <label>
          <span>채널명</span>
          <input
            value={names.channel}
            placeholder="예: 한국 사랑방"
            onChange={(event) => {
              names.type({ channel: event.target.value })
              onChannelName(event.target.value)
            }}
            {...names.leaving}
          />
          <small>캡컷·프리미어 「템플릿」 탭 재료(오른쪽 위 글자 5초, 로고 옆) · 설명글</small>
        </label>
        <label>
          <span>화자명</span>
          <input
            value={names.persona}
            placeholder="예: 미소"
            onChange={(event) => names.type({ persona: event.target.value })}
            {...names.leaving}
          />
          <small>나레이터가 자기를 부르는 이름 (비우면 채널명 그대로)</small>
        </label>
      </div>
      <p className={styles.status} role="status">
        <LedDot on={status === 'saved' && !kept.isRefused} color={tone} />
        {kept.isRefused ? <SaveMark state="refused" /> : statusTexts[status]}
      </p>
      <DialRow label="채널 로고">
        <span className={styles.file}>
          {logoPath ? pathBaseName(logoPath) : '아직 없어요 — PNG 로고 그림을 골라 주세요 (배경이 투명하면 더 좋아요)'}
        </span>
        <DialButton onClick={logo.pick}>{logoPath ? '다른 그림' : '그림 고르기'}</DialButton>
        <DialButton title="복사한 그림을 로고로 (Ctrl+V 도 돼요)" onClick={logo.paste}>
          붙여넣기
        </DialButton>
        {logoPath && (
          <>
            <DialButton disabled={logo.busy !== null} title="단색 배경을 빼서 투명하게" onClick={logo.cutOut}>
              {logo.busy === 'cutout' ? '빼는 중…' : '누끼 따기'}
            </DialButton>
            <DialButton
              disabled={logo.busy !== null}
              title="가운데를 동그랗게 잘라요 — 사람 사진을 로고로 쓸 때"
              onClick={logo.makeRound}
            >
              {logo.busy === 'circle' ? '자르는 중…' : '동그라미'}
            </DialButton>
            <DialButton onClick={logo.remove}>빼기</DialButton>
          </>
        )}
      </DialRow>
      {logoPath && (
        <DialRow
          label="크기"
          hint="위 미리보기의 로고를 마우스로 끌어 자리를 잡으세요 · 화살표 키로 조금씩 · 완성본의 「템플릿」 탭에 그 자리 그대로 들어가요(본편엔 안 얹어요 — 복사해서 쓰세요)"
        >
          <Range
            label="로고 크기"
            min={minLogoWidth * 100}
            max={maxLogoWidth * 100}
            value={width}
            tone={tone}
            onChange={(value) => save({ logoWidth: clampLogoWidth(value / 100) })}
          />
          <output>{`${width}%`}</output>
        </DialRow>
      )}
    </>
  )
}

const nameSaveDelayMs = 600

interface Names {
  readonly channel: string
  readonly persona: string
}

const same = (one: Names, other: Names) =>
  one.channel.trim() === other.channel.trim() && one.persona.trim() === other.persona.trim()

/** Names are stored once the user has stopped typing, left the field, or gone. */
function useNames({ profile }: StyleDials, saveProfile: SaveProfile) {
  const outside = { channel: profile.channelName, persona: profile.personaName }
  const [typed, setTyped] = useState<Names>(outside)
  const [status, setStatus] = useState<'saved' | 'saving' | 'pending'>('saved')
  const stored = useRef<Names>(outside)
  const latest = useRef<Names>(outside)
  const timer = useRef<Timer | null>(null)
  const { channel, persona } = outside

  useEffect(() => {
    // What this dialog stored itself comes back as an echo.
    if (same({ channel, persona }, stored.current)) return
    stored.current = { channel, persona }
    latest.current = stored.current
    setTyped(stored.current)
  }, [channel, persona])

  const flush = async () => {
    timer.current?.cancel()
    timer.current = null
    const names = latest.current
    if (same(names, stored.current)) return setStatus('saved')
    const before = stored.current
    stored.current = names
    setStatus('saving')
    try {
      await saveProfile({ channelName: names.channel.trim(), personaName: names.persona.trim() })
      setStatus((now) => (now === 'saving' ? 'saved' : now))
    } catch {
      // It is sent again by itself, or with whatever is typed next.
      if (stored.current === names) stored.current = before
      setStatus('saved')
    }
  }
  const leave = useEffectEvent(() => {
    if (timer.current) void flush()
  })
  useEffect(() => {
    const endLastMoment = onLastMoment(() => leave())
    return () => {
      endLastMoment()
      leave()
    }
  }, [])

  return {
    ...typed,
    status,
    type: (change: Partial<Names>) => {
      latest.current = { ...latest.current, ...change }
      setTyped(latest.current)
      setStatus('pending')
      timer.current?.cancel()
      timer.current = pageTimers.after(nameSaveDelayMs, () => void flush())
    },
    leaving: {
      onBlur: () => void flush(),
      onKeyDown: (event: { readonly key: string }) => {
        if (event.key === 'Enter') void flush()
      },
    },
  }
}
