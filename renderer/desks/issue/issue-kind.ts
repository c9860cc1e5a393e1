/*
 * Tells the machinery that short desks share how this one makes its shorts: the lanes to choose
 * from, the words and pictures, the project's folder and saving, and the search for material. The
 * shared code is handed issueKind and calls its functions. A confirmed script goes to
 * confirmScript, which keeps the earlier material or starts a search with issueKind again.
 */
import type { IssueScript, LongReference } from '../../../common/issue/issue-records.ts'
import type { DeskContext } from '../../office/actions/desk-context.ts'
import { registerProjectSave } from '../../production/saving/project-saving.ts'
import { findMaterial } from '../../retelling/making/find-material.ts'
import { keepMaterials, keepOrSearch, startResearch } from '../../retelling/making/research.ts'
import { limitMinutes, spokenDuration } from '../../retelling/rules/reference-script.ts'
import type { LongReferenceNotice, ShortKind, StyleLane } from '../../retelling/short-kind.ts'
import { issuePdChibiFrames, issuePdStageFaces } from '../../staff-pictures/progress-images.ts'
import { issueBoard } from './issue-board.ts'
import { issueProjects } from './project/issue-projects.ts'

/**
 * The ids are the lanes that longReferenceNotice below works with, so a renamed id has to change
 * there as well.
 */
const issueStyleLanes: readonly StyleLane[] = [
  {
    id: 'reference',
    icon: '📐',
    name: '레퍼런스와 같은 구성으로 제작',
    desc: '레퍼런스의 말투와 뉘앙스를 따라가요 — 레퍼런스 줄을 골격 삼아 순서와 호흡은 지키고 문장은 새로 변주해요. 레퍼런스가 바뀌면 대본 결도 따라 바뀌어요.',
    color: '#FFD34E',
    style: 'issue_reference',
  },
  {
    id: 'arlith',
    icon: '✨',
    name: 'Arlith 스타일로 제작',
    desc: '어떤 레퍼런스를 넣어도 Arlith의 말투와 뉘앙스로 — 소재만 가져와 Arlith 공식(결과 훅 → 과거 → 전환 → 반응 → 질문)으로 처음부터 새로 짜요.',
    color: '#7CC4FF',
    style: 'issue',
  },
]

/** How shorts about people are made. */
export const issueKind: ShortKind = {
  desk: issueBoard,
  lanes: issueStyleLanes,
  frames: issuePdChibiFrames,
  faces: issuePdStageFaces,
  texts: {
    card: {
      title: '인물이슈 쇼츠',
      tag: '인물 이슈 전문 PD',
      quote: '잘된 인물 쇼츠의 소재만 따서, 우리 말 나레이션과 관련 자료로 완성 초안을 제작하겠습니다.',
    },
    linkHead: '잘된 인물 쇼츠 링크 넣기',
    linkMissing: '잘된 인물 쇼츠 링크를 넣어주세요',
    keywordExamples: '홍길동 시상식, 홍길동 공항 인터뷰',
    methodHead: '제작 방법 선택',
    afterConfirm: ['🖼', '확정하면 재료 찾기', '대본을 확정하면 인물 사진과 쓸 만한 영상을 찾아 보여 줘요.'],
    longReference: longReferenceNotice,
    tellsHandOver: true,
  },
  newFolder: ({ bridge }, request) => bridge.issueNewProject(request),
  keepProject: (context, project) => registerProjectSave(context, issueProjects, issueBoard.member, project, null),
  onScript: (context, script) => void confirmScript(context, script),
  research: findMaterial,
}

/**
 * The text depends on the lane that was chosen, but the button leads to 'arlith' from either.
 */
export function longReferenceNotice({ duration_sec, limit_sec, lane }: LongReference): LongReferenceNotice {
  return {
    head: `이 영상은 ${spokenDuration(duration_sec)}짜리예요 — Arlith는 ${limitMinutes(limit_sec)}분 이하 쇼츠를 레퍼런스로 받아요.`,
    body:
      lane === 'reference'
        ? '「레퍼런스와 같은 구성」은 레퍼런스 자막 줄 수만큼 대본을 써서, 이 영상이면 대본·목소리·내보내기가 영상 길이만큼 길어져요. 쇼츠 링크로 바꾸거나 「Arlith 스타일」로 진행해 주세요.'
        : '「Arlith 스타일」은 55초 대본을 새로 쓰니 긴 영상에서도 소재는 뽑을 수 있어요. 다만 영상을 끝까지 읽어야 해서, 긴 만큼 시간이 더 걸려요.',
    goOn: { lane: 'arlith', label: '그래도 「Arlith 스타일」로 진행 →' },
  }
}

function confirmScript(context: DeskContext, script: IssueScript): Promise<void> {
  const { photos, clipPool, project } = issueBoard.board.get()
  // Finds count only in a reopened project, and only if there is a clip or a picture that the user
  // did not add. Five found pictures count there; a lone file of the user's does not.
  return keepOrSearch(context, issueBoard, {
    // The user's own files stay in any case.
    hasFinds: Boolean(project?.reopened && (clipPool?.length || photos?.some(({ added }) => !added))),
    question: {
      title: '자료조사를 다시 할까요?',
      body: '지난번에 찾아 둔 영상·사진이 있어요. 직접 넣은 파일은 다시 찾아도 그대로 남아요.',
      keepLabel: '지난 재료 그대로',
    },
    keep: () => keepMaterials(context, issueBoard, script),
    // Not awaited, so confirmScript can end while the search is still running.
    search: () => void startResearch(context, issueKind, script),
  })
}
