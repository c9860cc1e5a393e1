import type { LongformResult } from '../../../../common/longform/longform-result.ts'
import { Button } from '../../../kit/button.tsx'
import { useConfirm } from '../../../kit/dialogs/confirm.tsx'
import { useDesktop } from '../../../kit/service/desktop-context.ts'
import { openPath } from '../../../kit/service/open-path.ts'
import { formatDurationKo } from '../../../kit/texts/time-texts.ts'
import { partsText } from '../../../longform/completion/made-times.ts'
import { ProductionStatement } from '../../../longform/completion/production-statement.tsx'
import { capcutButtonLabel } from '../../../longform/delivery/draft-place.ts'
import { openDeliveredDraft } from '../../../longform/delivery/open-draft.ts'
import type { DeskViewModel } from '../../../office/desk/desk-view-model.ts'
import { useOfficeRoom } from '../../../office/shell/office-room.ts'
import { rerunTeodin } from './produce-review.ts'
import styles from './review-desk.module.css'
import { remakeAgainHint, remakeAgainLabel } from './review-texts.ts'
import { UploadKit } from './upload-kit.tsx'

interface ReviewResultCardProps {
  readonly desk: DeskViewModel
  readonly result: LongformResult
}

/** The finished film review. */
export function ReviewResultCard({ desk, result }: ReviewResultCardProps) {
  const { context } = useOfficeRoom()
  const desktop = useDesktop()
  const confirm = useConfirm()
  const { lfMadeSec, lfWriteSec, lfWriteCost, lfProjectId } = desk.work
  const { draftName, draftPath, durationSec, blocks, subtitles, titles, lead, invoice, editor, warnings } = result
  const isPremiere = editor === 'premiere'
  const parts = lfMadeSec && lfWriteSec !== null ? ` (${partsText(lfMadeSec, lfWriteSec)})` : ''
  const facts = [
    `🎞 영상 ${formatDurationKo(durationSec)}`,
    ...(lfMadeSec ? [`⏳ 제작 ${formatDurationKo(lfMadeSec)}${parts}`] : []),
    `🎬 ${blocks}컷`,
    `💬 자막 ${subtitles}개`,
  ]
  return (
    <section className={styles.card}>
      <div>
        <h2 className={styles.title}>초안이 나왔어요</h2>
        <p className={styles.oneLine}>{draftName}</p>
      </div>
      <ul className={styles.facts}>
        {facts.map((fact) => (
          <li key={fact}>{fact}</li>
        ))}
      </ul>
      <UploadKit titles={titles} lead={lead} />
      <Button look="main" onClick={() => openDeliveredDraft(result, { bridge: desktop, confirm })}>
        {isPremiere ? '프리미어에서 열기 →' : capcutButtonLabel(result, 'card')}
      </Button>
      {lfProjectId && (
        <>
          <Button look="soft" onClick={() => void rerunTeodin(context, desk.member)}>
            {remakeAgainLabel}
          </Button>
          <p className={styles.hint}>{remakeAgainHint}</p>
        </>
      )}
      <p className={styles.hint}>
        대본까지 새로 쓰려면 처음으로 가서 링크로 다시 맡기세요 (15분+, 목소리 비용 재발생).
      </p>
      <ProductionStatement invoice={invoice} writeCost={lfWriteCost} editor={editor} />
      <button type="button" className={styles.link} title={draftPath} onClick={() => void openPath(desktop, draftPath)}>
        {isPremiere ? '📁 프로젝트 폴더 열기' : '📁 초안 폴더 열기'}
      </button>
      {warnings.length > 0 && (
        <div className={styles.warning}>
          <b>참고</b>
          <ul>
            {warnings.map((warning) => (
              <li key={warning}>{warning}</li>
            ))}
          </ul>
        </div>
      )}
    </section>
  )
}
