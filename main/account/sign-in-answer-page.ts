/** What the user's browser shows once the sign-in has come back to the application. */
export function answerPage(kind: 'signed-in' | 'denied' | 'unknown'): string {
  // The kind must be a key of texts, so a new kind needs its entry there as well.
  const { title, text } = texts[kind]
  // Title and text go into the markup unescaped, which works because they are the fixed texts
  // below. Text from a request would have to be escaped first. The styles stand inline, so the
  // page needs no second request.
  return `<!doctype html>
<html lang="ko">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>${title} · Tallowin</title>
<style>
  body { margin: 0; min-height: 100vh; display: grid; place-content: center; text-align: center;
    font-family: Pretendard, 'Apple SD Gothic Neo', 'Malgun Gothic', 'Noto Sans KR', sans-serif;
    background: #f7f7f9; color: #17171c }
  h1 { margin: 0 0 12px; font-size: 24px }
  p { margin: 0; font-size: 16px; line-height: 1.6; color: #5b5b66; word-break: keep-all }
  @media (prefers-color-scheme: dark) { body { background: #131318; color: #f2f2f5 } p { color: #a5a5b2 } }
</style>
<h1>${title}</h1>
<p>${text}</p>
`
}

/**
 * Declared below its user, which works because answerPage reads it only when it is called.
 */
const texts = {
  'signed-in': { title: '확인했어요', text: 'Tallowin으로 돌아가 주세요. 이 창은 닫아도 돼요.' },
  denied: { title: '로그인을 취소했어요', text: '다시 하려면 Tallowin에서 로그인을 눌러 주세요.' },
  unknown: { title: '열 수 없는 주소예요', text: 'Tallowin에서 로그인을 다시 눌러 주세요.' },
} as const
