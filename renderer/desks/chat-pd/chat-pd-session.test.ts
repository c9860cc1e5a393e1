import { beforeEach, expect, it } from 'vitest'
import { readLongformResult } from '../../../common/longform/longform-result.ts'
import { shoppingArticleParams } from '../shopping/shopping-desks.ts'
import {
  chatPdLinkToSend,
  getChatPdSession,
  resetChatPdSession,
  setChatPdProject,
  updateChatPdSession,
} from './chat-pd-session.ts'

let closed: string[] = []
const projects = {
  projectsClose: async ({ t }: { readonly t: string }) => {
    closed.push(t)
    throw new Error('gone already')
  },
}

beforeEach(() => {
  resetChatPdSession(projects, {})
  closed = []
})

it('is done only with a result', () => {
  updateChatPdSession({ phase: 'done' })
  expect(getChatPdSession().phase).toBe('idle')
  updateChatPdSession({ phase: 'done', result: readLongformResult({}) })
  expect(getChatPdSession().phase).toBe('done')
})

it('closes a project once, when another or none takes its place', () => {
  resetChatPdSession(projects, {})
  setChatPdProject(projects, 'p1', 't1')
  resetChatPdSession(projects, { openToken: 't1', dir: '/work' })
  expect(closed).toEqual([])
  resetChatPdSession(projects, { openToken: 't2' })
  resetChatPdSession(projects, {})
  expect(closed).toEqual(['t1', 't2'])
})

it.each([
  [{ resumeDir: null, pendingUrl: 'u' }, true, 'u'],
  [{ resumeDir: null, pendingUrl: 'u' }, false, null],
  [{ resumeDir: '/work', pendingUrl: 'u' }, true, null],
])('sends the waiting link of %j with a voice (%s): %s', (session, voice, link) => {
  expect(chatPdLinkToSend(session, voice)).toBe(link)
})

it('heads an article with the channel’s name', () => {
  expect(shoppingArticleParams('shoppd2', ' 살림   연구소 ')).toEqual({
    final_cut_frame: 'article',
    final_cut_channel: '살림 연구소',
  })
  expect(shoppingArticleParams('shoppd2', ' ')).toEqual({ final_cut_frame: 'article' })
  expect(shoppingArticleParams('shoppd', '살림')).toEqual({})
})
