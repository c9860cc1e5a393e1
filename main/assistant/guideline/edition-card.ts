import type { AssistantEdition } from '../../../common/assistant/editions.ts'
import { fnv1a32, seededRandom } from '../../../common/hashing.ts'
import { drawCard, type RepertoireCard } from '../../../common/longform/repertoire-card.ts'
import { editionTables } from './card-tables.ts'

/** The same seed always gives the same card. A conversation's seed is the name of its folder. */
export function drawEditionCard(edition: AssistantEdition, seedText: string): RepertoireCard {
  const seed = seedText.trim() || 'pobbin'
  return drawCard(seed, seededRandom(fnv1a32(`${edition}:${seed}`)), editionTables[edition])
}

const title = '이번 편 레퍼토리 카드'

/** For the guideline: the angle of this episode. */
export function editionCardText(card: RepertoireCard): string {
  const [main, second] = card.targets
  const [one = '', two = ''] = card.devices
  return `# ${title} (#${card.seed}) — 카드와 헌법이 부딪치면 카드가 이긴다

다른 편, 다른 채널과 같은 레퍼토리로 모이면 실패다. 그래서 이번 편의 각도는 이 카드에서 가져온다. 다만 지어낸 사실 금지, 분량, 한 줄 길이, 출력 형식, 육성의 밀도는 카드도 바꾸지 못한다. 같은 대화에서 한 편을 더 쓰면 대비국, 도입, 엔딩, 마무리 인사를 모두 바꾼다.

- **주력 대비국**: ${main.name}(최소 2비트) · ${second.name}(최소 1비트). 다른 나라는 한 비트까지만 쓰고, 카드에 없는 나라는 기본으로 꺼내지 않는다.
  출발 소재 예 — ${main.name}: ${main.hints} / ${second.name}: ${second.hints}
  (예는 출발점일 뿐이다. 소재는 원본에서 나오고, 외국인이 자막에서 직접 말한 나라가 카드보다 먼저다.)
- **카타르시스 축**: ${card.spine.name} — ${card.spine.how} 이 축의 비트에 가장 큰 무게를 싣는다.
- **절정 순서**(어느 축이 먼저 터지는가): ${card.ladder}. 하나하나 세게 터뜨리되 이 순서를 지킨다.
- **도입 첫 줄**: ${card.opening} 도입 선언 다음에 오는 첫 훅 나레이션 한 줄의 모양만 정한다. 도입부의 순서는 계약을 따른다.
- **이번 편 장치**: ① ${one} ② ${two} 헌법의 다른 장치는 이번 편에 쓰지 않는다. 계약이 정한 도입 떡밥과 회수는 그대로 둔다.
- **엔딩 결**: ${card.ending}
- **마무리 인사(대본의 맨 마지막 줄)**: 「${card.closing}」 — 한 글자도 바꾸지 않고 대본의 마지막 줄로 쓴다.
- **화자 시그니처**: 정해진 문장이 없다. 자기소개와 맺음말은 화자 이름으로 이번 편에 맞게 새로 쓴다.
- **이번 편 금지 문구**(소진된 재고): ${card.banned.join(', ')}. 같은 뜻이 필요하면 새 문장으로 쓴다.`
}

/** Stands in the card's place where a guideline is only looked at. */
export const cardPlaceholderText = `# ${title}

(대화를 열 때마다 앱이 새로 뽑아 이 자리에 넣어요 — 편마다 다른 각도. 기억으로 고칠 수 없는 자리예요.)`
