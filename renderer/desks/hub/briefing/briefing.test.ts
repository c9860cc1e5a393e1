// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import type { HubItem } from '../../../../common/monitor/hub-item.ts'
import { openOfficeForTests } from '../../../office/actions/office-for-tests.ts'
import { hubOf } from '../state/make-hub.ts'
import { requestChannelBriefing } from './channel-briefing.ts'

it('an excuse can be asked again, an answer can’t, and one channel is looked at at a time', async () => {
  // Taken in turn, one per chat: a blank text, a failure, and a real answer.
  const answers = [{ text: ' ' }, new Error('쉬는 중'), { text: '편집이 빨라요' }]
  const office = openOfficeForTests({
    assistantChat: () => {
      const answer = answers.shift()
      if (answer instanceof Error) throw answer
      return answer
    },
  })
  const hub = hubOf(office.context)
  const now = hub.office.now()
  // One hour old, so that the number of views is also the number per hour.
  const short = { form: 'shorts', durationSec: 30, publishedMs: now - 3_600_000 } as HubItem
  // More than the twenty that may be sent. One view separates the first from the others, which
  // puts them on either side of the ratio from which a speed is mentioned.
  const shorts = Array.from({ length: 35 }, (_, index) => ({
    ...short,
    title: `${index}`,
    views: '9,000',
    viewCount: index === 0 ? 9_000 : 8_999,
  }))
  const channel = { id: 'UC1', title: '골목' }
  const ask = () => requestChannelBriefing(hub, channel, shorts)
  const briefing = () => hub.briefings.get().byChannel.get('UC1')
  const chats = () => office.calls.filter(([name]) => name === 'assistantChat')

  // Both start before either has an answer. The first marks itself as asked before it waits, so
  // the second returns without a chat.
  await Promise.all([ask(), requestChannelBriefing(hub, { id: 'UC2', title: '다른' }, shorts)])
  expect(briefing()).toEqual({ text: '음… 잠깐 멍했어요. 다시 눌러봐 주실래요?', isAnswer: false })
  await ask()
  expect(briefing()).toEqual({ text: '쉬는 중', isAnswer: false })
  await ask()
  // Returns at once, as an answer is stored by now; that is why only three chats are counted
  // below.
  await ask()
  expect(briefing()).toEqual({ text: '편집이 빨라요', isAnswer: true })
  expect(chats()).toHaveLength(3)
  const [, request] = chats()[0] ?? []
  expect(request).toMatchObject({ persona: 'kivra_brief', vars: { rep_hon: 'maker 대표님', channel_title: '골목' } })
  const sent = Object(request).vars.shorts
  expect(sent).toHaveLength(20)
  // The second lies just below the limit and therefore has no speed at all, not even a rounded
  // 3.0.
  expect(sent.slice(0, 2)).toEqual([
    { title: '0', views: '9,000', speed: '3.0' },
    { title: '1', views: '9,000' },
  ])
  office.leave()
})
