/*
 * Answers an address under /w/ with a made-up Korean article whose only changing part is the
 * decoded name.
 */
import { type Exchange, escapeHtml, Refusal, sendPage } from './exchange.ts'

/** A wiki that knows the films whose names it is asked for directly, and tells them all the same way. */
export function sendWikiPage({ url, response }: Exchange): void {
  const name = decodeURIComponent(url.pathname.slice('/w/'.length))
  // The test sees the decoded name, so an encoded slash counts too. Such names, and any with 없는,
  // end in a 404.
  if (/[()/]/.test(name) || name.includes('없는')) throw new Refusal(404, 'not_found')
  const section = (number: number, title: string, body: string) =>
    `<h2><a id='s-${number}' href='#toc'>${number}.</a> <span>${title}</span></h2><div>${body}</div>`
  const events = [
    '주인공은 오래 비어 있던 집의 문을 연다.',
    '낯선 편지 한 통이 마을의 비밀을 흔든다.',
    '가장 가까웠던 친구가 그날의 일을 털어놓는다.',
    '비가 쏟아지는 부두에서 두 사람은 처음으로 목소리를 높인다.',
    '빈집에 다시 불이 켜지고 마을 사람들이 모여든다.',
  ]
  // Forty acts share five events by turns: index 7 becomes act 8 with events[2], since 7 % 5 is 2.
  const plot = Array.from({ length: 40 }, (_, index) => `<p>${index + 1}막. ${events[index % events.length]}</p>`)
  const title = escapeHtml(name)
  sendPage(
    response,
    200,
    `<!doctype html><html lang="ko"><title>${title} - 나무위키</title><body>${section(1, '개요', `${title} 이야기.`)}${section(2, '줄거리', plot.join(''))}</body></html>`,
  )
}
