import { useEffect, useState } from 'react'
import { type SpeechKeyId, useSavedSpeechKeys } from '../../api-keys/speech-keys.ts'
import { preferences } from '../../kit/saving/preferences.ts'
import { useDesktop } from '../../kit/service/desktop-context.ts'
import { useLoaded } from '../../kit/service/use-loaded.ts'
import { type VoiceFavorite, voiceFavorites } from '../../voice/favorites/voice-favorites.ts'
import { Dashboard } from './dashboard/dashboard.tsx'
import { HowTo } from './dashboard/how-to.tsx'
import { KeyPanel } from './keys/key-panel.tsx'
import { ReadinessStrip } from './keys/readiness-strip.tsx'
import styles from './recording-studio.module.css'
import { type StudioFocus, type StudioTab, studioTab } from './studio-tabs.ts'
import { TabStrip } from './tab-strip.tsx'
import { editScript } from './workshop/recording/recordings.ts'
import { giveFirstParagraph } from './workshop/script/script.ts'
import { StudioWorkshop } from './workshop/workshop.tsx'

const studioHowToSeenKey = 'kestrelby:studio-howto-seen'

/** Who has stars knows the studio already; everybody else is shown around once. */
function openingTab(): string {
  const isNew = voiceFavorites.get().length === 0 && preferences.read(studioHowToSeenKey) !== '1'
  return isNew ? 'howto' : 'dash'
}

/**
 * The recording studio: the voices of every speech engine in one place, to hear, to tune, to star for the production
 * desks, and to record a script with, paragraph by paragraph.
 */
export function RecordingStudio({ onGoClass }: { readonly onGoClass: () => void }) {
  const desktop = useDesktop()
  const [current, setCurrent] = useState(openingTab)
  const [focus, setFocus] = useState<StudioFocus | null>(null)
  const [isManagingKey, setIsManagingKey] = useState(false)
  const [keys, setKeySaved] = useSavedSpeechKeys()
  /** How often a service got a new key: whatever was said of the old one goes with it. */
  const [renewals, setRenewals] = useState<Readonly<Partial<Record<SpeechKeyId, number>>>>({})
  const status = useLoaded(() => desktop.ttsLocalStatus(), '')
  const localEngine = status && { available: status.engine, platformUnsupported: status.platform_unsupported }
  useEffect(() => {
    if (current === 'howto') preferences.write(studioHowToSeenKey, '1')
  }, [current])

  const show = (id: string) => {
    setCurrent(id)
    setIsManagingKey(false)
  }
  const open = (id: string) => {
    setFocus(null)
    show(id)
  }
  const openVoice = ({ id }: StudioTab, { key, tune }: VoiceFavorite) => {
    editScript(id, giveFirstParagraph(key))
    setFocus({ tab: id, speed: tune.speed, n: (focus?.n ?? 0) + 1 })
    show(id)
  }

  const service = (tab: StudioTab) => {
    const { id, keyProvider } = tab
    const saved = keyProvider ? keys[keyProvider] : undefined
    const renewal = (keyProvider && renewals[keyProvider]) ?? 0
    if (keyProvider && (saved === false || isManagingKey)) {
      return (
        <KeyPanel
          key={`${id}:${renewal}`}
          tab={tab}
          provider={keyProvider}
          connected={saved === true}
          onChanged={(isSaved) => {
            setKeySaved(keyProvider, isSaved)
            setIsManagingKey(false)
          }}
          onGoClass={onGoClass}
          onBack={isManagingKey ? () => setIsManagingKey(false) : null}
        />
      )
    }
    const own = focus?.tab === id ? focus : null
    return (
      <StudioWorkshop
        key={`${id}:${own?.n ?? 0}:${renewal}`}
        tab={tab}
        focusSpeed={own?.speed ?? null}
        localEngine={localEngine}
        onManageKey={keyProvider ? () => setIsManagingKey(true) : null}
      />
    )
  }
  return (
    <div className={styles.studio}>
      <ReadinessStrip
        keys={keys}
        onSaved={(id) => {
          setKeySaved(id, true)
          setRenewals((all) => ({ ...all, [id]: (all[id] ?? 0) + 1 }))
        }}
      />
      <div className={styles.box}>
        <TabStrip
          current={current}
          isReady={({ keyProvider }) => (keyProvider ? keys[keyProvider] === true : localEngine?.available !== false)}
          onOpen={open}
        />
        <div className={styles.content}>
          {current === 'howto' && <HowTo onOpen={open} />}
          {current === 'dash' && (
            <Dashboard keys={keys} localEngine={localEngine} onOpen={open} onOpenVoice={openVoice} />
          )}
          {current !== 'howto' && current !== 'dash' && service(studioTab(current))}
        </div>
      </div>
    </div>
  )
}
