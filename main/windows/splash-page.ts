import { brandColors, brandMarkSvg } from '../../common/brand/brand-mark.ts'
import { animatedSplashMark, splashMarkStyle, splashTimes } from './splash-mark.ts'

/** The hint comes when a start takes so long that the user may wonder. */
const hintDelayMs = 12_000

const escapes: Readonly<Record<string, string>> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' }

function escapeHtml(text: string): string {
  return text.replace(/[&<>"]/g, (char) => escapes[char] ?? char)
}

/** The page of the splash window, whole in one text, so that nothing has to be loaded before it shows. */
export function splashPageHtml(version: string): string {
  const { yellow, pink, violet } = brandColors
  return `<!doctype html>
<html lang="ko" translate="no">
<meta charset="utf-8">
<title>Tallowin(TLW)</title>
<style>
  html, body { height: 100%; margin: 0; overflow: hidden }
  body { display: flex; flex-direction: column; align-items: center; justify-content: center; background:
    radial-gradient(120% 70% at 50% 0, #1c1a26 0%, #0B0B0E 62%); background-color: #0B0B0E; color: #f2f2f5;
    font-family: Pretendard, "Apple SD Gothic Neo", "Malgun Gothic", "Noto Sans CJK KR", sans-serif;
    -webkit-app-region: drag; user-select: none; cursor: default }
  svg { width: 76px; height: 76px; overflow: visible }
  h1 { margin: 22px 0 20px; font-size: 18px; font-weight: 700; letter-spacing: -.01em }
  .bar { position: relative; width: 148px; height: 3px; border-radius: 2px; background: #22242b; overflow: hidden }
  .bar i { position: absolute; inset: 0 auto 0 0; width: 44px; border-radius: 2px;
    background: linear-gradient(90deg, ${yellow}, ${pink}, ${violet}); animation: slide 1.4s cubic-bezier(.45, 0, .55, 1) infinite }
  @keyframes slide { from { transform: translateX(-44px) } to { transform: translateX(148px) } }
  p { margin: 14px 0 0; font-size: 12.5px; color: #a6a7ae }
  .hint { height: 34px; font-size: 11.5px; line-height: 17px; text-align: center; color: #8b8c94; opacity: 0;
    animation: show .6s ease-out ${hintDelayMs}ms forwards }
  @keyframes show { to { opacity: 1 } }
  footer { position: absolute; bottom: 14px; font-size: 11px; color: #74757d }
  ${splashMarkStyle()}
  @media (prefers-reduced-motion: reduce) {
    .ring, .centre, .comet, .bar i { animation: none !important }
    .bar i { width: 100% }
  }
</style>
<body>
${animatedSplashMark(brandMarkSvg)}
<h1>Tallowin(TLW)</h1>
<div class="bar"><i></i></div>
<p role="status">시작하는 중…</p>
<p class="hint">PC의 백신·보안 프로그램이 검사하면<br>시작이 조금 늦어질 수 있어요</p>
<footer>v${escapeHtml(version)}</footer>
<script>
  let poppedAt = null
  requestAnimationFrame(() => requestAnimationFrame(() => {
    poppedAt = performance.now()
    document.documentElement.classList.add('painted')
  }))
  function splashHoldRemainingMs() {
    return poppedAt === null ? ${splashTimes.splashHoldMs} : Math.max(0, ${splashTimes.splashHoldMs} - (performance.now() - poppedAt))
  }
</script>`
}
