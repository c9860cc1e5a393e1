import { DeskHeader } from '../../../office/desk/desk-header.tsx'
import type { DeskViewModel } from '../../../office/desk/desk-view-model.ts'
import { useOfficeRoom } from '../../../office/shell/office-room.ts'
import { MethodChoice } from '../../../production/start/method-choice.tsx'
import {
  HandedOver,
  StartCard,
  StartCards,
  StartPage,
  StartProblem,
  StepHead,
} from '../../../production/start/start-cards.tsx'
import { memberImages } from '../../../staff-pictures/persona-images.ts'
import { shortsPdChibiFrames } from '../../../staff-pictures/progress-images.ts'
import { StyleEditor } from '../../../style-editor/style-editor.tsx'
import { startAlone, startTogether } from '../run/run-remake.ts'
import { DeskAtWork } from '../start/desk-at-work.tsx'
import { isReferenceLink, ReferenceLinkField } from '../start/reference-link-field.tsx'
import { RemakeWorkspace } from '../start/remake-workspace.tsx'
import styles from './shorts-desk-page.module.css'

interface ShortsDeskProps {
  readonly desk: DeskViewModel
}

/** The desk that makes subtitle shorts after a model, with pictures of its own. */
export default function ShortsDeskPage({ desk }: ShortsDeskProps) {
  const { session } = useOfficeRoom()
  if (desk.work.stage !== 'input' && !desk.busy) return <RemakeWorkspace desk={desk} />
  return (
    <StartPage>
      <DeskHeader
        persona={desk.persona}
        session={session}
        marginBottom={0}
        zoomSrc={memberImages(desk.member).portrait}
      />
      <StyleEditor member="merrit" locked={desk.busy} />
      <StartCards>
        {desk.busy ? <DeskAtWork desk={desk} steps={workSteps} frames={shortsPdChibiFrames} /> : <Order desk={desk} />}
      </StartCards>
    </StartPage>
  )
}

function Order({ desk }: ShortsDeskProps) {
  const closed = !isReferenceLink(desk.typed)
  const { context } = useOfficeRoom()
  const { prodError } = desk.work
  const start = () => startTogether(context, desk.member)
  return (
    <>
      <StartCard>
        <StepHead number={1}>따라 만들 쇼츠 링크 넣기</StepHead>
        <ReferenceLinkField desk={desk} placeholder={desk.persona.inputPh} closed={closed} onStart={start} />
        <ul className={styles.hints}>
          <li>✓ 쇼츠 · 1~5분</li>
          <li>✓ 자막 있는 영상 권장</li>
        </ul>
        {desk.received && <HandedOver note={desk.received} from="Tembry 작가에게 받음" />}
        {prodError && <StartProblem text={prodError} />}
      </StartCard>
      <MethodChoice
        closed={closed}
        tip="따라 만들 쇼츠 링크를 넣어주세요"
        methods={[
          {
            title: '📝 대본 보며 만들기',
            badge: '추천',
            text: '대본 초안을 여러 안 뽑아 눈으로 고르고 줄만 바꾸면, 대본에 맞는 영상·사진을 찾아 줄마다 넣어 만들어요.',
            button: `${desk.persona.cta} →`,
            onStart: start,
          },
          {
            title: '🚀 Merrit가 알아서 제작',
            text: '대본 하나 뽑아 맞는 영상·사진까지 줄마다 넣고, 위에서 정한 받는 곳(캡컷·프리미어)에 완성 초안을 걸어둬요.',
            button: '프리패스 제작 →',
            onStart: () => startAlone(context, desk.member),
          },
        ]}
      />
    </>
  )
}

const workSteps = [
  ['🔍', '레퍼런스 뜯기', '따라 만들 쇼츠의 자막과 컷 타이밍을 줄 단위로 정리해요.'],
  ['✍️', '대본 초안 여러 안', 'Merrit 문법으로 대본을 여러 안 새로 써요 — 다음 화면에서 고르고 줄만 바꿔요.'],
  ['🎨', '꾸며서 내보내기', '자막 스타일과 첫 3초 훅을 얹어 캡컷·프리미어 초안으로 내보내요.'],
] as const
