import type { DeskStyleChips } from '../../../common/staff/figure-copy.ts'

const label = '하는 일'

const duties: Readonly<Record<'scout' | 'rights' | 'hotclip', DeskStyleChips>> = {
  scout: {
    label,
    chips: ['🔑 키워드 수집', '🎬 롱폼만'],
    desc: 'Marlo PD가 쓰는 검색어에 일본어·스페인어·러시아어까지 더해, 유튜브를 매일 대신 검색해 롱폼만 모아 둬요.',
  },
  rights: {
    label,
    chips: ['🛡 생존 기록', '⚠ 위험 작품 표시'],
    desc: '영화·드라마 영상이 며칠 버텼는지, 언제 잘렸는지 매일 적어 둬요 — 따라 만들기 전에 위험한 작품을 피하시라고요.',
  },
  hotclip: {
    label,
    chips: ['🌏 세계 훑기', '🔥 터진 영상만'],
    desc: '채널을 하나도 안 담아두셔도 제가 전 세계를 돌아요 — 그 채널 평소보다 유난히 크게 터진 것만 골라 옵니다.',
  },
}

/** What the trend scout does on each of the screens that show the member. */
export function deskDutyChips(screen: string): DeskStyleChips {
  return screen === 'scout' || screen === 'rights' ? duties[screen] : duties.hotclip
}
