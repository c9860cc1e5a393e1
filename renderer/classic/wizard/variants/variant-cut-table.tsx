/*
 * Lists the cuts of a variant as table rows, with a checkbox that decides whether a forced voice
 * speaks the cut. The table keeps no selection of its own: a row reports its click, the table adds
 * the row's position, and the owner sends back a new excluded set. Thumbnails are the exception,
 * as they hold their own state and ask the desktop for an image address only after scrolling into
 * view.
 */
import { useContext, useEffect, useRef, useState } from 'react'
import type { VariantCut } from '../../../../common/production/remake-variants.ts'
import { Badge } from '../../../kit/classic/surface.tsx'
import { ThemeContext } from '../../../kit/classic/theme.ts'
import { ModalLayer } from '../../../kit/dialogs/modal-layer.tsx'
import { useDesktop } from '../../../kit/service/desktop-context.ts'
import { useLoaded } from '../../../kit/service/use-loaded.ts'
import { formatMinSec } from '../steps/min-sec.ts'
import styles from './variant-cut-table.module.css'

/**
 * The headers after the TTS column, in the order in which VariantCutRow writes its cells; a change
 * here needs the same change there. The texts serve as React keys too, so they must differ from
 * each other.
 */
const columns = ['#', '대사', '효과자막', '시간', '화면 지시', '타임코드', '썸네일']

interface VariantCutTableProps {
  readonly cuts: readonly VariantCut[]
  /** Every line is spoken by a voice, except those of the excluded cuts. */
  readonly isForced: boolean
  /**
   * Positions in cuts, counted from zero: the row shown as 3 is excluded by 2.
   */
  readonly excluded: ReadonlySet<number>
  /**
   * Called with the position both for ticking and for unticking; the owner works out which one it
   * was.
   */
  readonly onToggle: (cut: number) => void
}

export function VariantCutTable({ cuts, isForced, excluded, onToggle }: VariantCutTableProps) {
  return (
    <div className={styles.scroller}>
      <table className={styles.table}>
        <thead>
          <tr>
            <th title="TTS 합성 사용 여부 (모든 대사 TTS 로 켜진 경우만 적용)">TTS</th>
            {columns.map((column) => (
              <th key={column}>{column}</th>
            ))}
          </tr>
        </thead>
        <tbody>
          {cuts.map((cut, index) => (
            <VariantCutRow
              // biome-ignore lint/suspicious/noArrayIndexKey: a cut is its place in the variant
              key={index}
              index={index}
              cut={cut}
              isForced={isForced}
              isExcluded={excluded.has(index)}
              onToggleTts={() => onToggle(index)}
            />
          ))}
        </tbody>
      </table>
    </div>
  )
}

interface VariantCutRowProps {
  readonly index: number
  readonly cut: VariantCut
  readonly isForced: boolean
  readonly isExcluded: boolean
  readonly onToggleTts: () => void
}

/**
 * The box is ticked when the cut is not excluded. Without forcing it is disabled but still shows
 * the stored choice, and the row gets its excluded style only when both flags hold.
 */
function VariantCutRow({ index, cut, isForced, isExcluded, onToggleTts }: VariantCutRowProps) {
  // Used as the tooltip only while forced; otherwise the tooltip says what to switch on first.
  const spoken = isExcluded ? 'TTS 합성 안 함 (원본 오디오 유지)' : 'TTS 합성'
  return (
    <tr className={isForced && isExcluded ? styles.excluded : undefined}>
      <td>
        <input
          type="checkbox"
          checked={!isExcluded}
          disabled={!isForced}
          title={isForced ? spoken : '모든 대사 TTS 로 를 켜야 사용 가능'}
          aria-label={`컷 ${index + 1} TTS`}
          onChange={onToggleTts}
        />
      </td>
      <td>{index + 1}</td>
      <td className={styles.dialogue}>
        <VariantCutModeBadge mode={cut.mode} isForced={isForced && !isExcluded} />
        {cut.dialogue || <span className={styles.muted}>—</span>}
      </td>
      <td>{cut.effect_subtitle || '—'}</td>
      <td className={styles.seconds}>{`${cut.duration_sec.toFixed(1)}s`}</td>
      <td className={styles.direction}>{cut.screen_direction || '—'}</td>
      <td className={styles.code}>{`${formatMinSec(cut.source_start_sec)}–${formatMinSec(cut.source_end_sec)}`}</td>
      <td>
        <KeyframeThumbnail path={cut.keyframe_path} name={`컷 ${index + 1} 장면`} />
      </td>
    </tr>
  )
}

/**
 * The caller passes isForced for this cut, with its exclusion already taken into account. Forcing
 * wins over the mode: a cut of mode A shows 더빙 when forced, and 무음 again once it is excluded. A
 * mode other than N or A falls through to 원본.
 */
function VariantCutModeBadge({ mode, isForced }: { readonly mode: VariantCut['mode']; readonly isForced: boolean }) {
  const theme = useContext(ThemeContext)
  if (isForced || mode === 'N') return <Badge color={theme.curateColor}>더빙</Badge>
  return mode === 'A' ? <Badge color={theme.muted}>무음</Badge> : <Badge color={theme.remixColor}>원본</Badge>
}

/** Asked for once its row comes into view: an analysis may have hundreds. */
function KeyframeThumbnail({ path, name }: { readonly path: string | null; readonly name: string }) {
  // The span is drawn even without an image, since the observer needs an element to watch.
  const place = useRef<HTMLSpanElement>(null)
  const [isSeen, setIsSeen] = useState(false)
  // Without a path there is nothing to watch. A new path replaces the observer, and unmounting
  // disconnects it.
  useEffect(() => {
    if (!place.current || !path) return undefined
    const watcher = new IntersectionObserver((entries) => {
      // One call may bring several entries, so a single visible one is enough. Nothing sets this
      // back to false, so a thumbnail stays when its row scrolls away.
      if (entries.some(({ isIntersecting }) => isIntersecting)) setIsSeen(true)
    })
    watcher.observe(place.current)
    return () => watcher.disconnect()
  }, [path])
  return (
    <span ref={place} className={styles.thumbnail}>
      {isSeen && path && <Keyframe path={path} name={name} />}
    </span>
  )
}

function Keyframe({ path, name }: { readonly path: string; readonly name: string }) {
  const desktop = useDesktop()
  const address = useLoaded(() => desktop.getKeyframeUrl(path), path)
  const [isLarge, setIsLarge] = useState(false)
  // Until there is an address, neither the button nor the large view is drawn, and the thumbnail's
  // span stays empty.
  if (!address) return null
  return (
    <>
      <button type="button" title="클릭해서 크게 보기" onClick={() => setIsLarge(true)}>
        <img src={address} alt={name} />
      </button>
      {isLarge && (
        <ModalLayer label={name} backdropClassName={styles.backdrop} onClose={() => setIsLarge(false)}>
          <img className={styles.large} src={address} alt={name} />
        </ModalLayer>
      )}
    </>
  )
}
