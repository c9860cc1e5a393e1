import { type ReactNode, useState } from 'react'
import { classNames } from '../../kit/class-names.ts'
import { useFlashText } from '../../kit/notices/flash-text.ts'
import { LayeredDialog, usePastedPicture } from '../../style-editor/layered-dialog.tsx'
import { CurrentStylePanel } from './current-style-panel.tsx'
import { EditorLayer } from './editor-layer.tsx'
import { BridgeLayer, FrameLayer } from './frame-layers.tsx'
import styles from './longform-style-dialog.module.css'
import { NameLayer } from './name-layer.tsx'
import type { KeptProfile } from './profile-keeper.ts'
import type { SaveProfile, StyleDials } from './style-dials.ts'
import { type StyleLayerId, styleLayers } from './style-layers.ts'
import { StylePreview } from './style-preview.tsx'
import { SubtitleLayer } from './subtitle-layer.tsx'
import { useLogo } from './use-logo.ts'
import { VoiceLayer } from './voice-layer.tsx'

export interface StylePrep {
  readonly node: ReactNode
  readonly summary: string
  readonly ok: boolean
}

interface LongformStyleDialogProps {
  readonly who: string
  readonly kept: KeptProfile
  readonly saveProfile: SaveProfile
  readonly voiceList: ReactNode
  /** The chosen voice with its service. */
  readonly voiceLabel: string | null
  readonly note: string | null
  readonly onClose: () => void
  readonly prep: StylePrep
  readonly initialLayer: StyleLayerId
}

const noteMs = 4_000
const seen: readonly StyleLayerId[] = ['name', 'sub', 'frame', 'bumper']

/** How long videos look and sound. Nothing has to be saved: whatever is chosen counts from the next production on. */
export function LongformStyleDialog(props: LongformStyleDialogProps) {
  const { who, kept, saveProfile, voiceLabel, prep, onClose } = props
  const { profile } = kept
  const [selected, setSelected] = useState<StyleLayerId>(props.initialLayer)
  const [typedName, setTypedName] = useState<string | null>(null)
  const [note, notes] = useFlashText()
  const say = (text: string) => notes.flash(text, noteMs)
  const dials: StyleDials = {
    profile,
    say,
    save: (patch, done) => {
      // The change stays on screen; the next one stores it along.
      saveProfile(patch).then(
        () => done && say(done),
        () => undefined,
      )
    },
  }
  const logo = useLogo(dials, saveProfile)
  usePastedPicture(() => {
    setSelected('name')
    logo.paste()
  })
  const layers = styleLayers(profile, voiceLabel, prep)
  const layer = layers.find(({ id }) => id === selected) ?? layers[0]
  if (!layer) return null
  const hasPreview = seen.includes(layer.id)
  return (
    <LayeredDialog
      title={who}
      layers={layers}
      selected={layer.id}
      onSelect={(id) => setSelected(layers.find((one) => one.id === id)?.id ?? selected)}
      onClose={onClose}
    >
      <div className={styles.panel} style={{ '--tone': layer.tone }}>
        {hasPreview && (
          <div className={styles.monitor}>
            <StylePreview
              profile={profile}
              channelName={typedName ?? profile.channelName}
              showsFrame={layer.id === 'frame'}
              onLogo={(logoPos) => dials.save({ logoPos })}
            />
            <CurrentStylePanel profile={profile} voiceLabel={voiceLabel} />
          </div>
        )}
        <section
          key={layer.id}
          className={classNames(styles.dials, layer.id === 'voice' && styles.voice)}
          aria-label={layer.title}
        >
          {layer.id === 'prep' && prep.node}
          {layer.id === 'voice' && <VoiceLayer dials={dials} voiceList={props.voiceList} onClose={onClose} />}
          {layer.id === 'name' && (
            <NameLayer dials={dials} kept={kept} saveProfile={saveProfile} logo={logo} onChannelName={setTypedName} />
          )}
          {layer.id === 'sub' && <SubtitleLayer dials={dials} />}
          {layer.id === 'frame' && <FrameLayer dials={dials} />}
          {layer.id === 'bumper' && <BridgeLayer dials={dials} />}
          {layer.id === 'edit' && <EditorLayer dials={dials} />}
          <p className={styles.note} role="status">
            {note ?? props.note}
          </p>
        </section>
      </div>
    </LayeredDialog>
  )
}
