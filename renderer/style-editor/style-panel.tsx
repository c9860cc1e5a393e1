import type { SavedSpeechKeys, SpeechKeyId } from '../api-keys/speech-keys.ts'
import { classNames } from '../kit/class-names.ts'
import type { CompanyVoiceCatalog } from '../voice/catalogue/company-voices.ts'
import { StylePanelContext } from './controls/panel-tone.ts'
import { partTones, type StyleLayer, type StylePart } from './layers.ts'
import { StylePreview } from './preview/style-preview.tsx'
import { CaptionSection } from './sections/caption-section.tsx'
import { DeliverSection } from './sections/deliver-section.tsx'
import { FrameSection } from './sections/frame-section.tsx'
import { LetterboxSection } from './sections/letterbox-section.tsx'
import { LogoSection } from './sections/logo-section.tsx'
import { PrepSection } from './sections/prep-section.tsx'
import { SfxSection } from './sections/sfx-section.tsx'
import { ScreenTextSection, SubtitleSection, TitleSection } from './sections/text-sections.tsx'
import { VoiceSection } from './sections/voice-section.tsx'
import type { StyleDesk } from './style-desk.ts'
import styles from './style-panel.module.css'

export interface StylePanelProps {
  readonly layer: StyleLayer
  readonly desk: StyleDesk
  readonly voices: CompanyVoiceCatalog
  readonly savedKeys: SavedSpeechKeys
  readonly onSaved: (id: SpeechKeyId, saved: boolean) => void
  readonly onOpenClass: () => void
  readonly onClose: () => void
}

/** Layers that can't be seen in a picture. */
const unseen: readonly StyleLayer['id'][] = ['prep', 'voice', 'deliver', 'sfx']

export function StylePanel(props: StylePanelProps) {
  const { layer, desk } = props
  return (
    <div className={styles.panel}>
      {!unseen.includes(layer.id) && (
        <div className={styles.preview}>
          <StylePreview desk={desk} layer={layer} />
        </div>
      )}
      <section className={styles.controls} aria-label={layer.title}>
        {layer.parts.map((part) => (
          <StylePanelContext key={part} value={{ tone: partTones[part] }}>
            <div className={classNames(styles.part, part === 'voice' && styles.list)}>
              <Part {...props} part={part} />
            </div>
          </StylePanelContext>
        ))}
      </section>
    </div>
  )
}

function Part({ part, desk, ...props }: StylePanelProps & { readonly part: StylePart }) {
  switch (part) {
    case 'prep':
      return <PrepSection {...props} member={desk.member} />
    case 'voice':
      return <VoiceSection desk={desk} voices={props.voices} />
    case 'screen':
      return <LetterboxSection desk={desk} />
    case 'frame':
      return <FrameSection desk={desk} />
    case 'title':
      return <TitleSection desk={desk} />
    case 'mid':
      return <SubtitleSection desk={desk} />
    case 'screenText':
      return <ScreenTextSection desk={desk} />
    case 'bottom':
      return <CaptionSection desk={desk} />
    case 'logo':
      return <LogoSection desk={desk} onClose={props.onClose} />
    case 'sfx':
      return <SfxSection desk={desk} />
    case 'deliver':
      return <DeliverSection desk={desk} />
  }
}
