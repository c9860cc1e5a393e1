import { useMemo } from 'react'
import { parseSourceInfo } from '../../../../common/archive/source-info.ts'
import { GreenButton } from '../../../kit/classic/green-button.tsx'
import { RawAnswer, SourceFacts } from '../../../library/source-facts.tsx'
import { type ClipSource, findClipSource, useClipSource } from '../engine/clip-sources.ts'
import { movieDramaStyle, sourceOrder } from '../engine/remake-orders.ts'
import { orderWork } from '../engine/wizard-context.ts'
import type { ExtractedRemake } from '../engine/wizard-record.ts'
import { ErrorNote } from '../error-note.tsx'
import { useWizardRecord, useWizardRoom } from '../wizard-room.ts'
import styles from './remake-setup-step.module.css'

/** Where a film's or series' clip is from, for a user whose library doesn't have it. */
export function FindOriginal({ remake }: { readonly remake: ExtractedRemake }) {
  const { wizard, openSearch } = useWizardRoom()
  const key = useWizardRecord((record) => record.geminiKey)
  const original = useWizardRecord((record) => record.original)
  const { url } = remake
  const search = useClipSource(url)
  if (remake.styleId !== movieDramaStyle || (original?.segments.length ?? 0) > 0) return null
  const script = scriptOf(remake)
  const request = { url, script, gemini_api_key: key }
  const find = () =>
    findClipSource(url, async () => (await orderWork(wizard, wizard.works.current, sourceOrder, { request })).answer)
  const isFinding = search.phase === 'finding'
  return (
    <>
      <section className={styles.missing}>
        <span aria-hidden="true">🎬</span>
        <div>
          <b>원본을 못 찾았어요</b>
          <p>
            원본 영상을 라이브러리에 먼저 추가해 주세요. 유튜브 채널 등록이나 로컬 영상 파일로 넣을 수 있고, 분석이 끝나
            있어야 원본을 찾을 수 있어요.
          </p>
        </div>
        <GreenButton kind="secondary" disabled={isFinding || !key || !script} onClick={() => void find()}>
          {isFinding ? '찾는 중…' : '원본 찾아보기'}
        </GreenButton>
        <GreenButton kind="accent" onClick={openSearch}>
          원본 추가하기
        </GreenButton>
      </section>
      {search.phase !== 'idle' && <FindOriginalResult search={search} />}
    </>
  )
}

const scriptOf = ({ extract }: ExtractedRemake): string =>
  [extract.title, extract.top_text, ...extract.segments.map(({ text }) => text)]
    .filter((line) => line.trim())
    .join('\n')

function FindOriginalResult({ search }: { readonly search: ClipSource }) {
  const answer = 'answer' in search ? search.answer : ''
  const info = useMemo(() => (answer ? parseSourceInfo(answer) : null), [answer])
  return (
    <section className={styles.card} aria-label="원본 찾아보기">
      <p className={styles.head} role="status">
        <span aria-hidden="true">🔎</span>
        <b>원본 찾아보기</b>
        {search.phase === 'finding' && <span>분석 중…</span>}
      </p>
      {search.phase === 'failed' && <ErrorNote>{`찾기 실패: ${search.error}`}</ErrorNote>}
      {answer && !info && <p className={styles.answer}>{answer}</p>}
      {info && (
        <>
          <SourceFacts info={info} />
          <RawAnswer answer={answer} />
        </>
      )}
    </section>
  )
}
