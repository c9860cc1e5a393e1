const signedOutPattern = /not logged in|please run \/login|invalid api key|oauth token|authentication|\b401\b/i

/** What a failed turn tells the user, by what the agent complained of. */
const explanations: readonly (readonly [pattern: RegExp, text: string])[] = [
  [signedOutPattern, 'Claude 로그인이 풀렸어요. Pobbin 화면 위쪽 Claude 연결 칸에서 다시 로그인해 주세요.'],
  [
    /credit balance is too low/i,
    'Claude 크레딧(Anthropic Console 선불 잔액)이 모자라요. Console에서 채우거나 Pobbin 화면 위쪽 Claude 연결 칸에서 구독 계정으로 다시 로그인해 주세요.',
  ],
  [
    /usage limit|rate.?limit|429|limit reached|hit your (?:\w+ )?limit|out of credits|out of extra usage/i,
    'Claude 사용 한도를 다 썼어요. 한도가 다시 채워진 뒤 다시 보내 주세요.',
  ],
  [/overloaded|529|503/i, 'Claude가 지금 바빠요. 잠시 뒤 다시 보내 주세요.'],
]
const unexplained = 'Claude가 답하지 못했어요. 다시 보내 주세요.'

export function describeClaudeFailure(error: string): string {
  const complaint = error.replaceAll(/\s+/g, ' ').trim().slice(0, 300)
  if (complaint === '') return unexplained
  const known = explanations.find(([pattern]) => pattern.test(complaint))
  return `${known?.[1] ?? unexplained} (${complaint})`
}

/** Whoever is told to sign in again has to be offered it, so both go by the same signs. */
export const tellsOfSignOut = (complaint: string): boolean => signedOutPattern.test(complaint)

/** A program that merely fails to start still knows the conversation the next time. */
export const tellsOfLostConversation = (complaint: string): boolean =>
  /\bconversation\b|\bsession id\b/i.test(complaint)
