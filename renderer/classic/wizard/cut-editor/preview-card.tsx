/*
 * Shows the selected cut as layers: the source's thumbnail at the back, then the cut's frame, then
 * the short's preview video, with the narration as a caption. The selection comes from the
 * editor's store and is passed on to the player, which does the seeking and stopping; whether it
 * plays comes back through the player's own store and sets the button.
 */
import { useEffect } from 'react'
import { classNames } from '../../../kit/class-names.ts'
import { Icon, iconPaths } from '../../../kit/icon.tsx'
import { LoadedPicture } from '../../../kit/loaded-picture.tsx'
import { useStore } from '../../../kit/use-store.ts'
import { thumbnailUrlFromLink } from '../engine/history-texts.ts'
import { useWizardRecord } from '../wizard-room.ts'
import { type CutEditor, frameOf, selectedCut, videoOf } from './cut-editor.ts'
import type { CutPlayer } from './cut-player.ts'
import styles from './preview-card.module.css'
import { useAddress } from './use-address.ts'

interface PreviewCardProps {
  readonly editor: CutEditor
  readonly player: CutPlayer
}

/** The selected cut as the short will show it. */
export function PreviewCard({ editor, player }: PreviewCardProps) {
  const sourceUrl = useWizardRecord((record) => record.sourceUrl)
  const current = useStore(editor.store, (record) => record.current)
  const cut = useStore(editor.store, selectedCut)
  const isPlaying = useStore(player.isPlaying)
  // With a free narration or nothing selected there is no cut, and so no frame to ask for.
  const frame = useAddress(editor.addresses, cut && frameOf(editor, current, cut))
  const video = useAddress(editor.addresses, videoOf(editor, current))
  // Taken out as plain numbers for the effect below. Typing a narration makes a new cut object
  // with the same times, and depending on the object would seek the video back with every letter.
  const start = cut?.proxy_start_sec
  const end = cut?.proxy_end_sec
  useEffect(() => {
    // Null lifts the limits, so the video plays past the ends of cuts while no cut is selected.
    player.show(start === undefined || end === undefined ? null : { proxy_start_sec: start, proxy_end_sec: end })
  }, [player, start, end])
  const backdrop = thumbnailUrlFromLink(sourceUrl.trim())
  const name = isPlaying ? '일시정지' : '재생'
  return (
    <div className={styles.preview}>
      {backdrop && <LoadedPicture src={backdrop} alt="원본 영상 썸네일" />}
      {frame.address && <LoadedPicture src={frame.address} alt="선택된 컷의 장면" />}
      {/* biome-ignore lint/a11y/useMediaCaption: the film's own sound, which the editor shows as text */}
      {video.address && <video key={video.address} ref={player.attach} src={video.address} playsInline />}
      <span className={styles.shade} />
      {frame.isLoading && <span className={styles.loading}>불러오는 중…</span>}
      <button
        type="button"
        className={classNames(styles.play, isPlaying && styles.playing)}
        aria-label={name}
        disabled={!video.address}
        onClick={() => player.toggle()}
      >
        <Icon path={isPlaying ? iconPaths.pause : iconPaths.play} size={26} strokeWidth={2} />
      </button>
      {cut?.user_text && <p className={styles.caption}>{cut.user_text}</p>}
    </div>
  )
}
