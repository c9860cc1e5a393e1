import { cookieFileHint, isForTheUser, stripIpcErrorPrefix } from '../../kit/texts/error-text.ts'
import { shortenedDetail } from '../../kit/texts/shortened-detail.ts'
import { humanizeTaskError } from '../../kit/texts/task-errors.ts'

/** Why there is no original for a reference short. */
export interface MatchFailure {
  /**
   * none: nothing failed, nothing was found. blocked: the video platform refuses this computer. fetch: the reference
   * could not be downloaded.
   */
  readonly kind: 'none' | 'blocked' | 'fetch' | 'other'
  readonly title: string
  readonly text: string
  /** What the failing layer said, for support. */
  readonly detail?: string
}

const notFound = '원본을 못 찾아서 여기서 멈췄어요.'
const blockedPattern = /유튜브가 이 컴퓨터|not a bot|too many requests|429/i
const fetchPattern =
  /yt-dlp[^:]*download failed|download failed|produced no (audio|video) file|timed out|unable to download|http error \d|connection (reset|refused|aborted)|network is unreachable|deno|generate_once|po token/i
const detailLength = 600

export function explainMatchFailure(error: string | null): MatchFailure {
  const message = stripIpcErrorPrefix(error ?? '')
  if (!message) {
    return {
      kind: 'none',
      title: notFound,
      text: '창고(Nolwen 팀장)에 이 쇼츠의 장면이 없어요 — 원본을 맡기면 찾을 수 있어요.',
    }
  }
  const detail = shortenedDetail(message, detailLength)
  if (blockedPattern.test(message)) {
    return {
      kind: 'blocked',
      title: '레퍼런스 영상을 못 읽어서 멈췄어요.',
      text: `고르신 원본이 틀린 게 아니에요 — 유튜브가 이 컴퓨터에서 레퍼런스 영상 받기를 막아서(IP 차단) 원본과 대조를 시작도 못 했어요. 차단이 풀리거나 쿠키 파일(${cookieFileHint})을 넣은 뒤 「다시 찾기」를 누르면 그때 대조합니다.`,
      detail,
    }
  }
  if (fetchPattern.test(message)) {
    return {
      kind: 'fetch',
      title: '레퍼런스 영상을 못 받아와서 멈췄어요.',
      text: '고르신 원본이 틀린 게 아니에요 — 유튜브에서 레퍼런스 영상을 받아오는 도구가 제때 응답하지 않았어요. 대개 잠깐 그러니, 잠시 뒤 「다시 찾기」를 누르면 그때 대조합니다.',
      detail,
    }
  }
  const text = isForTheUser(message)
    ? `원본 찾기가 실패했어요 — ${message}`
    : humanizeTaskError(message, 'company').text
  return { kind: 'other', title: notFound, text, detail }
}
