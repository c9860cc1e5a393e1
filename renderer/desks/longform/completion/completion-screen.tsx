import { lazy, Suspense, useState } from 'react'
import { longformProfileOf } from '../../../../common/longform/longform-profile.ts'
import type { LongformResult } from '../../../../common/longform/longform-result.ts'
import type { ScriptCost } from '../../../../common/longform/piece-facts.ts'
import { longformPd } from '../../../../common/staff/desk-roles.ts'
import { Button } from '../../../kit/button.tsx'
import { classNames } from '../../../kit/class-names.ts'
import { useConfirm } from '../../../kit/dialogs/confirm.tsx'
import { moveFocusWithArrows } from '../../../kit/fields/arrow-focus.ts'
import { useDesktop } from '../../../kit/service/desktop-context.ts'
import { useLoaded } from '../../../kit/service/use-loaded.ts'
import { formatDurationKo } from '../../../kit/texts/time-texts.ts'
import { partsText } from '../../../longform/completion/made-times.ts'
import { capcutButtonLabel, deliveredDraftLine } from '../../../longform/delivery/draft-place.ts'
import { openDeliveredDraft } from '../../../longform/delivery/open-draft.ts'
import { atThatTimeText } from '../../../office/projects/reopen-texts.ts'
import { ExtraRecordingPanel } from '../../../voice/recorder/extra-recording-panel.tsx'
import styles from './completion-screen.module.css'
import { ReportTab } from './report-tab.tsx'
import { UploadTab } from './upload-tab.tsx'

const ThumbnailEditor = lazy(() => import('../../../thumbnail-editor/thumbnail-editor.tsx'))

export interface CompletionProps {
  readonly result: LongformResult
  readonly dir: string | null
  readonly pdName: string
  readonly ttsProvider: string | null
  readonly writeCost: ScriptCost | null
  readonly madeSec: number | null
  readonly writeSec: number | null
  readonly onReset: () => void
  readonly openToken: string | null
  /** The result comes from a stored project; its editor project may have to be assembled again. */
  readonly restored?: { readonly reassemble: { readonly onClick: () => void; readonly hint: string } | null }
}

type Tab = 'upload' | 'thumb' | 'rec' | 'bill'

/** The finished video, and everything the creator needs next. */
export function CompletionScreen(props: CompletionProps) {
  const { result, dir, pdName, madeSec, writeSec, restored, openToken } = props
  const desktop = useDesktop()
  const confirm = useConfirm()
  const profile = useLoaded(() => desktop.getLongformProfile(longformPd).then(longformProfileOf), longformPd)
  const [tab, setTab] = useState<Tab>('upload')
  const [hasThumbnail, setHasThumbnail] = useState(false)
  const isPremiere = result.editor === 'premiere'
  const reassemble = restored?.reassemble ?? null
  const { titles, thumbTexts, warnings } = result
  const tabs: readonly (readonly [id: Tab, icon: string, label: string, hint: string])[] = [
    ['upload', '📦', '업로드 준비물', `제목 ${titles.length}안 · 설명글 · 출처`],
    ['thumb', '📷', '썸네일', thumbTexts.length > 0 ? `문구 ${thumbTexts.length}안 · 1280×720` : '장면 고르고 굽기'],
    ['rec', '🎤', '추가 녹음', '이 영상과 같은 목소리'],
    ['bill', '🧾', '정산 · 보고서', '비용과 만든 내역'],
  ]
  const select = (next: Tab) => {
    setTab(next)
    if (next === 'thumb') setHasThumbnail(true)
  }
  return (
    <div className={styles.screen}>
      <section className={styles.headline}>
        <h2 className={styles.title}>🎉 드디어 완성!! 편집 완료!!</h2>
        <p className={styles.line}>
          {isPremiere
            ? `${pdName}가 프리미어 프로젝트로 만들어 뒀어요 — 이제 확인만 해주세요!`
            : deliveredDraftLine(result, pdName)}
        </p>
        <p className={styles.draft} title={result.draftPath}>
          {result.draftName}
        </p>
        <dl className={styles.tiles}>
          <StatTile label="영상 길이" value={formatDurationKo(result.durationSec)} />
          <StatTile label="컷" value={String(result.blocks)} />
          <StatTile label="자막" value={String(result.subtitles)} />
          <StatTile label="제작 시간" {...madeTexts(madeSec, writeSec)} />
        </dl>
        <div className={styles.actions}>
          {reassemble ? (
            <Button look="main" title={reassemble.hint} onClick={reassemble.onClick}>
              🔁 다시 조립 →
            </Button>
          ) : (
            <Button
              look="main"
              title={`출처 자막과 채널 로고는 ${isPremiere ? '프리미어 프로젝트' : '캡컷 「템플릿」 탭'}에 들어 있어요`}
              onClick={() => openDeliveredDraft(result, { bridge: desktop, confirm })}
            >
              {isPremiere ? '프리미어에서 열기 →' : capcutButtonLabel(result, 'result')}
            </Button>
          )}
          <Button look="soft" onClick={props.onReset}>
            + 새 영상 또 만들기
          </Button>
        </div>
      </section>
      {reassemble && <p className={styles.note}>{reassemble.hint}</p>}
      {warnings.length > 0 && (
        <ul className={styles.warnings}>
          {warnings.map((warning) => (
            <li key={warning}>{restored ? `${warning} ${atThatTimeText}` : warning}</li>
          ))}
        </ul>
      )}
      <div className={styles.tabs} role="tablist" aria-label="완성 화면 구역" onKeyDown={moveFocusWithArrows}>
        {tabs.map(([id, icon, label, hint]) => (
          <button
            key={id}
            type="button"
            role="tab"
            aria-selected={tab === id}
            className={classNames(styles.tab, tab === id && styles.selected)}
            onClick={() => select(id)}
          >
            <span aria-hidden="true">{icon}</span>
            <b>{label}</b>
            <small>{hint}</small>
          </button>
        ))}
      </div>
      {tab === 'upload' && <UploadTab result={result} profile={profile} />}
      {hasThumbnail && dir && (
        <section className={styles.panel} hidden={tab !== 'thumb'}>
          <Suspense>
            <ThumbnailEditor
              dir={dir}
              texts={thumbTexts}
              {...(profile?.logoPath && { logoPath: profile.logoPath })}
              {...(profile?.logoWidth && { logoWidth: profile.logoWidth })}
              openToken={openToken}
            />
          </Suspense>
        </section>
      )}
      {tab === 'rec' && <ExtraRecordingPanel jobId="longform_extra_rec" dir={dir} />}
      {tab === 'bill' && <ReportTab {...props} profile={profile} />}
    </div>
  )
}

function StatTile({ label, value, sub }: { readonly label: string; readonly value: string; readonly sub?: string }) {
  return (
    <div className={styles.tile}>
      <dt>{label}</dt>
      <dd>{value}</dd>
      {sub && <dd className={styles.sub}>{sub}</dd>}
    </div>
  )
}

function madeTexts(madeSec: number | null, writeSec: number | null): { readonly value: string; readonly sub?: string } {
  if (!madeSec || madeSec <= 0) return { value: '—' }
  const value = formatDurationKo(madeSec)
  return writeSec === null ? { value } : { value, sub: partsText(madeSec, writeSec) }
}
