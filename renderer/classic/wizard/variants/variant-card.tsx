/*
 * Draws one remake variant and exports it on demand. The card holds the state that its voice box
 * and cut table share: they receive it as props and report changes through callbacks. A click on
 * the export button gathers the forced flag, the voice and the excluded cuts as they stand and
 * passes them to finalizeVariants. While a voice is forced but not ready, that button stays
 * disabled.
 */
import { useContext, useState } from 'react'
import type { RemakeVariant } from '../../../../common/production/remake-variants.ts'
import { Button } from '../../../kit/classic/button.tsx'
import { ThemeContext } from '../../../kit/classic/theme.ts'
import { type ChosenVoice, useTtsChoice } from '../../../voice/choice/use-tts-choice.ts'
import { finalizeVariants } from '../engine/variants-run.ts'
import { formatMinSec } from '../steps/min-sec.ts'
import { useWizardRecord, useWizardRoom } from '../wizard-room.ts'
import { ForcedVoiceBox, missingKeyText } from './forced-voice-box.tsx'
import { SimilarityMetrics } from './similarity-metrics.tsx'
import styles from './variant-card.module.css'
import { VariantCutTable } from './variant-cut-table.tsx'

interface VariantCardProps {
  /**
   * Counts from zero: finalizeVariants gets it as it is, while the badge shows it plus one.
   */
  readonly index: number
  readonly variant: RemakeVariant
}

export function VariantCard({ index, variant }: VariantCardProps) {
  const { wizard, settingsOpen } = useWizardRoom()
  const geminiKey = useWizardRecord((record) => record.geminiKey).trim()
  const theme = useContext(ThemeContext)
  const [isExporting, setIsExporting] = useState(false)
  // Stays true after the first success, so a later export that fails still leaves the button
  // offering another go.
  const [wasExported, setWasExported] = useState(false)
  const [isForced, setIsForced] = useState(false)
  // Set on the first switch to forced and not reset afterwards, so useTtsChoice goes on being
  // wanted when the user switches forcing off again.
  const [wasForced, setWasForced] = useState(false)
  // Holds positions in cuts, not the numbers on screen. A toggle makes a new set, which React
  // needs to notice the change: from {2}, toggling 5 gives {2, 5}, and toggling 2 gives an empty
  // set. Switching forcing off keeps the choice for later.
  const [excluded, setExcluded] = useState<ReadonlySet<number>>(new Set())
  const [chosen, setChosen] = useState<ChosenVoice | null>(null)
  const voice = useTtsChoice({ chosen, geminiKey, settingsOpen, isWanted: wasForced })
  // An unready voice blocks the export only when forced; otherwise the variant can go out without
  // it.
  const isKeyMissing = isForced && !voice.ready
  const { cuts, metrics, one_liner } = variant

  const exportVariant = async () => {
    setIsExporting(true)
    // Empty voice and key are left out rather than sent blank. Exclusions go along only while
    // forced, sorted by number because a set keeps the order of clicks: cuts clicked as 10, then
    // 2, are sent as [2, 10].
    const isDone = await finalizeVariants(wizard, index, {
      forceAllTts: isForced,
      ttsProvider: voice.provider,
      ...(voice.voice && { ttsVoice: voice.voice }),
      ...(voice.apiKey && { ttsApiKey: voice.apiKey }),
      ...(isForced && excluded.size > 0 && { ttsExcludedCuts: [...excluded].toSorted((a, b) => a - b) }),
    })
    setIsExporting(false)
    if (isDone) setWasExported(true)
  }

  return (
    <article className={styles.card}>
      <header className={styles.head}>
        <span className={styles.number} style={{ background: theme.remixColor }}>
          {index + 1}
        </span>
        <div className={styles.words}>
          <h2>{variant.title}</h2>
          <p>{variant.concept}</p>
          <p className={styles.rationale}>{variant.rationale}</p>
          <p className={styles.facts}>
            <span>{`${variant.cut_count}컷`}</span>
            <span>{`총 ${formatMinSec(cuts.reduce((sum, { duration_sec }) => sum + duration_sec, 0))}`}</span>
          </p>
        </div>
        <div className={styles.export}>
          <Button
            kind={wasExported ? 'ghost' : 'accent'}
            size="sm"
            disabled={isExporting || isKeyMissing}
            {...(isKeyMissing && { title: missingKeyText })}
            onClick={() => void exportVariant()}
          >
            {isExporting ? '내보내는 중…' : wasExported ? '다시 내보내기' : '이 변형만 CapCut으로 내보내기'}
          </Button>
          {isKeyMissing && <small className={styles.warning}>{missingKeyText}</small>}
          {wasExported && !isKeyMissing && <small className={styles.done}>완료</small>}
        </div>
      </header>
      {metrics && <SimilarityMetrics metrics={metrics} />}
      {one_liner && (
        <p className={styles.oneLiner} style={{ borderColor: theme.remixColor }}>
          {`“${one_liner}”`}
        </p>
      )}
      <ForcedVoiceBox
        cuts={cuts}
        voice={voice}
        isForced={isForced}
        isBusy={isExporting}
        onForce={(forced) => {
          setIsForced(forced)
          if (forced) setWasForced(true)
        }}
        onChoose={setChosen}
      />
      {cuts.length > 0 && (
        <VariantCutTable
          cuts={cuts}
          isForced={isForced}
          excluded={excluded}
          onToggle={(cut) => setExcluded((before) => before.symmetricDifference(new Set([cut])))}
        />
      )}
    </article>
  )
}
