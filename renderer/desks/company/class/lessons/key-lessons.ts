import { type BuiltinCourse, lessonsBy } from './lesson-texts.ts'

/** What an API key is, and how the user gets each of them. */
export const keyCourse: BuiltinCourse = {
  intro:
    '대표님, API 키는 이름만 어렵지 **회사끼리 주고받는 출입증**이에요. 필요한 것만 하나씩 받아 오시면 연결은 제가 다 해 드려요.',
  sections: [
    {
      title: '내 계정 연결하기',
      lessons: lessonsBy('hadric', 'hadric', [
        [
          'what-is-a-key',
          'API 키가 뭔가요?',
          'API 키는 다른 회사의 서비스를 쓸 때 「이 사람은 우리 회원이에요」라고 알려 주는 긴 글자예요. 키로 쓴 만큼 그 계정에 기록되니 비밀번호처럼 다뤄 주세요.',
          '키를 받으면 경영지원 탭의 Hadric 책상에 붙여넣고 「저장」을 누르세요. 한 번이면 돼요.',
          '저장한 키는 암호로 바꿔 이 컴퓨터에만 보관해요.',
          '메신저나 화면 공유로 키를 보여 주지 마세요. 새어 나갔다면 발급한 곳에서 지우고 새로 받으면 돼요.',
        ],
        [
          'which-key',
          '나는 어떤 키가 필요한가요?',
          '무료 목소리로 쇼츠만 만드신다면 키가 하나도 없어도 돼요. 하고 싶은 일에 맞춰 필요한 것만 받으세요.',
          '관심 채널의 새 영상을 지켜보려면 YouTube Data API 키. 발급도 사용도 무료예요.',
          'Marlo PD에게 롱폼을 맡기려면 Gemini API 키. 대본을 쓴 만큼 요금이 나와요.',
          'Zorrow PD의 대본을 클로드로 쓰고 싶다면 Claude API 키.',
          '유료 성우를 쓰고 싶다면 그 목소리 회사의 키 하나만 있으면 돼요.',
        ],
      ]),
    },
    {
      title: '서비스별 API 발급방법',
      lessons: lessonsBy('hadric', 'hadric', [
        [
          'youtube-key',
          'YouTube Data API 키 받기',
          'Google Cloud Console에서 5분이면 받을 수 있어요. 카드를 등록하지 않아도 하루 기본 할당량은 무료예요.',
          'Google Cloud Console에 로그인하고 새 프로젝트를 만드세요. 이름은 아무거나 괜찮아요.',
          '「API 및 서비스 → 라이브러리」에서 「YouTube Data API v3」를 찾아 「사용」을 누르세요.',
          '「사용자 인증 정보 → 사용자 인증 정보 만들기 → API 키」를 누르면 키가 나와요.',
          '키를 복사해 Hadric 책상에 저장하세요. 저장하면 키가 맞는지 바로 확인해 드려요.',
        ],
        [
          'gemini-key',
          'Gemini API 키 받기',
          'Google AI Studio에서 받아요. YouTube 키와는 다른 키라서 따로 받아야 해요.',
          'Google AI Studio에 로그인하고 「API 키 만들기」를 누르세요.',
          '긴 대본을 쓰려면 결제 수단을 연결해 주세요. 무료 한도만으로는 중간에 멈출 수 있어요.',
          '예전에 받은 키는 곧 쓸 수 없게 돼요. 화면에 「새 키 필요」가 보이면 새로 만들어 바꿔 넣으세요.',
        ],
        [
          'claude-key',
          'Claude API 키 받기',
          'Claude Console에서 받아요. 채팅에서 쓰는 유료 구독과는 요금이 따로예요.',
          'Claude Console에 가입하고 결제 메뉴에서 크레딧을 조금 충전하세요.',
          '「API Keys」에서 새 키를 만드세요. 키는 그때 한 번만 보이니 창을 닫기 전에 복사하세요.',
          '자동 충전을 꺼 두면 넣어 둔 만큼만 쓰고 멈춰요.',
        ],
      ]),
    },
    {
      title: 'TTS(AI음성) API 발급방법',
      lessons: lessonsBy('hadric', 'hadric', [
        [
          'fishaudio-key',
          'Fish Audio API 키 받기',
          '제작팀이 골라 둔 목소리 프리셋을 쓸 때 필요한 키예요. 한국어 나레이션이 자연스러워서 처음 받는 키로 좋아요.',
          'Fish Audio에 가입하고 「API Keys」 메뉴에서 새 키를 만드세요.',
          'API 잔액은 앱 구독과 따로 관리돼요. 소리가 나오지 않으면 잔액부터 확인하세요.',
        ],
        [
          'minimax-key',
          'MiniMax API 키 받기',
          '감정이 실린 목소리가 장점인 서비스예요. 처음부터 유료라서 소액만 충전하고 시작하시는 걸 권해요.',
          'MiniMax 플랫폼에 가입하고 계정 메뉴의 API 키 화면에서 키를 만드세요.',
          '국제용과 중국용 사이트의 키가 서로 달라요. Hadric 책상의 「발급」 단추로 들어가면 맞는 곳이 열려요.',
        ],
        [
          'elevenlabs-key',
          'ElevenLabs API 키 받기',
          '목소리 종류가 가장 많은 서비스예요. 매달 조금씩 무료로 써 볼 수 있어요.',
          'ElevenLabs에 로그인하고 설정의 「API Keys」에서 새 키를 만드세요.',
          '권한을 고르라고 하면 「Text to Speech」와 「Voices」를 켜 주세요. 꺼져 있으면 목소리 목록이 나오지 않아요.',
          '키는 만들 때 한 번만 보여요. 복사한 다음 창을 닫으세요.',
        ],
        [
          'typecast-key',
          'Typecast API 키 받기',
          '한국어 성우가 많은 국내 서비스예요. 화면이 한국어라 처음 받아 보시기에 가장 쉬워요.',
          'Typecast에 로그인하고 개발자 메뉴의 「API 키」에서 새 키를 만드세요.',
          'API 요금제는 웹 편집기 요금제와 따로예요. 무료 요금제로 먼저 들어 보세요.',
          '키를 저장하면 내보내기의 목소리 목록에서 Typecast 성우를 고를 수 있어요.',
        ],
      ]),
    },
  ],
}
