import { useState } from 'react'
import type { RemakeStyles } from '../../../../common/production/remake-script.ts'
import { patchStore } from '../../../../common/store.ts'
import { classNames } from '../../../kit/class-names.ts'
import { Button } from '../../../kit/classic/button.tsx'
import { TextInput } from '../../../kit/classic/form.tsx'
import { Spinner } from '../../../kit/progress.tsx'
import { useDesktop } from '../../../kit/service/desktop-context.ts'
import { useNewestLoad } from '../../archive/use-newest-load.ts'
import { discardRemake, extractRemake } from '../engine/remake-run.ts'
import { stopCurrentJob } from '../engine/wizard.ts'
import { ErrorNote } from '../error-note.tsx'
import { useWizardRecord, useWizardRoom } from '../wizard-room.ts'
import { WorkSaveMark } from '../work-save-mark.tsx'
import { FindOriginal } from './find-original.tsx'
import { GeminiKeyBox } from './gemini-key-box.tsx'
import styles from './remake-setup-step.module.css'

/** Which short is made anew, and in which style. It stays above the composer. */
export function RemakeSetupStep() {
  const isKeyRead = useWizardRecord((record) => record.isKeyRead)
  return isKeyRead && <KeyOrExtractStep />
}

function KeyOrExtractStep() {
  const { wizard } = useWizardRoom()
  const key = useWizardRecord((record) => record.geminiKey)
  // A key that comes later doesn't take the box away from under the user's hands.
  const [isAsking, setIsAsking] = useState(() => !key.trim())
  if (!isAsking) return <RemakeExtractStep />
  return (
    <GeminiKeyBox
      onSaved={(geminiKey) => {
        patchStore(wizard.store, { geminiKey })
        setIsAsking(false)
      }}
    />
  )
}

function RemakeExtractStep() {
  const desktop = useDesktop()
  const { wizard } = useWizardRoom()
  const record = useWizardRecord((whole) => whole)
  const [styleList, setStyleList] = useState<RemakeStyles['styles']>([])
  const { isLoading, load } = useNewestLoad({
    read: () => desktop.modeCListRemakeStyles(),
    loaded: (answer) => setStyleList(answer.styles),
  })
  const { produce, sourceUrl, remakeStyleId: chosen } = record
  const isExtracting = produce.kind === 'analyzing'
  const isExtracted = produce.kind === 'modeCRemakeExtracted'
  const error = produce.kind === 'error' ? produce.message : null
  const canExtract = chosen !== '' && sourceUrl.trim() !== '' && !isExtracted && !isExtracting
  const extract = () => {
    if (canExtract) void extractRemake(wizard, sourceUrl.trim(), chosen)
  }
  const pick = async (id: string) => {
    if (id === chosen) return
    if (isExtracted) {
      const agreed = await wizard.confirm({
        title: '스타일을 바꿀까요?',
        description: '스타일을 바꾸면 추출한 대본과 편집 내용이 모두 사라져요. (영상 URL 은 그대로 둡니다.)',
        confirmLabel: '계속',
        tone: 'light',
      })
      if (!agreed) return
      discardRemake(wizard)
    }
    patchStore(wizard.store, { remakeStyleId: id })
  }
  return (
    <section className={styles.step}>
      {isExtracted && <WorkSaveMark />}
      <h2>리메이크 스타일</h2>
      <div className={styles.styles} inert={isExtracting}>
        {styleList.length === 0 && isLoading && (
          <span>
            <Spinner small /> 스타일 불러오는 중…
          </span>
        )}
        {styleList.length === 0 && !isLoading && (
          <button type="button" onClick={() => void load()}>
            스타일을 불러오지 못했어요 — 다시 시도
          </button>
        )}
        {styleList.map(({ id, name }) => (
          <button key={id} type="button" aria-pressed={id === chosen} onClick={() => void pick(id)}>
            {name}
          </button>
        ))}
      </div>
      {isExtracting ? (
        <ExtractProgressCard />
      ) : (
        <>
          {error && <ErrorNote>{error}</ErrorNote>}
          <form
            className={styles.link}
            onSubmit={(event) => {
              event.preventDefault()
              extract()
            }}
          >
            <TextInput
              type="url"
              value={sourceUrl}
              disabled={!chosen}
              label="영상 링크"
              placeholder={
                chosen
                  ? 'https://www.youtube.com/watch?v=…  또는  https://www.youtube.com/shorts/…'
                  : '먼저 위에서 스타일을 선택하세요'
              }
              onChange={(url) => patchStore(wizard.store, { sourceUrl: url })}
            />
            <Button kind="accent" type="submit" disabled={!canExtract}>
              {isExtracted ? '추출 완료' : error ? '다시 추출' : '자막 추출'}
            </Button>
          </form>
          <p className={styles.hint}>
            {chosen
              ? '링크만 넣으면 기존 프롬프트로 대본을 추출하고, 그 결과를 아래에서 원본·추천·최종 대본으로 이어서 사용할 수 있어요.'
              : '먼저 위에서 리메이크 스타일을 선택해 주세요. 스타일을 골라야 영상 링크를 넣고 자막을 추출할 수 있어요.'}
          </p>
        </>
      )}
      {isExtracted && <FindOriginal key={produce.url} remake={produce} />}
    </section>
  )
}

function ExtractProgressCard() {
  const { wizard } = useWizardRoom()
  const progress = useWizardRecord((record) => record.progress)
  const cancelling = useWizardRecord((record) => record.cancelling)
  const percent = Math.min(100, Math.max(0, progress?.percent ?? 0))
  return (
    <div className={classNames(styles.card, styles.progress)}>
      <p className={styles.head}>
        <Spinner small />
        <b>화면 자막을 읽고 있어요</b>
        <span>{`${Math.round(percent)}%`}</span>
      </p>
      <p className={styles.hint}>영상 길이에 따라 1~3분 정도 걸려요. 끝나면 다음 화면으로 넘어가요.</p>
      <div className={styles.bar}>
        <span style={{ width: `${percent}%` }} />
      </div>
      {typeof progress?.detail === 'string' && <p className={styles.hint}>{progress.detail}</p>}
      <Button kind="secondary" disabled={cancelling} onClick={() => stopCurrentJob(wizard)}>
        {cancelling ? '중단하는 중…' : '중단'}
      </Button>
    </div>
  )
}
