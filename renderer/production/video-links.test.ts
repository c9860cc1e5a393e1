/*
 * Checks how a video id is read from a link, and how links are completed, judged and picked out of
 * surrounding text. The id decides throughout: a link on a known host still counts as no video
 * without one.
 */
import { describe, expect, it } from 'vitest'
import { findVideoLink, pastedLink, videoLinkProblem, withSecureScheme, youtubeVideoId } from './video-links.ts'

const id = 'dQ-w9_WgXcQ'

describe('youtubeVideoId', () => {
  it.each([
    `https://www.youtube.com/watch?list=PL1&v=${id}&t=3`,
    `  HTTPS://YouTu.be/${id}/more?si=x `,
    `m.youtube.com/shorts/${id}`,
    `music.youtube.com/live/${id}/`,
    `http://youtube.com/embed/${id}`,
  ])('finds it in %s', (link) => {
    expect(youtubeVideoId(link)).toBe(id)
  })

  // The host is compared whole, so a known name at the start of a longer one fails; "tooShort10"
  // has ten characters where an id needs eleven.
  it.each([
    '',
    'not a link',
    'https://www.youtube.com/@channel',
    'https://youtu.be/tooShort10',
    `https://youtube.com.example.com/watch?v=${id}`,
    `https://example.com/watch?v=${id}`,
  ])('finds none in "%s"', (link) => {
    expect(youtubeVideoId(link)).toBeNull()
  })
})

describe('a typed link', () => {
  it('gets a secure scheme only where it has none', () => {
    expect(withSecureScheme(' HTTP://a.b ')).toBe('HTTP://a.b')
    expect(withSecureScheme('a.b')).toBe('https://a.b')
  })

  it('is told what is wrong with it', () => {
    expect(videoLinkProblem('')).toMatch(/^유튜브 영상 링크만 받아요/)
    expect(videoLinkProblem('https://youtube.com/@channel')).toMatch(/^영상 하나의 링크가 아니에요/)
    expect(videoLinkProblem(`youtu.be/${id}`)).toBeNull()
  })

  it('is found within a message, past links of other places', () => {
    // The first link matches the pattern too, but yields no id, so the search moves on.
    expect(findVideoLink(`이거 https://example.com/a 말고 youtu.be/${id} 로 해 줘`)).toBe(`https://youtu.be/${id}`)
    // The match ends before 로, because \w covers only ASCII letters here.
    expect(findVideoLink(`(https://youtu.be/${id}로 만들어 줘)`)).toBe(`https://youtu.be/${id}`)
    expect(findVideoLink('링크 없어')).toBeNull()
  })

  it.each([
    [` https://youtu.be/${id}?si=AbC로 `, `https://youtu.be/${id}?si=AbC`],
    [`https://youtu.be/${id} 밝게`, `https://youtu.be/${id} 밝게`],
    ['https://example.com/영화', 'https://example.com/영화'],
    [`youtu.be/${id}`, null],
  ])('in a field of its own, %j, is %j', (text, link) => {
    // Inner whitespace keeps the pasted text whole, and a missing scheme gives null.
    expect(pastedLink(text)).toBe(link)
  })
})
