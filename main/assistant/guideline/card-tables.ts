import type { AssistantEdition } from '../../../common/assistant/editions.ts'
import { climaxOrders, koreaTables, type RepertoireTables } from '../../../common/longform/repertoire-tables.ts'

/**
 * What an episode can be built around in each edition. The order of the rows and the weights decide which card a
 * conversation gets, so rows are only ever reworded, never moved.
 */

type Countries = RepertoireTables['countries']

/** Travellers' nuisances that every edition may set itself against. */
const sharedTargets: Countries = [
  [{ name: '영국', hints: '비싼 외식비, 잦은 열차 지연, 일찍 닫는 가게, 휴대폰 날치기' }, 3],
  [{ name: '프랑스', hints: '소매치기, 파업으로 멈추는 지하철, 돈 내는 화장실, 무뚝뚝한 응대' }, 3],
  [{ name: '독일', hints: '일요일에 닫는 가게, 늦는 기차, 카드 안 받는 식당, 느린 인터넷' }, 2],
  [{ name: '이탈리아', hints: '자릿세, 관광지 소매치기, 늦는 버스, 돈 내는 화장실' }, 2],
  [{ name: '호주', hints: '비싼 외식비, 일찍 닫는 가게, 뜸한 버스' }, 3],
  [{ name: '캐나다', hints: '팁과 세금이 붙는 가격, 긴 병원 대기, 뜸한 버스, 비싼 통신비' }, 2],
]

const americaHints = '팁과 세금이 붙는 가격, 밤거리 걱정, 차 없이는 힘든 이동, 비싼 병원비'

const vietnam: RepertoireTables = {
  countries: [
    [{ name: '미국', hints: americaHints }, 6],
    ...sharedTargets,
    [{ name: '일본', hints: '비싼 교통비, 현금만 받는 가게, 일찍 끊기는 막차, 혼자 먹는 조용한 식당' }, 3],
    [{ name: '싱가포르', hints: '비싼 숙소와 음식값, 곳곳의 벌금 표지, 더위 속 긴 줄' }, 3],
    [{ name: '태국', hints: '택시 바가지, 외국인 가격, 관광지 호객, 끝없는 교통 체증' }, 4],
  ],
  axes: [
    { name: '돈', how: '한 그릇, 한 잔의 값을 메뉴판과 거스름돈으로 보여 주고 고향의 값과 나란히 놓는다.' },
    { name: '맛', how: '첫술에 터진 표정과 빈 그릇으로 증명하고, 맛의 설명은 나레이션이 짧게 맡는다.' },
    { name: '정', how: '덤을 얹어 주는 손, 길을 건네주는 팔처럼 먼저 내민 손길로 온기를 보여 준다.' },
    { name: '활기', how: '오토바이 물결과 길가 의자, 새벽 시장의 소리로 거리의 살아 있는 힘을 느끼게 한다.' },
    { name: '편리', how: '부르면 바로 오는 오토바이, 늦게까지 여는 가게처럼 기다림이 없는 순간을 잡는다.' },
    { name: '안심', how: '낯선 골목에서 도움을 받고 어깨의 긴장이 풀리는 순간을 그대로 보여 준다.' },
  ],
  orders: [
    '돈 → 맛 → 활기 → 안심 → 정 → 정체성',
    '맛 → 돈 → 편리 → 활기 → 정 → 정체성',
    '정 → 맛 → 돈 → 편리 → 안심 → 정체성(정으로 열고 정체성으로 닫는다)',
    '활기 → 맛 → 돈 → 안심 → 정 → 정체성(거리의 열기에서 시작한다)',
  ],
  closings: [
    'Chúc quý vị luôn mạnh khỏe và hạnh phúc.',
    'Chúc quý vị một ngày thật bình an.',
    'Cảm ơn quý vị đã ở lại đến phút cuối cùng.',
    'Hẹn gặp lại quý vị trong câu chuyện lần sau.',
    'Chúc gia đình quý vị luôn đầy ắp tiếng cười.',
    'Mong mỗi ngày của quý vị đều có một điều vui.',
    'Nếu thấy ấm lòng, xin hãy kể lại cho người thân nghe.',
    'Chúc quý vị tối nay ngủ thật ngon.',
    'Xin gửi đến quý vị lời cảm ơn chân thành nhất.',
    'Chúc quý vị sức khỏe dồi dào và vạn sự như ý.',
  ],
  phrases: [
    '"Việt Nam tuyệt vời"(되풀이하는 마무리 후렴으로)',
    '"không thể tin nổi"(첫 훅 문장으로)',
    '"cả thế giới phải ngả mũ"',
    '"nước mắt cứ thế tuôn rơi"',
    '"thiên đường là đây"',
    '"đúng là chỉ có ở Việt Nam"(장면마다)',
    '"khoảnh khắc ấy đã thay đổi tất cả"',
    '"trái tim tan chảy"',
    '"không nói nên lời"(감탄 장면마다)',
  ],
}

