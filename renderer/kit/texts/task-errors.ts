import { cleanInvokeError, cookieFileHint, isForTheUser, isStoppedByUser } from './error-text.ts'
import { shortenedDetail } from './shortened-detail.ts'

/** A failed task as the desk shows it. */
export interface TaskErrorInfo {
  readonly text: string
  /** What the failing layer said, for support. */
  readonly detail?: string
  /** The user stopped the task, so nothing is wrong. */
  readonly aborted: boolean
}

/** What the work was asking when it failed: a refusal means something else from each. */
export type FailureSource = 'ai' | 'video' | 'company' | 'voice' | 'computer'

type Sentences = readonly (readonly [RegExp, string])[]

const busyPattern = /overloaded|529|rate ?limit|\b429\b|too many requests/i
const refusedPattern = /invalid[_ ]?api[_ ]?key|authentication|unauthorized|\b401\b|\b403\b/i
const creditPattern = /insufficient|quota|billing|credit balance/i
const serverTroublePattern = /internal server error|bad gateway|service unavailable|\b50[0234]\b/i
const unreadablePattern = /unexpected token|\bjson\b|parse/i

/** Words of the tool that fetches videos, and of the platform behind it: the failure is theirs, whatever was asked. */
const videoPlatformPattern = /yt-dlp|youtube|not a bot|sign in to confirm|unable to download|\[download\]/i

/** What the user reads is the first sentence whose pattern matches. */
const sentencesOf: Readonly<Record<FailureSource, Sentences>> = {
  ai: [
    [busyPattern, '지금 AI 쪽이 붐벼서 거절됐어요 — 1~2분 뒤 다시 맡겨 주세요.'],
    [refusedPattern, 'API 키가 거절됐어요 — 준비물 카드에서 키를 다시 등록해 주세요.'],
    [creditPattern, 'AI 사용 한도(결제)에서 막혔어요 — 키를 만든 계정의 결제·잔액을 확인해 주세요.'],
  ],
  video: [
    [/quotaexceeded|exceeded your quota/i, '오늘 유튜브 조회 한도를 다 썼어요 — 내일 다시 해 주세요.'],
    [
      /youtube api \w+ 40[013]\b/i,
      '유튜브 API 키가 거절됐어요 — Hadric 개발자 화면에서 키를 확인하고 다시 등록해 주세요.',
    ],
    [
      /private video|video unavailable|removed by|members-only/i,
      '영상을 볼 수 없어서 멈췄어요 — 비공개이거나 지워진 영상인지 확인해 주세요.',
    ],
    [
      /not a bot|sign in to confirm|too many requests|\b429\b|\b403\b|forbidden/i,
      `유튜브가 지금 이 컴퓨터에서 영상 받기를 막고 있어요 — 잠시 뒤 다시 맡겨 주세요. 계속 같으면 쿠키 파일(${cookieFileHint})을 넣어 주세요.`,
    ],
  ],
  company: [
    [busyPattern, '지금 서버가 붐벼요 — 1~2분 뒤 다시 해 주세요.'],
    [refusedPattern, '로그인이 풀렸어요 — 다시 로그인한 뒤 해 주세요.'],
  ],
  voice: [
    [busyPattern, '지금 목소리 서비스가 붐벼요 — 1~2분 뒤 다시 해 주세요.'],
    [refusedPattern, '목소리 서비스가 키를 받아 주지 않았어요 — 녹음실에서 키를 확인해 주세요.'],
    [creditPattern, '목소리 서비스에 남은 크레딧이 없어요 — 충전하거나 다른 목소리를 골라 주세요.'],
  ],
  /** Programs on this computer refuse nobody. */
  computer: [],
}

const genericTaskErrorText = '문제가 생겨서 멈췄어요 — 다시 맡겨 주세요. 계속 같으면 아래 내용을 그대로 알려 주세요.'

