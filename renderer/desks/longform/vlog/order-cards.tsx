import { trimmedText } from '../../../../common/json-fields.ts'
import { pathBaseName } from '../../../../common/path-parts.ts'
import { Button } from '../../../kit/button.tsx'
import { StepDot } from '../../../kit/desk-steps.tsx'
import { DropZone } from '../../../kit/fields/drop-zone.tsx'
import { TextField } from '../../../kit/fields/text-field.tsx'
import { useUnfinishedText } from '../../../kit/saving/unfinished-texts.ts'
import { prefetchStatusText, useSourcePrefetch } from '../../../longform/source/use-source-prefetch.ts'
import { firstVideo } from '../../../longform/source/video-files.ts'
import type { DeskViewModel } from '../../../office/desk/desk-view-model.ts'
import { useOfficeRoom } from '../../../office/shell/office-room.ts'
import { installReady } from '../../../production/export/capcut-force-quit.ts'
import { pastedLink, videoLinkProblem } from '../../../production/video-links.ts'
import { orderFields } from '../order-fields.ts'
import { assembleLongform, writeLongform } from '../run/write-longform.ts'
import styles from './longform-screen.module.css'
import type { LongformSetup } from './use-longform-setup.ts'

const longestNote = 200

/** What the vlog desk is asked for: a link, and whatever else the user wants to say. */
export function OrderCards({ desk, setup }: { readonly desk: DeskViewModel; readonly setup: LongformSetup }) {
  const { actions, context } = useOfficeRoom()
  const { member, persona, typed, work } = desk
  const { lfProbe } = work
  const file = useUnfinishedText(member, orderFields.sourceFile)
  const direction = useUnfinishedText(member, orderFields.direction)
  const link = pastedLink(typed)
  const problem = link && videoLinkProblem(link)
  const prefetch = useSourcePrefetch(link && !problem && !file.text ? link : null)
  const isFolderReady =
    lfProbe !== null &&
    installReady({ ok: lfProbe.ok, capcutRunning: lfProbe.capcutRunning === true }, setup.editor === 'premiere')
  const canOrder = setup.canWrite && !problem && (link !== null || isFolderReady)
  const order = () => {
    if (!canOrder) return
    if (link) void writeLongform(context, member, { url: link, sourceFile: file.text, direction: direction.text })
    else void assembleLongform(context, member)
  }
  const whyNot = !setup.canWrite
    ? '위 「🎨 API 등록 및 스타일」에서 API 키 등록과 채널 설정을 먼저 끝내주세요'
    : (problem ?? '브이로그 링크를 넣어 주세요')
  const status = prefetchStatusText(prefetch)
  const pickFile = async () => {
    const path = trimmedText(await context.bridge.longformPickSourceFile().catch(() => null))
    if (path) file.type(path)
  }
  return (
    <div className={styles.cards}>
      <section className={styles.card}>
        <h3 className={styles.title}>
          <StepDot number={1} state="current" />
          링크 넣기
        </h3>
        <p className={styles.note}>외국인이 우리나라를 여행하는 브이로그 주소 하나면 돼요</p>
        <TextField
          value={typed}
          onChange={actions.setTyped}
          onEnter={order}
          label="브이로그 링크"
          placeholder={persona.inputPh ?? ''}
          invalid={Boolean(problem)}
          isLink
        />
        <DropZone
          className={styles.source}
          onPaths={(paths) => {
            const video = firstVideo(paths)
            if (video) file.type(video)
          }}
        >
          <p>
            원본 영상 파일 <span className={styles.note}>(안 넣어도 돼요)</span>
          </p>
          <p className={styles.note} title={file.text}>
            {file.text
              ? pathBaseName(file.text)
              : '없음 — 링크만 넣으면 유튜브에서 받아요. 사제 다운로더로 받은 영상이 있으면 여기 끌어다 놓거나 골라 주세요(그러면 유튜브에서 안 받아요)'}
          </p>
          <div className={styles.actions}>
            <Button look="tiny" onClick={() => void pickFile()}>
              {file.text ? '다른 파일' : '파일 고르기'}
            </Button>
            {file.text && (
              <Button look="tiny" onClick={() => file.type('')}>
                빼기
              </Button>
            )}
          </div>
        </DropZone>
        <label className={styles.direction}>
          <span>
            이번 편 방향 <span className={styles.note}>(안 적어도 돼요)</span>
          </span>
          <input
            value={direction.text}
            maxLength={longestNote}
            placeholder="예: KTX 타는 장면을 메인으로"
            title="적으면 그 장면·주제를 이번 편의 메인으로 세워요. 원본에 없는 장면은 만들지 않고, 분량이 모자라면 다른 장면으로 채워요."
            onChange={(event) => direction.type(event.target.value)}
            onKeyDown={(event) => {
              if (event.key === 'Enter' && !event.nativeEvent.isComposing) order()
            }}
          />
        </label>
        {problem ? (
          <p className={styles.problem} role="alert">
            {problem}
          </p>
        ) : (
          status && <p className={styles.note}>{status}</p>
        )}
      </section>
      <section className={styles.card}>
        <h3 className={styles.title}>
          <StepDot number={2} state={canOrder ? 'current' : 'ahead'} />
          제작 방법
        </h3>
        <div className={styles.method}>
          <b>{`🚀 ${persona.name.slice(0, 1)}PD가 알아서 제작`}</b>
          {persona.reassure && <p className={styles.note}>{persona.reassure}</p>}
          <Button look="main" disabled={!canOrder} title={canOrder ? '' : whyNot} onClick={order}>
            {`${persona.cta} →`}
          </Button>
        </div>
      </section>
    </div>
  )
}
