/** What a piece can't begin or go on without. */

export const channelSetupMissingBeforeScript =
  '채널 설정이 아직 없어요. 위 「🎨 API 등록 및 스타일」에서 채널명을 저장하거나 목소리를 골라 주세요 — 대본을 쓰기 전에 멈췄어요.'

export const channelSetupMissingBeforeAssembly =
  '채널 설정이 없어 영상 조립 전에 멈췄어요. 대본은 만들어 뒀어요 — 위 「🎨 API 등록 및 스타일」에서 채널명을 저장하거나 목소리를 고른 뒤 「↻ 이어서 만들기」를 누르면 이 대본으로 이어서 만들어요(대본을 다시 쓰지 않아요).'
