import { type BuiltinCourse, lessonsBy } from './lesson-texts.ts'

/** How films are handed to the archive. */
export const archiveCourse: BuiltinCourse = {
  intro:
    '대표님, 원본은 저장만 해 두면 그냥 긴 영상이에요. **저한테 한 번만 맡겨 주시면** 그다음부터는 모든 PD가 필요한 장면을 바로 꺼내 써요.',
  sections: [
    {
      title: '원본 저장하기',
      lessons: lessonsBy('nolwen', 'nolwen', [
        [
          'store-originals',
          '원본 영상을 맡기는 방법',
          '영화·드라마나 예능 탭에서 Nolwen 팀장을 고르고, 「확보한 원본 분석·저장」에 영상 파일을 끌어다 놓으세요. 분석은 뒤에서 이어지니 다른 일을 하셔도 돼요.',
          '파일 이름은 「바다일기 12화.mp4」처럼 작품 이름과 회차를 넣어 주세요.',
          '자막 파일이 있으면 영상과 같은 폴더에 같은 이름으로 두세요. 대사를 찾는 솜씨가 훨씬 좋아져요.',
          '원본 파일은 옮기지 않고 있던 자리에서 읽어요. 맡긴 뒤에 지우거나 옮기면 장면을 꺼낼 수 없어요.',
          '사용 권리가 있는 영상만 맡겨 주세요.',
        ],
      ]),
    },
  ],
}
