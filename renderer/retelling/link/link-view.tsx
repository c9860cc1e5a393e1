import { useRef } from 'react'
import { isWebLink } from '../../../common/search/web-link.ts'
import { patchStore } from '../../../common/store.ts'
import { useDesktop } from '../../kit/service/desktop-context.ts'
import { useStore } from '../../kit/use-store.ts'
import type { DeskViewModel } from '../../office/desk/desk-view-model.ts'
import { PersonaCard } from '../../office/desk/persona-card.tsx'
import { useOfficeRoom } from '../../office/shell/office-room.ts'
import { typeAt } from '../../office/state/typed-link.ts'
import { CapcutAdvice } from '../../production/export/capcut-advice.tsx'
import { ExplainedSteps } from '../../production/start/explained-steps.tsx'
import {
  HandedOver,
  StartCard,
  StartCards,
  StartPage,
  StartProblem,
  StepHead,
} from '../../production/start/start-cards.tsx'
import { WorkProgress } from '../../production/start/work-progress.tsx'
import { useExportTarget } from '../../script-workspace/export-stage/export-target.ts'
import { memberImages } from '../../staff-pictures/persona-images.ts'
import { StyleEditor } from '../../style-editor/style-editor.tsx'
import { prepareReference } from '../making/prepare-reference.ts'
import { cancelPrepare } from '../making/start-over.ts'
import type { ShortKind } from '../short-kind.ts'
import { LaneChoice } from './lane-choice.tsx'
import { LinkFields } from './link-fields.tsx'
import { LongReferenceNote } from './long-reference-note.tsx'

interface LinkViewProps {
  readonly desk: DeskViewModel
  readonly kind: ShortKind
}

/** Where a short begins: the link of one that did well, and how it is to be retold. */
export function LinkView({ desk, kind }: LinkViewProps) {
  const { persona, member } = desk
  const isBusy = useStore(kind.desk.progress, (progress) => progress !== null)
  return (
    <StartPage>
      <PersonaCard
        {...kind.texts.card}
        face={memberImages(member).portrait}
        facePosition="55% 26%"
        zoomName={persona.name}
        zoomLine={persona.heroLine}
      />
      <StyleEditor key={member} member={member} locked={isBusy} />
      <StartCards>{isBusy ? <AtWork desk={desk} kind={kind} /> : <Order desk={desk} kind={kind} />}</StartCards>
    </StartPage>
  )
}

function Order({ desk, kind }: LinkViewProps) {
  const { context } = useOfficeRoom()
  const { board } = kind.desk
  const { error, longRef, mode } = useStore(board)
  const linkField = useRef<HTMLInputElement>(null)
  const hasLink = isWebLink(desk.typed)
  const start = (lane = mode, allowLong = false) => void prepareReference(context, kind, lane, allowLong)
  return (
    <>
      <StartCard>
        <StepHead number={1}>{kind.texts.linkHead}</StepHead>
        <LinkFields
          kind={kind}
          placeholder={desk.persona.inputPh}
          linkField={linkField}
          onEnter={() => {
            if (hasLink) start()
          }}
        />
        {kind.texts.tellsHandOver && desk.received && <HandedOver icon="📥" note={desk.received} />}
        {error && <StartProblem text={error} />}
        {longRef && (
          <LongReferenceNote
            title={longRef.title}
            notice={kind.texts.longReference(longRef)}
            canGoOn={hasLink}
            onGoOn={(lane) => start(lane, true)}
            onOtherLink={() => {
              typeAt(desk.member, '')
              patchStore(board, { longRef: null })
              linkField.current?.focus()
            }}
          />
        )}
      </StartCard>
      <LaneChoice kind={kind} chosen={mode} closed={!hasLink} onStart={start} />
    </>
  )
}

/** The member reads the reference. */
function AtWork({ desk, kind }: LinkViewProps) {
  const { context } = useOfficeRoom()
  const desktop = useDesktop()
  const progress = useStore(kind.desk.progress)
  const forCapcut = useExportTarget(desk.member) === 'install'
  return (
    <>
      <StartCard>
        <WorkProgress
          frames={kind.frames}
          title="레퍼런스 읽고 소재 뽑는 중"
          percent={progress?.percent ?? 0}
          detail={progress?.detail || '레퍼런스 확인'}
          onCancel={() => cancelPrepare(context, kind.desk)}
        />
        {forCapcut && <CapcutAdvice desktop={desktop} />}
      </StartCard>
      <StartCard>
        <ExplainedSteps
          lead={desk.coachLine}
          steps={[
            ['🔍', '레퍼런스 뜯기', '레퍼런스가 말한 사실만 뽑아 소재 카드를 만들어요. 문장은 가져오지 않아요.'],
            ['✍️', '대본은 다음 화면에서', '대본 화면의 「대본 생성」을 누르면 고른 방법으로 여러 안을 새로 써요.'],
            kind.texts.afterConfirm,
          ]}
        />
      </StartCard>
    </>
  )
}
