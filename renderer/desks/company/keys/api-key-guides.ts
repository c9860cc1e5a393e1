import { chatPd, longformPd } from '../../../../common/staff/desk-roles.ts'
import { staffDisplayNames } from '../../../../common/staff/staff-display-names.ts'
import type { ApiKeyId } from '../../../api-keys/key-access.ts'
import { apiKeyIssuers } from '../../../api-keys/key-issuers.ts'

/** What the user should know of a key before they register it. */
export interface ApiKeyGuide {
  readonly id: ApiKeyId
  /** Begins a new group of rows. */
  readonly group?: string
  readonly name: string
  /** Empty when nobody uses it. */
  readonly usedBy: string
  readonly desc: string
  readonly issueUrl: string
  readonly issueLabel: string
  readonly placeholder: string
  readonly free: boolean
}

const nameOf = (member: string) => staffDisplayNames([member])[0]
const withPd = (name: string) => `${name} PD`

/** The keys in the order in which the developer asks for them. Members whom users don't meet are left out. */
export const apiKeyGuides: readonly ApiKeyGuide[] = [
  {
    id: 'youtube',
    name: 'YouTube Data API 키',
    usedBy: nameOf('kivra') ?? '관심 채널 추적',
    desc: `${phrase(nameOf('kivra'), (name) => `${name}가 `)}담아둔 채널의 최신 업로드와 조회수를 확인할 때 씁니다. 없어도 나머지 기능은 동작해요.`,
    ...apiKeyIssuers.youtube,
    free: true,
  },
  {
    id: 'gemini',
    group: '롱폼 외주',
    name: 'Gemini API 키',
    usedBy: `${phrase(nameOf(longformPd), (name) => `${withPd(name)} `)}롱폼 대본`,
    desc: `${phrase(nameOf(longformPd), (name) => `${withPd(name)}가 `)}롱폼 대본을 쓸 때 씁니다. Gemini 요금은 본인 키로 결제돼요. 키는 대본을 쓸 때만 서버로 전달되고 저장되지 않아요.`,
    ...apiKeyIssuers.gemini,
    free: false,
  },
  {
    id: 'anthropic',
    name: 'Claude API 키',
    usedBy: staffDisplayNames([chatPd, 'zorrow']).map(withPd).join(' · '),
    desc: `${phrase(nameOf(chatPd), (name) => `${withPd(name)} 대본 집필과, `)}설정에서 Zorrow 대본 엔진을 클로드로 바꿨을 때 씁니다. 비용은 본인 키로 결제되고, 앱은 키를 서버로 보내지 않아요.${phrase(nameOf(chatPd), (name) => ` ${withPd(name)} 화면의 「API 등록 및 스타일」에서 넣어도 같은 키예요.`)}`,
    ...apiKeyIssuers.anthropic,
    free: false,
  },
  {
    id: 'typecast',
    group: '목소리',
    name: 'Typecast API 키',
    usedBy: '내레이션(TTS)',
    desc: '내보내기에서 Typecast 목소리를 고르면 필요해요. 안 쓰면 등록하지 않아도 됩니다.',
    ...apiKeyIssuers.typecast,
    free: false,
  },
  {
    id: 'fishaudio',
    name: 'Fish Audio API 키',
    usedBy: '내레이션(TTS) · 클론 프리셋',
    desc: '제작팀이 준비해 둔 클론 목소리 프리셋을 쓸 때 필요해요. 합성 비용은 본인 키로 결제됩니다.',
    ...apiKeyIssuers.fishaudio,
    free: false,
  },
  {
    id: 'elevenlabs',
    name: 'ElevenLabs API 키',
    usedBy: '녹음실 일레븐랩스 탭 (준비중)',
    desc: '일레븐랩스 목소리를 부르는 배선은 만드는 중이에요 — 키를 미리 넣어 두면 열리는 날 바로 쓸 수 있어요.',
    ...apiKeyIssuers.elevenlabs,
    free: false,
  },
  {
    id: 'minimax',
    name: 'MiniMax API 키',
    usedBy: '녹음실 미니맥스 탭 (준비중)',
    desc: '미니맥스 목소리를 부르는 배선은 만드는 중이에요 — 키를 미리 넣어 두면 열리는 날 바로 쓸 수 있어요.',
    ...apiKeyIssuers.minimax,
    free: false,
  },
]

function phrase(name: string | undefined, say: (name: string) => string): string {
  return name === undefined ? '' : say(name)
}
