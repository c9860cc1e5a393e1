import { type BuiltinCourse, lessonsBy } from './lesson-texts.ts'

/** Where the company's money goes. */
export const moneyCourse: BuiltinCourse = {
  intro:
    '대표님, 돈 이야기는 미리 해 두는 게 마음 편하죠. **돈이 드는 자리는 딱 두 군데**예요. 어디인지만 알아 두시면 나머지는 걱정 없이 쓰셔도 돼요.',
  sections: [
    {
      title: '돈 드는 자리',
      lessons: lessonsBy('ferrin', 'ferrin', [
        [
          'paid-voices',
          '돈이 드는 목소리는 어떤 건가요?',
          'Typecast, Fish Audio, ElevenLabs, MiniMax의 목소리는 대표님이 그 회사에서 받은 키로 만들어요. 요금은 읽은 글자 수에 따라 그 회사가 청구해요.',
          '「무료」라고 적힌 목소리는 대표님 컴퓨터에서 만들어져요. 몇 번을 다시 녹음해도 돈이 들지 않아요.',
          '한 번 녹음한 문장은 보관해 둬요. 대본을 고치면 바뀐 줄만 새로 읽어요.',
          '회사마다 매달 무료로 주는 양이 있어요. 처음에는 그 안에서 충분히 들어 보세요.',
        ],
        [
          'outsourced-work',
          '외주제작에는 왜 돈이 드나요?',
          '긴 대본은 AI가 영상 전체를 읽고 써요. 읽고 쓴 만큼 요금이 나오고, 대표님의 키로 결제돼요.',
          '영상이 길고 다시 쓰는 횟수가 많을수록 요금도 늘어요. 처음에는 짧은 영상으로 한 편 만들어 보세요.',
          '쓴 금액은 제작이 끝날 때마다 알려 드리고, 경영지원 탭의 Ferrin 책상에 달마다 모아 둬요.',
          '키를 발급한 회사의 설정에서 한 달 한도를 정해 두면 예상보다 많이 나갈 일이 없어요.',
        ],
      ]),
    },
  ],
}
