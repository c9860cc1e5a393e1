import type { ConfirmOptions } from '../../../kit/dialogs/confirm.tsx'

/** What the movie-review desk says about making an episode again. */

export const newerFolderText =
  '새 버전에서 만든 작업 폴더예요 — 보기만 할 수 있어요. 다시 만들려면 앱을 업데이트해 주세요.'
export const noFinishedEpisodeTitle = '아직 완성한 편이 없어요'
export const noFinishedEpisodeText =
  '이 영화로 끝까지 만든 편이 없어요 — Nolwen 창고에서 같은 영화를 골라 다시 맡겨 주세요.'
export const unreadableSettingsText =
  '이 편을 만든 설정(만드는 방식)을 읽지 못했어요 — Nolwen 창고에서 같은 영화를 골라 다시 맡겨 주세요.'
export const remakeAgainLabel = '🔁 다시 만들기'
export const remakeAgainHint = '이 편을 만든 설정 그대로 다시 만들어요 — 대본을 다시 써야 하면 먼저 물어봐요.'
export const cannotRemakeText = '다시 만들 수 없어요'

export const replaceDraftConfirm: ConfirmOptions = {
  title: '캡컷의 같은 이름 초안을 새 판으로 바꿔요',
  description:
    '캡컷에서 고친 내용은 옛 판(보관)으로 남아요 — 캡컷 초안 폴더에 「.kept-날짜」가 붙은 폴더로 있어요.\n계속할까요?',
  confirmLabel: '새 판으로 만들기',
  danger: false,
}
