/** The speech services with a few voices each. All of them speak with this computer's own speech program. */

const speed = { key: 'speed', label: '속도', kind: 'number', default: 1, min: 0.5, max: 2, step: 0.05 }
/**
 * Spreading an undefined meta adds nothing, so a voice without one has no meta field at all.
 */
const voice = (id: string, label: string, meta?: object) => ({ id, label, ...(meta && { meta }) })
/**
 * Shared by the services that need the user's own key. It is spread first in their entries, so a
 * field written after it would win.
 */
const hosted = { requires_api_key: true, cost: 'byok', chunk_chars: 2000, account_check: true }

/**
 * The speech methods hand out this list in its order, filtered by name. Each default_voice must be
 * the id of a voice in the same entry. The name "local" is also compared elsewhere to make speech
 * free and to choose the default provider, so renaming it here alone would break both. The speed
 * option is one shared object, and a change to it reaches all services. Where a voice lists
 * emotions, they are values from its service's emotion choices: the first Typecast voice offers
 * both, the second only "calm".
 */
export const speechServices = [
  {
    name: 'local',
    label: 'TLW 보이스',
    requires_api_key: false,
    cost: 'free',
    default_voice: 'clone:MEL-OR',
    options: [speed],
    chunk_chars: 1000,
    voices: [
      voice('clone:MEL-OR', '멜오르 — 차분한 중년 여성'),
      voice('clone:DAN-BI', '단비 — 밝은 젊은 여성'),
      voice('clone:GEO-MUN', '거문 — 묵직한 중년 남성'),
      voice('preset:HA-RU', '하루 — 또렷한 젊은 남성'),
    ],
  },
  {
    ...hosted,
    name: 'fishaudio',
    label: 'Fish Audio',
    default_voice: '0123456789abcdef0123456789abcdef',
    options: [speed],
    remote_voices: true,
    voices: [
      voice('0123456789abcdef0123456789abcdef', '새벽 — 낮은 중년 남성'),
      voice('fedcba9876543210fedcba9876543210', '이슬 — 맑은 젊은 여성'),
    ],
  },
  {
    ...hosted,
    name: 'typecast',
    label: 'Typecast',
    default_voice: 'tc-a',
    options: [
      speed,
      {
        key: 'emotion',
        label: '감정',
        kind: 'select',
        default: 'calm',
        choices: [
          { value: 'calm', label: '차분' },
          { value: 'happy', label: '기쁨' },
        ],
      },
    ],
    voices: [
      voice('tc-a', '가온 — 친근한 젊은 남성', { category: 'official', emotions: ['calm', 'happy'] }),
      voice('tc-b', '나래 — 힘찬 젊은 여성', { category: 'official', emotions: ['calm'] }),
    ],
  },
  {
    ...hosted,
    name: 'elevenlabs',
    label: 'ElevenLabs',
    default_voice: 'ElevenVoiceNumber0A1',
    options: [speed, { key: 'stability', label: '안정감', kind: 'number', default: 0.5, min: 0, max: 1, step: 0.05 }],
    remote_voices: true,
    voices: [voice('ElevenVoiceNumber0A1', '다솜 — 부드러운 젊은 여성', { category: 'official' })],
  },
  {
    ...hosted,
    name: 'minimax',
    label: 'MiniMax',
    default_voice: 'mm-a',
    options: [speed],
    voices: [voice('mm-a', '라온 — 활기찬 젊은 남성', { category: 'official' })],
  },
  {
    name: 'google',
    label: 'Google',
    requires_api_key: false,
    cost: 'company',
    default_voice: 'Kore',
    options: [speed],
    chunk_chars: 3000,
    voices: [voice('Kore', 'Kore — 단정한 젊은 여성'), voice('Puck', 'Puck — 경쾌한 젊은 남성')],
  },
]
