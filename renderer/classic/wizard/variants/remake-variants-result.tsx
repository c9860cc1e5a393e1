/*
 * Lays out a finished analysis: signals that were missing, the script panel, title proposals and
 * one card per variant, followed by the export of them all. Everything but the progress line is
 * drawn from the record's produce, and only while its kind is 'modeCAnalyzed'. Exporting all hands
 * the wizard over to the engine, whose progress comes back through the record to the line at the
 * bottom. Sections whose lists are empty are left out.
 */
import { useState } from 'react'
import { Button } from '../../../kit/classic/button.tsx'
import { PageTitle, Paragraph } from '../../../kit/classic/surface.tsx'
import { copyText } from '../../../kit/clipboard.ts'
import { Icon, iconPaths } from '../../../kit/icon.tsx'
import { finalizeVariants } from '../engine/variants-run.ts'
import { showWork } from '../engine/wizard-context.ts'
import { useWizardRecord, useWizardRoom } from '../wizard-room.ts'
import styles from './remake-variants-result.module.css'
import { SubtitleRemakePanel } from './subtitle-remake-panel.tsx'
import { VariantCard } from './variant-card.tsx'

/**
 * Keyed by the names in failed_axes; an axis without a label is shown under its own name.
 */
const analysisAxisLabels: Readonly<Record<string, string>> = {
  subtitles: '자막',
  audio: '오디오',
  rhythm: '리듬',
  comments: '댓글',
  keyframes: '키프레임',
}

/** Several new shorts out of one, each to be exported for itself or all together. */
export default function RemakeVariantsResult() {
  const { wizard } = useWizardRoom()
  const produce = useWizardRecord((record) => record.produce)
  const [isExportingAll, setIsExportingAll] = useState(false)
  // Stands below the hooks because React needs the same hooks on every render. It also narrows
  // produce, without which the analysis could not be read from it.
  if (produce.kind !== 'modeCAnalyzed') return null
  // The segments are only a starting point for the panel, which prefers texts kept under the same
  // analysis_id from an earlier visit.
  const { analysis_id, variants, failed_axes, remake_segments, titles } = produce.analysis
  // The flag is set before the export starts, so that both buttons are disabled and a second click
  // cannot start it again.
  const exportAll = () => {
    setIsExportingAll(true)
    void finalizeVariants(wizard)
  }
  // The warning joins the labels of the failed axes, so 'audio' and 'rhythm' read as '오디오, 리듬'.
  // Its second half depends on whether 'subtitles' is among them, because only then does it advise
  // another try.
  return (
    <section className={styles.page}>
      <header className={styles.head}>
        <PageTitle>리메이크 변형이 만들어졌어요</PageTitle>
        <Paragraph>{`${variants.length}개의 컨셉이 준비됐어요. 변형별로 내보내거나 전체 내보내기를 하세요.`}</Paragraph>
      </header>
      {failed_axes.length > 0 && (
        <p className={styles.warning}>
          <Icon path={iconPaths.bell} />
          <span>
            <b>일부 분석 축 생략됨</b>
            {` — ${failed_axes.map((axis) => analysisAxisLabels[axis] ?? axis).join(', ')} 신호 없이 변형을 만들었어요. `}
            {failed_axes.includes('subtitles')
              ? 'YouTube 요청 제한(429) 등으로 자막을 못 가져왔을 수 있어요 — 잠시 후 다시 시도하면 자막까지 반영됩니다.'
              : '결과 품질에 약간 영향이 있을 수 있어요.'}
          </span>
        </p>
      )}
      {remake_segments.length > 0 && <SubtitleRemakePanel analysisId={analysis_id} segments={remake_segments} />}
      {titles.length > 0 && (
        <section className={styles.box}>
          <h2>
            제목 추천 10선 <small>(클릭하면 복사)</small>
          </h2>
          <div className={styles.titles}>
            {titles.map((title, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: the AI may propose one title twice
              <button key={index} type="button" onClick={() => void copyText(title)}>
                {`${index + 1}. ${title}`}
              </button>
            ))}
          </div>
        </section>
      )}
      {variants.map((variant, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a variant is its place in the analysis
        <VariantCard key={index} index={index} variant={variant} />
      ))}
      <div className={styles.buttons}>
        <Button kind="accent" disabled={isExportingAll} onClick={exportAll}>
          {isExportingAll ? '처리 중…' : `전체 내보내기 (${variants.length}개)`}
        </Button>
        <Button kind="ghost" disabled={isExportingAll} onClick={() => showWork(wizard, produce, { step: 1 })}>
          돌아가기
        </Button>
      </div>
      <ProgressLine />
    </section>
  )
}

/**
 * Reads the progress itself, so the screen above does not have to take it in for the sake of this
 * one line.
 */
function ProgressLine() {
  const progress = useWizardRecord((record) => record.progress)
  if (!progress) return null
  // The stage appears under its raw name and the detail only if it is non-empty text: 'tts', 41.6
  // and 'a' give 'tts — 42% · a'.
  const { stage, percent, detail } = progress
  return (
    <p className={styles.muted}>
      {`${stage} — ${Math.round(percent)}%`}
      {typeof detail === 'string' && detail && ` · ${detail}`}
    </p>
  )
}
