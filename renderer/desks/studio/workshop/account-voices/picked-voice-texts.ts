import type { PickedVoiceProvider } from './picked-voices.ts'

export interface PickedVoiceTexts {
  readonly title: string
  readonly placeholder: string
  readonly inputLabel: string
  readonly open: string
  /** Where the service shows its voices. */
  readonly url: string
  readonly howTo: string
  readonly caution: string | null
  readonly gone: string
  readonly invalid: string
  readonly checking: string
  readonly notFound: string
}

const fish = 'fish.audio'

export const pickedVoiceTexts: Readonly<Record<PickedVoiceProvider, PickedVoiceTexts>> = {
  fishaudio: {
    title: `📌 ${fish} 에서 고른 목소리 추가`,
    placeholder: `${fish} 목소리 페이지 주소나 ID 붙여넣기`,
    inputLabel: `${fish} 목소리 주소`,
    open: `🔗 ${fish} 열기`,
    url: 'https://fish.audio/discovery',
    howTo: `${fish} 에서 마음에 드는 목소리를 열고 주소창의 주소를 복사해 붙여넣으세요.`,
    caution:
      '⚠ 쓸 권리가 있는 목소리만 추가하세요 — 실존 인물·캐릭터 목소리를 허락 없이 쓰면 법적 책임이 생길 수 있어요.',
    gone: `${fish} 에서 지워졌거나 비공개로 바뀌었을 수 있어요.`,
    invalid: `붙여넣은 글에서 목소리 ID 를 못 찾았어요 — ${fish} 목소리 페이지 주소를 붙여넣어 주세요.`,
    checking: `${fish} 에서 확인하는 중…`,
    notFound: '그 목소리를 불러오지 못했어요 — 비공개거나 지워진 목소리일 수 있어요. 주소를 다시 확인해 주세요.',
  },
  elevenlabs: {
    title: '📌 elevenlabs.io 에서 고른 목소리 추가',
    placeholder: '일레븐랩스 목소리 ID(20자)나 Voice Library 주소 붙여넣기',
    inputLabel: '일레븐랩스 목소리 ID',
    open: '🔗 Voice Library 열기',
    url: 'https://elevenlabs.io/app/voice-library',
    howTo:
      'Voice Library 에서 고른 목소리의 ID 나 주소를 붙여넣으세요 — My Voices 에 미리 담지 않아도 돼요. 처음 듣거나 녹음하면 일레븐랩스가 그 목소리를 내 계정 My Voices 에 저절로 담아, 그다음부터는 위 목록에 바로 떠요.',
    caution: null,
    gone: 'Voice Library 에서 내려갔을 수 있어요.',
    invalid:
      '붙여넣은 글에서 목소리 ID 를 못 찾았어요 — 일레븐랩스 목소리 ID(영문·숫자 20자)나 Voice Library 주소를 붙여넣어 주세요.',
    checking: '일레븐랩스에서 확인하는 중…',
    notFound:
      '그 목소리를 찾지 못했어요 — Voice Library 에 공개된 목소리인지, ID 를 대소문자까지 그대로 붙였는지 확인해 주세요.',
  },
}