const sentencesOfAll: Sentences = [
  // The runner itself has failed, whatever it was asked for.
  [/^the runner /i, genericTaskErrorText],
  [
    /timed? ?out|etimedout|deadline/i,
    '시간이 너무 오래 걸려서 멈췄어요 — 다시 맡기면 이미 받아 둔 재료부터 이어 가요.',
  ],
  [
    /\benotfound\b|econnreset|econnrefused|fetch failed|socket hang up|getaddrinfo|network|dns|waiting for connection/i,
    '인터넷 연결이 끊겨서 멈췄어요 — 연결을 확인하고 다시 맡겨 주세요.',
  ],
  [/enospc|no space left|disk full/i, '저장 공간이 부족해서 멈췄어요 — 디스크를 비우고 다시 맡겨 주세요.'],
  [
    /eperm|eacces|permission denied|ebusy|being used by another|winerror (?:5|32)\b|\b(?:erofs|eexist|enotdir|eio):/i,
    '파일을 쓰지 못해 멈췄어요 — 캡컷이나 다른 프로그램이 작업 폴더의 파일을 잡고 있는지 확인해 주세요.',
  ],
  [/enoent|no such file/i, '필요한 파일을 찾지 못해 멈췄어요 — 작업 폴더가 옮겨졌거나 지워졌는지 확인해 주세요.'],
]

const troubleOf: Readonly<Record<FailureSource, Sentences>> = {
  ai: [
    [serverTroublePattern, 'AI 쪽 서버가 잠깐 말썽이에요 — 조금 뒤 다시 맡겨 주세요.'],
    [unreadablePattern, 'AI 가 보낸 답을 읽지 못했어요 — 다시 맡기면 새로 씁니다.'],
  ],
  video: [[/./, '유튜브에서 영상을 받아오지 못했어요 — 대개 잠깐 그러니, 잠시 뒤 다시 맡겨 주세요.']],
  company: [
    [serverTroublePattern, '서버가 잠깐 말썽이에요 — 조금 뒤 다시 해 주세요.'],
    [unreadablePattern, '서버가 보낸 답을 읽지 못했어요 — 조금 뒤 다시 해 주세요.'],
  ],
  voice: [
    [serverTroublePattern, '목소리 서비스가 잠깐 말썽이에요 — 조금 뒤 다시 해 주세요.'],
    [unreadablePattern, '목소리 서비스의 답을 읽지 못했어요 — 조금 뒤 다시 해 주세요.'],
  ],
  computer: [],
}

const stoppedTaskText = '중단했어요 — 언제든 다시 맡길 수 있어요.'
const detailLength = 400

/** Says what happened and what to do, whichever layer failed. */
export function humanizeTaskError(failure: unknown, asked: FailureSource = 'ai'): TaskErrorInfo {
  const message = cleanInvokeError(failure)
  if (isStoppedByUser(message)) return { text: stoppedTaskText, aborted: true }
  // A message in Korean was written for the user; only the status before it goes.
  if (isForTheUser(message)) return { text: message.replace(/^\[\d{3}\] /, ''), aborted: false }
  if (!message) return { text: genericTaskErrorText, aborted: false }
  const source = videoPlatformPattern.test(message) ? 'video' : asked
  const sentences = [...sentencesOf[source], ...sentencesOfAll, ...troubleOf[source]]
  const [, text = genericTaskErrorText] = sentences.find(([pattern]) => pattern.test(message)) ?? []
  return { text, detail: shortenedDetail(message, detailLength), aborted: false }
}

/** A failure as one text with its detail, for desks with a single error line. */
export function taskErrorText(failure: unknown, asked?: FailureSource): Pick<TaskErrorInfo, 'text' | 'aborted'> {
  const { text, detail, aborted } = humanizeTaskError(failure, asked)
  return { text: detail ? `${text}\n자세한 내용: ${detail}` : text, aborted }
}

/**
 * A failure in one sentence, for places without room for what the failing layer said. The fallback stands for what nobody
 * can explain. Empty for the user's own stop.
 */
export function failureSentence(
  failure: unknown,
  asked?: FailureSource,
  fallback = '문제가 생겼어요 — 잠시 뒤 다시 해 주세요.',
): string {
  const { text, aborted } = humanizeTaskError(failure, asked)
  if (aborted) return ''
  return text === genericTaskErrorText ? fallback : text
}

/** The reason as it was written for the user, or what the caller has to say without one. */
export function toldReason(failure: unknown, otherwise: string): string {
  return isForTheUser(cleanInvokeError(failure)) ? failureSentence(failure) : otherwise
}
