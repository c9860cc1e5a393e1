import { withSubjectParticle } from '../../../../common/korean-particles.ts'
import { shortName } from '../../../../common/staff/staff-entry.ts'
import { RequiredChip } from '../../../api-keys/required-chip.tsx'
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
import { FacePicture } from '../../../staff-pictures/face-picture.tsx'
import { memberImages } from '../../../staff-pictures/persona-images.ts'
import { StyleEditor } from '../../../style-editor/style-editor.tsx'
import { useLibraryCount } from '../originals/use-library-count.ts'
import { remakeDeskOf } from '../remake-desks.ts'
import { chooseOriginal, useChosenOriginal } from '../run/choose-original.ts'
import { runRemake, startAlone, startTogether } from '../run/run-remake.ts'
import { DeskAtWork } from './desk-at-work.tsx'
import styles from './movie-remake-start.module.css'
import { OriginalRow } from './original-row.tsx'
import { isReferenceLink, ReferenceLinkField } from './reference-link-field.tsx'
import { RemakeWorkspace } from './remake-workspace.tsx'
import { SubtitleFileRow } from './subtitle-file-row.tsx'

interface RemakeDeskProps {
  readonly desk: DeskViewModel
}

/** The desks that remake films, series and overseas videos. */
export function MovieRemakeStart({ desk }: RemakeDeskProps) {
  const { session } = useOfficeRoom()
  const { prodError, stage } = desk.work
  const { showsPortrait, atWork } = remakeDeskOf(desk.member)
  if (stage !== 'input' && !desk.busy) return <RemakeWorkspace desk={desk} />
  return (
    <StartPage>
      <DeskHeader
        persona={desk.persona}
        session={session}
        marginBottom={0}
        {...(showsPortrait && { zoomSrc: memberImages(desk.member).portrait })}
      />
      <StyleEditor member={desk.member} locked={desk.busy} />
      {desk.received && <HandedOver note={desk.received} />}
      <StartCards>
        {desk.busy ? <DeskAtWork desk={desk} steps={workSteps} {...atWork} /> : <Order desk={desk} />}
      </StartCards>
      {prodError && <StartProblem text={prodError} />}
    </StartPage>
  )
}

function Order({ desk }: RemakeDeskProps) {
  const { context } = useOfficeRoom()
  const { member } = desk
  const chosen = useChosenOriginal(member)
  const isEmptyArchive = useLibraryCount() === 0
  const closed = !isReferenceLink(desk.typed)
  return (
    <>
      <StartCard>
        <StepHead number={1}>원본 영상과 레퍼런스영상 링크 넣기</StepHead>
        {isEmptyArchive && (
          <div className={styles.says}>
            <FacePicture src={memberImages(desk.member).face} />
            <p>
              <strong>원본은 Nolwen 팀장에게 먼저</strong> 넣어 주세요. 그래야 제가 꺼내 씁니다.
            </p>
          </div>
        )}
        <OriginalRow desk={desk} emptyArchive={isEmptyArchive ? emptyArchive : null}>
          <RequiredChip required />
        </OriginalRow>
        <ReferenceLinkField
          desk={desk}
          placeholder="레퍼런스 쇼츠 링크"
          closed={closed}
          onStart={() => void runRemake(context, member)}
        >
          <RequiredChip required />
        </ReferenceLinkField>
        {!desk.persona.hideSrtStep && (
          <SubtitleFileRow path={chosen.srtPath} onChange={(srtPath) => chooseOriginal(member, { srtPath })} />
        )}
      </StartCard>
      <MethodChoice
        closed={closed}
        methods={[
          {
            title: `⚡ ${withSubjectParticle(shortName(desk.persona))} 알아서 만들어요`,
            text: (
              <>
                대본부터 <strong>가이드 편집본</strong>까지 한 번에. 마무리만 하시면 돼요.
              </>
            ),
            button: '프리패스 제작 →',
            onStart: () => startAlone(context, member),
          },
          {
            title: '🎬 대표님과 같이 만들어요',
            text: (
              <>
                <strong>대본을 한 줄씩 같이</strong> 쓰고 고쳐요.
              </>
            ),
            button: '디테일 제작 →',
            onStart: () => startTogether(context, member),
          },
        ]}
      >
        {closed && (
          <p className={styles.hint}>
            <span className={styles.beside}>왼쪽에</span>
            <span className={styles.above}>위에</span> <strong>레퍼런스 쇼츠 링크</strong>를 넣으면 열려요.
          </p>
        )}
        {!closed && !chosen.work && (
          <p className={styles.hint}>작품을 안 고르면 맡긴 원본 전체를 뒤져요 — 알려주시면 더 빠릅니다.</p>
        )}
      </MethodChoice>
    </>
  )
}

const emptyArchive = { title: '먼저 원본을 저장해 주세요', text: 'Nolwen 팀장한테 맡긴 작품만 여기 나와요.' }

const workSteps = [
  ['🔍', '레퍼런스 뜯기', '따라 만들 쇼츠의 자막·컷 흐름을 줄 단위로 정리해요.'],
  ['🎬', '원본 대조', '맡기신 영화·드라마를 뒤져 같은 장면이 몇 분 몇 초에 있는지 찾아요.'],
  ['✍️', '대본 초안', '터진 구조 그대로 뼈대를 세워요 — 원본 대사는 그대로 둬요.'],
] as const
