import { useRef, useState } from 'react'
import type { SavedSpeechKeys } from '../../../api-keys/speech-keys.ts'
import { classNames } from '../../../kit/class-names.ts'
import { useStore } from '../../../kit/use-store.ts'
import { findVoiceRow } from '../../../voice/catalogue/find-voice.ts'
import { useVoiceCatalog } from '../../../voice/catalogue/voice-catalog.ts'
import { parseVoiceKey } from '../../../voice/catalogue/voice-key.ts'
import type { VoiceRow } from '../../../voice/catalogue/voice-rows.ts'
import { favoriteSpeedLabel } from '../../../voice/favorites/favorite-speed.ts'
import {
  removeVoiceFavorite,
  renameVoiceFavorite,
  type VoiceFavorite,
  voiceFavorites,
} from '../../../voice/favorites/voice-favorites.ts'
import { NickField } from '../../../voice/list/nick-field.tsx'
import { FeeBadge } from '../fee-badge.tsx'
import {
  type LocalEngineState,
  type StudioTab,
  studioProviders,
  studioTabOfProvider,
  studioTabs,
} from '../studio-tabs.ts'
import styles from './dashboard.module.css'

interface DashboardProps {
  readonly keys: SavedSpeechKeys
  readonly localEngine: LocalEngineState
  /** Opens a tab, or the how-to page. */
  readonly onOpen: (id: string) => void
  /** Hands a voice with its speed to its tab. */
  readonly onOpenVoice: (tab: StudioTab, favorite: VoiceFavorite) => void
}

export function Dashboard({ keys, localEngine, onOpen, onOpenVoice }: DashboardProps) {
  return (
    <div className={styles.cards}>
      <FavoritesCard onOpen={onOpen} onOpenVoice={onOpenVoice} />
      <section className={styles.card}>
        <h2 className={styles.title}>
          🔌 목소리 서비스 <small>누르면 그 탭으로 가요</small>
        </h2>
        <ul className={styles.rows}>
          {studioTabs.map((tab) => {
            if (!tab.provider) return null
            const state = serviceState(tab, keys, localEngine)
            return (
              <li key={tab.id} className={styles.row}>
                <FeeBadge tab={tab} fixed />
                <div className={styles.words}>
                  <button
                    type="button"
                    className={styles.open}
                    title={`${tab.label} 탭으로`}
                    onClick={() => onOpen(tab.id)}
                  >
                    {tab.label}
                    {tab.badge && <span className={styles.badge}>{tab.badge}</span>}
                  </button>
                  <span className={styles.facts}>{tab.sub}</span>
                </div>
                <span className={classNames(styles.state, styles[state.look])}>{state.text}</span>
              </li>
            )
          })}
        </ul>
      </section>
    </div>
  )
}

function serviceState({ keyProvider }: StudioTab, keys: SavedSpeechKeys, localEngine: LocalEngineState) {
  if (!keyProvider) {
    if (localEngine?.available !== false) return { look: 'good', text: '● 항상 사용 가능' }
    const text = localEngine.platformUnsupported ? '○ 맥은 준비 중이에요' : '○ 엔진이 설치되지 않았어요'
    return { look: 'missing', text }
  }
  const saved = keys[keyProvider]
  if (saved === undefined) return { look: 'wait', text: '확인 중…' }
  return saved ? { look: 'good', text: '● 연결됨' } : { look: 'missing', text: '○ API 키를 넣어 주세요' }
}

function FavoritesCard({ onOpen, onOpenVoice }: Pick<DashboardProps, 'onOpen' | 'onOpenVoice'>) {
  const favorites = useStore(voiceFavorites)
  const { rows } = useVoiceCatalog(studioProviders)
  return (
    <section className={styles.card}>
      <h2 className={styles.title}>
        ⭐ 즐겨찾기 <small>누르면 그 탭에서 빠르기 고침 · ✎ 별명 붙이기</small>
      </h2>
      {favorites.length === 0 ? (
        <div className={styles.none}>
          <p>아직 없어요 — 각 서비스 탭에서 들어 보고 ★ 를 누르면 여기 담겨요.</p>
          <button type="button" className={styles.guide} onClick={() => onOpen('howto')}>
            📖 사용 방법 보기
          </button>
        </div>
      ) : (
        <ul className={styles.rows}>
          {favorites.map((favorite) => (
            <FavoriteRow key={favorite.id} favorite={favorite} rows={rows} onOpenVoice={onOpenVoice} />
          ))}
        </ul>
      )}
    </section>
  )
}

interface FavoriteRowProps extends Pick<DashboardProps, 'onOpenVoice'> {
  readonly favorite: VoiceFavorite
  readonly rows: readonly VoiceRow[]
}

function FavoriteRow({ favorite, rows, onOpenVoice }: FavoriteRowProps) {
  const [renaming, setRenaming] = useState(false)
  const renameButton = useRef<HTMLButtonElement>(null)
  const { id, key, nick, cost } = favorite
  const voice = parseVoiceKey(key)
  const provider = voice?.provider ?? ''
  const tab = studioTabOfProvider(provider)
  const costNote = cost === 'company' && (provider === 'google' ? '쇼츠 전용' : '내 키 필요')
  const facts = [
    voice && findVoiceRow(rows, voice.provider, voice.voice)?.parsed.title,
    tab?.label,
    costNote,
    favoriteSpeedLabel(favorite),
  ]
  return (
    <li className={styles.row}>
      <span className={styles.star} aria-hidden="true">
        ★
      </span>
      <div className={styles.words}>
        {renaming ? (
          <NickField
            nick={nick}
            onEnter={() => renameButton.current?.focus()}
            onLeave={(name) => {
              setRenaming(false)
              renameVoiceFavorite(id, name)
            }}
          />
        ) : tab ? (
          <button
            type="button"
            className={styles.open}
            title={`${tab.label} 탭에서 빠르기 고치기`}
            onClick={() => onOpenVoice(tab, favorite)}
          >
            {nick}
          </button>
        ) : (
          <span className={styles.nick}>{nick}</span>
        )}
        <span className={styles.facts}>{facts.filter(Boolean).join(' · ')}</span>
      </div>
      <button
        ref={renameButton}
        type="button"
        className={styles.tool}
        title="별명 바꾸기"
        aria-label={`${nick} 별명 바꾸기`}
        onClick={() => setRenaming(true)}
      >
        ✎
      </button>
      <button
        type="button"
        className={styles.tool}
        title="즐겨찾기에서 빼기"
        aria-label={`${nick} 즐겨찾기에서 빼기`}
        onClick={() => removeVoiceFavorite(id)}
      >
        ✕
      </button>
    </li>
  )
}
