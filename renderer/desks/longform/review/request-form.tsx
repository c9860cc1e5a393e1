import { useState } from 'react'
import { pathBaseName } from '../../../../common/path-parts.ts'
import { Button } from '../../../kit/button.tsx'
import { StepLabel } from '../../../kit/desk-steps.tsx'
import { useConfirm } from '../../../kit/dialogs/confirm.tsx'
import { TextField } from '../../../kit/fields/text-field.tsx'
import { useUnfinishedText } from '../../../kit/saving/unfinished-texts.ts'
import { useStore } from '../../../kit/use-store.ts'
import type { DeskViewModel } from '../../../office/desk/desk-view-model.ts'
import { useOfficeRoom } from '../../../office/shell/office-room.ts'
import { LibraryFilePicker } from '../../../production/library-picker/library-file-picker.tsx'
import { useLibrary } from '../../../production/library-picker/use-library.ts'
import { pastedLink } from '../../../production/video-links.ts'
import { orderFields } from '../order-fields.ts'
import { runTeodinProduce } from './produce-review.ts'
import { loadReviewRenderStyle, type ReviewRenderStyle, saveReviewRenderStyle } from './render-style.ts'
import styles from './review-desk.module.css'
import type { ReviewKeys } from './review-keys.ts'
import {
  copyDraftAlreadyMade,
  copyDraftSources,
  reviewRemakeMode,
  reviewRemakeModeOptions,
  reviewStyle,
  reviewStyleOptions,
} from './review-settings.ts'
import { ReviewStyleDialog } from './review-style-dialog.tsx'
import { replaceDraftConfirm } from './review-texts.ts'
import { useReviewVoice } from './review-voice.ts'

interface ReviewRequestFormProps {
  readonly desk: DeskViewModel
  readonly keys: ReviewKeys
}

