/** What a click on a proposed line does. */
export function placeHint(freeSlots: boolean): string {
  const place = freeSlots ? '첫 빈 자리' : '같은 타임코드 자리'
  return `클릭하면 ③최종 대본의 ${place}에 담겨요 — 원하는 자리로 끌어다 놓을 수도 있어요`
}
