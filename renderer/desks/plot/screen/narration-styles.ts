import type { NarrationType } from '../../../../common/plot/plot-records.ts'

/** Two ways to tell a short, each with a colour of its own. */
export const narrationStyles: readonly {
  readonly id: NarrationType
  readonly icon: string
  readonly accent: string
  readonly description: string
  readonly example: string
}[] = [
  {
    id: 'highlight',
    icon: '🎬',
    accent: '#FFC857',
    description: '한 방 있는 명장면을 짧게 끊어 치는 명사형 나레이션 + 드립 자막. 칸마다 메인 자막 하나, 드립 두 개.',
    example: '서울 달동네의 명물 바보 방동구. 월급 20만 원에 행복한 동네 바보였고.',
  },
  {
    id: 'story',
    icon: '📖',
    accent: '#4FD1A5',
    description: '전지적 작가 시점으로 40초 동안 이어 읽는 나레이션 — 중간은 이어 가고, 마지막만 「~한다」.',
    example: '…다급히 차를 몰아 도망치기 시작하는데,',
  },
]