const taiwan: RepertoireTables = {
  countries: [
    [{ name: '미국', hints: americaHints }, 6],
    [{ name: '일본', hints: '비싼 교통비, 현금만 받는 가게, 일찍 끊기는 막차, 까다로운 쓰레기 버리기' }, 5],
    ...sharedTargets,
    [{ name: '싱가포르', hints: '비싼 숙소와 음식값, 곳곳의 벌금 표지, 더위 속 긴 줄' }, 3],
    [{ name: '태국', hints: '택시 바가지, 관광지 호객, 끝없는 교통 체증' }, 2],
  ],
  axes: [
    { name: '편리', how: '편의점 한 곳, 교통카드 한 장으로 일이 끝나는 모습을 걸음 수와 분으로 보여 준다.' },
    { name: '돈', how: '야시장과 지하철의 값을 영수증으로 보여 주고 고향의 값과 나란히 놓는다.' },
    { name: '맛', how: '줄 선 노점의 첫입에 터진 표정으로 증명하고, 맛의 설명은 나레이션이 짧게 맡는다.' },
    { name: '깨끗함', how: '휴지 하나 없는 승강장과 화장실에서 멈칫한 발걸음을 그대로 보여 준다.' },
    { name: '안심', how: '밤길, 자리에 두고 온 가방, 돌아온 지갑으로 두려움이 사라지는 순간을 잡는다.' },
    { name: '정', how: '길을 끝까지 데려다준 사람, 덤을 얹은 주인의 손으로 섬의 온기를 보여 준다.' },
  ],
  orders: [
    '편리 → 돈 → 맛 → 안심 → 정 → 정체성',
    '맛 → 편리 → 깨끗함 → 안심 → 정 → 정체성',
    '정 → 편리 → 돈 → 맛 → 안심 → 정체성(정으로 열고 정체성으로 닫는다)',
    '깨끗함 → 안심 → 편리 → 맛 → 정 → 정체성(몸의 안도에서 시작한다)',
  ],
  closings: [
    '祝各位觀眾身體健康，天天開心。',
    '謝謝您陪我們看到最後。',
    '願您今天也有一件溫暖的小事。',
    '祝您全家平安，笑口常開。',
    '我們下一個故事再見。',
    '今晚也祝您一夜好眠。',
    '覺得暖心的話，也請說給家人聽。',
    '願您的每一天都順順利利。',
    '有您在，這個故事才完整。',
    '祝您福氣滿滿，平安喜樂。',
  ],
  phrases: [
    '"台灣最美的風景是人"(되풀이하는 마무리 후렴으로)',
    '"太不可思議了"(첫 훅 문장으로)',
    '"全世界都驚呆了"',
    '"眼淚停不下來"',
    '"這裡就是天堂"',
    '"只有台灣才有"(장면마다)',
    '"那一刻改變了一切"',
    '"整個人都融化了"',
    '"說不出話來"(감탄 장면마다)',
  ],
}

const japan: RepertoireTables = {
  countries: [
    [{ name: '미국', hints: americaHints }, 6],
    ...sharedTargets,
    [{ name: '태국', hints: '택시 바가지, 끝없는 교통 체증, 마실 수 없는 수돗물' }, 2],
    [{ name: '싱가포르', hints: '비싼 숙소와 음식값, 곳곳의 벌금 표지, 더위 속 긴 줄' }, 2],
    [{ name: '인도', hints: '혼잡한 기차, 물갈이 걱정, 끈질긴 호객, 공중화장실 부족' }, 2],
  ],
  axes: [
    { name: '편리', how: '편의점과 자판기, 역 안내에서 막힘없이 풀리는 순간을 걸음과 분으로 보여 준다.' },
    { name: '시간', how: '일 분도 어긋나지 않는 열차를 시계와 함께 보여 주고 고향의 기다림과 나란히 놓는다.' },
    { name: '깨끗함', how: '거리와 화장실 앞에서 멈칫한 발걸음과 눈길을 그대로 보여 준다.' },
    { name: '안심', how: '두고 온 물건이 돌아오는 순간, 혼자 걷는 밤길로 두려움이 사라지는 때를 잡는다.' },
    { name: '정', how: '길을 함께 걸어 준 사람, 두 손으로 건네는 가게 주인의 손으로 온기를 보여 준다.' },
    { name: '맛', how: '첫입에 멈춘 젓가락과 빈 그릇으로 증명하고, 맛의 설명은 나레이션이 짧게 맡는다.' },
  ],
  orders: [
    '편리 → 시간 → 깨끗함 → 안심 → 정 → 정체성',
    '맛 → 편리 → 깨끗함 → 시간 → 정 → 정체성',
    '정 → 편리 → 시간 → 맛 → 안심 → 정체성(정으로 열고 정체성으로 닫는다)',
    '깨끗함 → 안심 → 편리 → 맛 → 정 → 정체성(몸의 안도에서 시작한다)',
  ],
  closings: [
    '皆さま、どうぞいつまでもお元気で。',
    '最後までご覧いただき、ありがとうございました。',
    '今日も穏やかな一日になりますように。',
    '皆さまの毎日に、笑顔がありますように。',
    'また次のお話でお会いしましょう。',
    '今夜もゆっくりお休みください。',
    '心が温まったら、大切な方にも伝えてください。',
    'ご家族の皆さまが健やかでありますように。',
    '皆さまがいてこそのお話でした。',
    'どうか、お体を大切になさってください。',
  ],
  phrases: [
    '"やっぱり日本"(되풀이하는 마무리 후렴으로)',
    '"信じられない出来事が起きました"(첫 훅 문장으로)',
    '"世界が驚いた"',
    '"涙が止まりませんでした"',
    '"ここは天国ですか"',
    '"日本人だけが知らない"',
    '"その瞬間、すべてが変わりました"',
    '"胸が熱くなります"(장을 닫는 말로)',
    '"言葉を失いました"(감탄 장면마다)',
  ],
}

/** The longform writer sets a blank before its notes; here there is none. */
const korea: RepertoireTables = { ...koreaTables, orders: climaxOrders.map((order) => order.replace(' (', '(')) }

export const editionTables: Readonly<Record<AssistantEdition, RepertoireTables>> = { korea, vietnam, taiwan, japan }
