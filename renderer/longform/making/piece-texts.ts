/** What every desk says of a long piece that doesn't come about. */

export const notWrittenText = (why: string) => `대본을 완성하지 못했어요 — ${why}`
export const incompleteText = (missing: readonly string[]) =>
  `대본은 나왔는데 빠진 파일이 있어요: ${missing.join(', ')}`
export const interruptedText = '대본 쓰기가 중간에 끊겼어요 — 다시 맡기면 받아 둔 재료부터 이어 가요.'
export const cutOffText =
  '앱이 꺼지면서 만들던 영상이 멈췄어요 — 최근 프로젝트에 있으면 이어서 만들 수 있어요. 없으면 대본이 나오기 전이었으니 같은 링크로 다시 맡겨 주세요.'
