import { afterAll, beforeAll, expect, test } from 'vitest'
import { openOffice } from './open-office.ts'

let office: Awaited<ReturnType<typeof openOffice>>
beforeAll(async () => {
  office = await openOffice()
})
afterAll(() => office?.close())

const say = async (words: string) => {
  await office.typeInto('Orrin에게 편하게', words)
  await office.page().keyboard.press('Enter')
}

test('the secretary greets, knows the company by herself, and asks the makers’ service for the rest', async () => {
  const { shows, text, page } = office
  await shows('하늘 대표님, 어서 오세요! 저는 대표님의 비서 Orrin예요 😊')
  await shows('자, 오늘은 뭐부터 해볼까요?')
  office.misbehave({ 'assistant.chat': { fail: { message: 'chat_busy: 지금은 비서실이 붐벼요.' } } })
  await say('조직도 보여 줘')
  await shows('대표 · 하늘 스튜디오')
  await say('회사 소개 부탁해')
  await shows('가상 제작 오피스')
  await say('오늘은 뭘 만들까?')
  await shows('지금은 비서실이 붐벼요.')
  expect(await text()).not.toContain('chat_busy')

  office.misbehave({})
  await say('다시 한번 물어볼게')
  // The answer comes while another desk is open.
  await (await page().waitForSelector('::-p-text(Ferrin 재무)'))?.click()
  await shows('이번 달 외주 제작비')
  await (await page().waitForSelector('::-p-text(Orrin 비서)'))?.click()
  await shows('「다시 한번 물어볼게」라고 하셨죠?')
})

test('nobody reads the conversation of another account', async () => {
  const { shows, text, desktop } = office
  await desktop('accountSignOut')
  await shows('"대표님, 어서 오세요!')
  await shows('자, 오늘은 뭐부터 해볼까요?')
  expect(await text()).not.toContain('다시 한번 물어볼게')
})
