/** What the longform PD is up to, one line for each picture of the member at work, in the pictures' order. */
export const longformWorkCaptions = [
  'Marlo PD가 원본 브이로그를 정주행하며 메모하고 있어요',
  '훅 포인트를 찾았나 봐요 — 대본이 타닥타닥 나가는 중!',
  '장면 시트가 산더미… 그래도 긴 호흡은 제 전문이라구요',
  '목소리 입히고 컷 맞추는 중 — 편집실 풀가동!',
] as const

export const longformDoneCapcutText = '완료! 캡컷에 초안 올려뒀어요'
export const longformDonePremiereText = '완료! 프리미어 프로젝트로 만들어 뒀어요'
