import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Desktop } from '../bridge/desktop.ts'
import { listOf, recordOf } from '../common/json-fields.ts'
import { until } from './application.ts'
import { playedFiles } from './capcut-draft.ts'
import { openOffice } from './open-office.ts'

/** A long video as the assistant makes it, with a program that plays its agent. */

let office: Awaited<ReturnType<typeof openOffice>>
beforeAll(async () => {
  office = await openOffice()
  await office.desktop('setLongformProfile', { voiceId: 'clone:MEL-OR', targetMinutes: 3 }, 'marlo')
})
afterAll(() => office?.close())

async function goToDesk(edition = '한국판 · 한국어'): Promise<void> {
  for (const place of ['💬 Pobbin', edition]) {
    await (await office.page().waitForSelector(`button ::-p-text(${place})`))?.click()
  }
}

async function tell(words: string): Promise<void> {
  const field = await office.page().waitForSelector('textarea[aria-label="Pobbin에게 할 말"]:not(:disabled)')
  await field?.type(words)
  await office.page().keyboard.press('Enter')
}

/** What was said and done after the last message that begins so; nothing while it is still on its way. */
const answerTo = async (words: string) => (await office.text()).split(words).slice(1).at(-1) ?? ''
const answers = (words: string, answer: string | RegExp) =>
  until(async () => expect(await answerTo(words)).toMatch(answer))

// On Windows no script can play the agent program, and the real one is never started here.
const onDesk = test.skipIf(process.platform === 'win32')

onDesk('the agent is fetched, signed in to, and asks before it runs a command', async () => {
  await goToDesk()
  await office.choose('Claude Code 받기')
  await office.choose('Claude 로그인')
  await office.shows('Claude 연결됨 · creator@example.com · Claude Max')
  await tell('명령을 하나 써 봐')
  await office.shows('Pobbin가 명령을 실행하려고 해요')
  await office.choose('거절')
  await answers('하나 써 봐', /거절함.*알겠어요, 그 명령은 쓰지 않을게요.*\d초/s)
  await tell('명령을 다시 써 봐')
  await office.choose('허용')
  await answers('다시 써 봐', /ls\s+끝.*폴더를 살펴봤어요, 대표님.*\d초/s)
})

onDesk('what the agent says shows as it comes; one can add to it, and stop it', async () => {
  await tell('천천히 살펴봐')
  await answers('천천히 살펴봐', /하나씩 차근차근/)
  const begun = (await answerTo('천천히 살펴봐')).length
  await until(async () => expect((await answerTo('천천히 살펴봐')).length).toBeGreaterThan(begun))
  await tell('이것도 같이 봐')
  await answers('천천히 살펴봐', '이것도 같이 봐')
  await office.choose('멈추기')
  await answers('이것도 같이 봐', '여기서 멈췄어요.')
})

onDesk('it writes a script and makes the video after a yes, also after one that was stopped', async () => {
  await tell('대본을 써 줘')
  await answers('대본을 써 줘', /파일 plan.json\s+끝.*이대로 영상을 만들까요\?.*\d초/s)
  await tell('그래, 만들어')
  await answers('그래, 만들어', /🎬 만드는 중 \d+%/)
  await office.choose('멈추기')
  await answers('그래, 만들어', '여기서 멈췄어요.')
  await tell('응, 만들어 줘')
  await answers('응, 만들어 줘', /제작 설정 읽기\s+끝.*🎬 만드는 중 \d+%/s)
  await answers('응, 만들어 줘', /캡컷 초안 완성 — 이름 「.+」.*\d초/s)
  const [draft = ''] = office.draftFolders()
  expect(playedFiles(draft).length).toBeGreaterThan(20)
})

onDesk('an approval outlives a reload, and a turn that the restart cut off is over', async () => {
  await tell('명령을 또 써 봐')
  await office.shows('Pobbin가 명령을 실행하려고 해요')
  await office.page().reload()
  await goToDesk('일본판 · 일본어')
  await office.choose(
    '다른 대화에서 승인을 기다리는 게 1개 있어요 — 왼쪽 목록(다른 버전일 수도 있어요)에서 열어 주세요.',
  )
  await office.choose('허용')
  await answers('명령을 또 써 봐', /살펴봤어요, 대표님.*\d초/s)

  await tell('천천히 다시 해 봐')
  await answers('천천히 다시 해 봐', /하나씩 차근차근/)
  await office.restart()
  await goToDesk()
  await office.shows('세 번만 답해 주시면 돼요.')
  const list = async (method: string, params: object) =>
    recordOf(recordOf(await office.desktop('pobbinView', method, params)).result)
  const [thread, ...others] = listOf((await list('thread/list', {})).data)
  expect(others).toEqual([])
  const { turns } = recordOf((await list('thread/read', { threadId: recordOf(thread).id, includeTurns: true })).thread)
  expect(listOf(turns).map((turn) => recordOf(turn).status)).toEqual([
    ...['completed', 'completed', 'interrupted', 'completed', 'interrupted', 'completed', 'completed'],
    'interrupted',
  ])
})

onDesk(
  'a preset that the agent saved, and one that was deleted, are there on the account’s next computer',
  async () => {
    await tell('다른 이름: 겨울 채널')
    await answers('다른 이름: 겨울', /만들고 골랐어요.*이 대화도 이제 「겨울 채널」 프리셋으로 이어져요\.\s+\d+초/s)
    await office.shows('제작 프리셋 「겨울 채널」')
    for (const answer of ['내 채널 삭제', '네', '확실히 삭제']) await office.choose(answer)
    await office.shows(/계정에 저장됨\s+겨울 채널/)

    // All that the page knows of them is gone, as where nobody has opened it before.
    await office.page().evaluate(async () => {
      const { desktop } = window as unknown as { readonly desktop: Desktop }
      const { texts, count } = await desktop.pageMemoryRead()
      await desktop.pageMemoryKeep({ texts: Object.fromEntries(Object.keys(texts).map((name) => [name, null])), count })
    })
    await office.page().reload()
    await goToDesk()
    await office.shows(/계정에 저장됨\s+겨울 채널/)
    await office.choose('🗑 휴지통 1 ▼')
    await office.choose('복원')
    await office.shows(/겨울 채널.+내 채널/s)
  },
)

onDesk('a conversation that the agent program has lost goes on', async () => {
  await tell('다 잊어 줘')
  await answers('다 잊어 줘', /다 잊었어요\.\s+\d+초/)
  // Another model needs another run of the program.
  await office.page().select('select', 'claude:sonnet')
  await tell('아직 거기 있어?')
  await answers('아직 거기 있어?', /바로 살펴볼게요\.\s+\d+초/)
})

onDesk('nobody signs out over the agent’s work, and whoever comes next sees none of it', async () => {
  await tell('명령을 하나만 더 써 봐')
  await office.shows('Pobbin가 명령을 실행하려고 해요')
  expect(await office.desktop('accountSignOut')).toMatchObject({ ok: false, reason: 'account_switch_busy' })
  await office.choose('거절')
  await answers('하나만 더 써 봐', /쓰지 않을게요\.\s+\d+초/)
  expect(await office.desktop('accountSignOut')).toMatchObject({ ok: true })
  await office.page().waitForSelector('::-p-text(로그인하면 직원들이 일을 시작할 수 있어요.)')
  await goToDesk()
  await office.shows('세 번만 답해 주시면 돼요.')
  await tell('안녕')
  await office.shows('로그인하면 직원들이 일을 시작할 수 있어요.')
  expect(await office.text()).not.toContain('하나만 더 써 봐')
})
