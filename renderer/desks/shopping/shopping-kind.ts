import type { LongReference } from '../../../common/issue/issue-records.ts'
import { limitMinutes, spokenDuration } from '../../retelling/rules/reference-script.ts'
import type { LongReferenceNotice, ShortKind } from '../../retelling/short-kind.ts'
import { shoppingPdChibiFrames, shoppingPdStageFaces } from '../../staff-pictures/progress-images.ts'
import { scenePlan } from './scenes/scene-plan.ts'
import { changeScene, confirmScript, findScenes } from './scenes/scene-work.ts'
import { shoppingBoards } from './shopping-boards.ts'
import { type ShoppingMember, shoppingArticleParams } from './shopping-desks.ts'

/** How shorts about products are made. */
function kindOf(member: ShoppingMember): ShortKind {
  const desk = shoppingBoards[member]
  const kind: ShortKind = {
    desk,
    lanes: [
      {
        id: 'reference',
        icon: '📐',
        name: '레퍼런스와 같은 구성으로 제작',
        desc: '레퍼런스의 말투와 뉘앙스를 따라가요 — 레퍼런스 줄을 골격 삼아 순서와 호흡은 지키고 문장은 새로 변주해요. 레퍼런스가 바뀌면 대본 결도 따라 바뀌어요.',
        color: '#FFD34E',
        style: 'shopping_reference',
      },
    ],
    frames: shoppingPdChibiFrames,
    faces: shoppingPdStageFaces,
    texts: {
      card: {
        title: '쇼핑 쇼츠',
        tag: '쇼핑 전문 PD',
        quote: '잘된 쇼핑 쇼츠의 소재만 따서, 우리 말 나레이션과 관련 자료로 완성 초안을 제작하겠습니다.',
      },
      linkHead: '잘된 쇼핑 쇼츠 링크 넣기',
      linkMissing: '잘된 쇼핑 쇼츠 링크를 넣어주세요',
      keywordExamples: '바삭 초코칩 쿠키, 초코칩 쿠키 클로즈업',
      methodHead: '제작 방법',
      afterConfirm: [
        '🖼',
        '확정하면 장면 찾기',
        '대본을 확정하면 장면마다 맞는 영상·사진을 찾아 보여 줘요(못 찾은 장면은 AI 가 그려요). 보고 바꾼 뒤 제작하시면 돼요.',
      ],
      longReference: longReferenceNotice,
    },
    newFolder: ({ bridge }, request) => bridge.shoppingNewWorkDir(request),
    onScript: (context, script) => void confirmScript(context, kind, script),
    research: findScenes,
    changeScene,
    exportExtras: ({ channelName }) => {
      const { scenes } = desk.board.get()
      return {
        request: scenes ? { scene_plan: scenePlan(scenes) } : {},
        style: shoppingArticleParams(member, channelName),
      }
    },
    learnsWait: true,
  }
  return kind
}

export const shoppingKinds: Readonly<Record<ShoppingMember, ShortKind>> = {
  shoppd: kindOf('shoppd'),
  shoppd2: kindOf('shoppd2'),
}

/** A long video is never retold here. */
function longReferenceNotice({ duration_sec, limit_sec }: LongReference): LongReferenceNotice {
  const minutes = limitMinutes(limit_sec)
  return {
    head: `이 영상은 ${spokenDuration(duration_sec)}짜리예요 — Tobrin는 ${minutes}분 이하 쇼츠를 레퍼런스로 받아요.`,
    body: `「레퍼런스와 같은 구성」은 레퍼런스 자막 줄 수만큼 대본을 써서, 이 영상이면 대본·목소리·내보내기가 영상 길이만큼 길어져요. ${minutes}분 이하 쇼츠 링크로 바꿔 주세요.`,
  }
}