/** What a film review is ordered with: the film, and a review to follow. */
export function ReviewRequestForm({ desk, keys }: ReviewRequestFormProps) {
  const { context, openArchiveDesk } = useOfficeRoom()
  const confirm = useConfirm()
  const library = useLibrary()
  const film = useUnfinishedText(desk.member, orderFields.film)
  const [isPicking, setIsPicking] = useState(false)
  const reference = useUnfinishedText(desk.member, orderFields.reference)
  const remakeMode = useStore(reviewRemakeMode)
  const style = useStore(reviewStyle)
  const [look, setLook] = useState(loadReviewRenderStyle)
  const [isStyling, setIsStyling] = useState(false)
  const voice = useReviewVoice()
  const referenceUrl = pastedLink(reference.text) ?? ''
  const hasLink = referenceUrl !== ''
  const isArchiveEmpty = library.status === 'listed' && library.videos.length === 0
  const whyNot = !film.text
    ? '의뢰 영화를 먼저 골라 주세요'
    : !hasLink
      ? '레퍼런스 리뷰 영상 링크를 넣어 주세요'
      : keys.isReady
        ? null
        : '위 「할 일」에서 API 키 등록을 먼저 끝내 주세요'
  const send = async () => {
    if (whyNot) return
    const sourcePath = film.text
    const replaces = copyDraftAlreadyMade({ remakeMode, referenceUrl, sourcePath, madeBefore: copyDraftSources.get() })
    if (replaces && !(await confirm(replaceDraftConfirm))) return
    void runTeodinProduce(context, desk.member, { sourcePath, referenceUrl: reference.text })
  }
  // A picture that was being prepared comes late, and must not take along what has been set since.
  const changeLook = (changes: Partial<ReviewRenderStyle>) =>
    setLook((now) => {
      const next = { ...now, ...changes }
      saveReviewRenderStyle(next)
      return next
    })
  const channelName = look.channelName.trim()
  return (
    <section className={styles.card}>
      <h2 className={styles.title}>🎬 Teodin 외주 프리랜서 PD에게 영화 롱폼 영상 제작 지시</h2>
      <div className={styles.field}>
        <StepLabel n={1} done={film.text !== ''}>
          의뢰 영화 <span className={styles.quiet}>(Nolwen 팀장한테 맡긴 것)</span>
        </StepLabel>
        {film.text ? (
          <p className={styles.film}>
            <span className={styles.oneLine} title={film.text}>{`🎬 ${pathBaseName(film.text)}`}</span>
            <button type="button" className={styles.link} onClick={() => setIsPicking(true)}>
              바꾸기
            </button>
          </p>
        ) : isArchiveEmpty ? (
          <div className={styles.warning}>
            <b>먼저 원본을 저장해 주세요</b>
            <p>Nolwen 팀장한테 맡긴 영화만 여기 나와요.</p>
            <Button look="tiny" onClick={openArchiveDesk}>
              Nolwen 팀장에게 가기 →
            </Button>
          </div>
        ) : (
          <button type="button" className={styles.pick} onClick={() => setIsPicking(true)}>
            ＋ 맡긴 원본에서 고르기
          </button>
        )}
      </div>
      <div className={styles.field}>
        <StepLabel n={2} done={hasLink}>
          레퍼런스 링크 <span className={styles.quiet}>(따라 만들 리뷰 영상)</span>
        </StepLabel>
        <TextField
          value={reference.text}
          onChange={reference.type}
          label="레퍼런스 링크"
          placeholder="잘된 장면·리듬을 따라 대본은 새로 씁니다"
          invalid={reference.text.trim() !== '' && !hasLink}
          isLink
        />
      </div>
      <Choice
        label="만드는 방식"
        options={reviewRemakeModeOptions}
        value={remakeMode}
        onChoose={reviewRemakeMode.set}
      />
      {remakeMode === 'vary' && (
        <Choice label="리뷰 결" options={reviewStyleOptions} value={style} onChoose={reviewStyle.set} />
      )}
      <div className={styles.setting}>
        <b>스타일</b>
        <span className={styles.oneLine}>
          {`🎙 ${voice.row?.parsed.title ?? '나레이터'}`}
          <span className={styles.quiet}>
            {` · ${channelName ? `채널명 「${channelName}」` : '채널명 없음'} · ${look.logoPath ? '로고 있음' : '로고 없음'}`}
          </span>
        </span>
        <Button look="tiny" onClick={() => setIsStyling(true)}>
          바꾸기
        </Button>
      </div>
      <div className={styles.setting}>
        <b>외주비</b>
        <span>
          Teodin PD는 외주라 실비가 들어요 — <b>가이드 편집본이 완성된 뒤</b> 정산서로 보여드려요. 예상{' '}
          <b>약 2,000원</b>.
        </span>
      </div>
      <Button look="main" disabled={whyNot !== null} title={whyNot ?? ''} onClick={() => void send()}>
        의뢰서 보내기 →
      </Button>
      {isPicking && (
        <LibraryFilePicker
          member="teodin"
          title="리뷰할 영화를 고르세요"
          notice={
            <>
              <b>잠깐!</b> 저한테 영화 리뷰를 시키시려면 꼭 <b>Nolwen 팀장한테 영화 데이터 분석</b>을 맡기셔야 됩니다.
              그래야 제가 장면을 찾아 쓸 수 있어요!
            </>
          }
          onPick={(picked) => {
            film.type(picked.file_path)
            setIsPicking(false)
          }}
          onClose={() => setIsPicking(false)}
          onGoToWarehouse={() => {
            setIsPicking(false)
            openArchiveDesk()
          }}
        />
      )}
      {isStyling && (
        <ReviewStyleDialog
          style={look}
          onChange={changeLook}
          voice={voice}
          keys={keys}
          onClose={() => setIsStyling(false)}
        />
      )}
    </section>
  )
}

interface ChoiceProps<Value extends string> {
  readonly label: string
  readonly options: readonly { readonly value: Value; readonly label: string; readonly hint: string }[]
  readonly value: Value
  readonly onChoose: (value: Value) => void
}

function Choice<Value extends string>({ label, options, value, onChoose }: ChoiceProps<Value>) {
  const hint = options.find((option) => option.value === value)?.hint
  return (
    <label className={styles.setting}>
      <b>{label}</b>
      <select
        value={value}
        onChange={(event) => {
          const chosen = options[event.target.selectedIndex]
          if (chosen) onChoose(chosen.value)
        }}
      >
        {options.map((option) => (
          <option key={option.value} value={option.value}>
            {option.label}
          </option>
        ))}
      </select>
      <span className={styles.hint}>{hint}</span>
    </label>
  )
}
