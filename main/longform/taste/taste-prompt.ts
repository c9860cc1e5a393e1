import type { LengthTarget } from '../../../common/longform/length-targets.ts'
import type { TasteSelection } from '../../../common/longform/taste-memory.ts'

/** The user's standing wishes, as the writer reads them. How long the script is stands there in any case. */
export function tasteMemoryPromptBlock({ rules, skills }: TasteSelection, { min, max, minutes }: LengthTarget): string {
  return [
    ...(rules.length > 0
      ? [
          '## 대표님의 상시 지시 (취향 노트)',
          '모든 편에 적용된다. 헌법·계약과 부딪히면 이 지시가 우선한다(기밀과 안전 조항만 예외).',
          ...rules.map((rule) => `- ${rule}`),
          '',
        ]
      : []),
    ...(skills.length > 0
      ? [
          '## 이번 편에 적용하는 스킬 (대표님이 이름 붙여 둔 지시 묶음 — 상시 지시와 같은 무게)',
          ...skills.flatMap(({ name, body }) => [`### ${name}`, body, '']),
        ]
      : []),
    '## 분량',
    `나레이션 대본 **${min}~${max}줄**(약 ${minutes}분). 헌법이나 위의 지시에 다른 줄 수가 있어도 이 숫자를 지킨다.`,
  ].join('\n')
}
