import { hasSearchMatch } from '../../../../common/search/search-match.ts'
import { Button } from '../../../kit/button.tsx'
import type { DeskViewModel } from '../../../office/desk/desk-view-model.ts'
import { PersonaCard } from '../../../office/desk/persona-card.tsx'
import { useOfficeRoom } from '../../../office/shell/office-room.ts'
import { ProgressCard } from '../../../production/progress/progress-card.tsx'
import { ProgressFootnote } from '../../../production/progress/progress-footnote.tsx'
import { MethodChoice } from '../../../production/start/method-choice.tsx'
import { StartCard, StartCards, StartPage, StartProblem, StepHead } from '../../../production/start/start-cards.tsx'
import {
  goOnWithoutOriginal,
  useGoesOnWithoutOriginal,
} from '../../../script-workspace/original/proceed-without-original.ts'
import { memberImages } from '../../../staff-pictures/persona-images.ts'
import { varietyPdChibiFrames } from '../../../staff-pictures/progress-images.ts'
import { StyleEditor } from '../../../style-editor/style-editor.tsx'
import { useLibraryCount } from '../originals/use-library-count.ts'
import { useChosenOriginal } from '../run/choose-original.ts'
import { startAlone, startTogether } from '../run/run-remake.ts'
import { startRemakeOver } from '../run/start-over.ts'
import { DeskAtWork } from './desk-at-work.tsx'
import { MissingBroadcast } from './missing-broadcast.tsx'
import { OriginalRow } from './original-row.tsx'
import { isReferenceLink, ReferenceLinkField } from './reference-link-field.tsx'
import { RemakeWorkspace } from './remake-workspace.tsx'

interface VarietyDeskProps {
  readonly desk: DeskViewModel
}

/** The desk that remakes variety shows, always out of a broadcast that the archive has. */
export function VarietyRemakeStart({ desk }: VarietyDeskProps) {
  const { busy, work } = desk
  const { stage, extract, original, origMatching } = work
  const goesOn = useGoesOnWithoutOriginal(extract)
  if (stage === 'export' && origMatching) return <SearchingScenes desk={desk} />
  const isStart = stage === 'input' || busy
  const isMissing = extract && !origMatching && !hasSearchMatch(original) && !goesOn
  if (!isStart && !isMissing) return <RemakeWorkspace desk={desk} />
  return (
    <StartPage>
      <PersonaCard
        face={memberImages(desk.member).face}
        title="예능 쇼츠"
        tag="예능 전문 PD"
        quote="나레이션과 방송 영상이 같이 있는 영상의 가이드 편집본을 제작 하겠습니다."
        zoomName="Pelby PD"
        zoomLine={'"이번 건 빵 터지게 뽑아 드릴게요."'}
      />
      <StyleEditor member={desk.member} locked={stage !== 'input'} />
      <StartCards>
        {busy && <DeskAtWork desk={desk} steps={workSteps} frames={varietyPdChibiFrames} />}
        {!isStart && extract && <MissingBroadcast desk={desk} onGoOn={() => goOnWithoutOriginal({ extract })} />}
        {stage === 'input' && <Order desk={desk} />}
      </StartCards>
    </StartPage>
  )
}

function SearchingScenes({ desk: { member, work } }: VarietyDeskProps) {
  const { context } = useOfficeRoom()
  return (
    <ProgressCard
      stage="match"
      title="원본에서 장면 찾는 중이에요"
      subtitle="확정하신 대본을 들고, 맡겨두신 원본 방송을 뒤져 장면 자리를 맞추고 있어요."
      live={work.matchDetail ?? '원본 방송을 받아 적는 중…'}
      pct={work.matchPct}
      startedAt={work.matchStartedAt}
    >
      <ProgressFootnote />
      <Button look="bannerQuiet" onClick={() => context.patch(member, { stage: 'compose', exp: {} })}>
        ‹ 대본 확인으로
      </Button>
      <Button look="bannerQuiet" onClick={() => startRemakeOver(context, member)}>
        취소
      </Button>
    </ProgressCard>
  )
}

function Order({ desk }: VarietyDeskProps) {
  const { context } = useOfficeRoom()
  const { member, work } = desk
  const chosen = useChosenOriginal(member)
  const isEmptyArchive = useLibraryCount() === 0
  const missing = !chosen.work
    ? '먼저 맡긴 원본 방송을 골라주세요'
    : isReferenceLink(desk.typed)
      ? null
      : '레퍼런스 예능 쇼츠 링크를 넣어주세요'
  const closed = missing !== null
  const start = () => startTogether(context, member)
  return (
    <>
      <StartCard>
        <StepHead number={1}>원본 영상과 레퍼런스영상 링크 넣기</StepHead>
        <OriginalRow desk={desk} episodes emptyArchive={isEmptyArchive ? emptyArchive : null} />
        <ReferenceLinkField desk={desk} placeholder={desk.persona.inputPh} closed={closed} onStart={start} />
        {work.prodError && <StartProblem text={work.prodError} />}
      </StartCard>
      <MethodChoice
        closed={closed}
        tip={missing}
        methods={[
          {
            title: '📝 대본까지 같이 제작',
            badge: '추천',
            text: '대본 초안을 눈으로 확인하고 골라 담은 다음에 조립해요.',
            button: `${desk.persona.cta} →`,
            onStart: start,
          },
          {
            title: '🚀 Pel PD가 알아서 제작',
            text: '대본 하나 뽑아 나레이션 녹음까지 Pelby이 알아서 끝내고, 완성 초안을 걸어둬요.',
            button: '프리패스 제작 →',
            onStart: () => startAlone(context, member),
          },
        ]}
      />
    </>
  )
}

const emptyArchive = {
  title: '먼저 원본 방송을 Nolwen 팀장한테 맡겨 주세요',
  text: '맡긴 방송만 여기 나와요 — 그 안에서 장면을 찾아 씁니다.',
}

const workSteps = [
  ['🔍', '레퍼런스 뜯기', '따라 만들 쇼츠의 자막·웃음 포인트를 줄 단위로 정리해요.'],
  ['📺', '원본 방송 대조', '맡기신 원본을 뒤져 같은 장면이 몇 분 몇 초에 있는지 찾아요.'],
  ['✍️', '대본 초안', 'Pelby 문법으로 나레이션을 새로 짜요 — 원본 육성 대사는 그대로 둬요.'],
] as const
