// @vitest-environment happy-dom
import { act } from 'react'
import { afterEach, expect, it, vi } from 'vitest'
import type { RecentCard } from '../../../common/projects/recent-card.ts'
import { findByText, type MountedForTest, mountForTest, press } from '../../kit/mount-for-test.tsx'
import type { Desktop } from '../../kit/service/desktop-context.ts'
import { createDesktopDouble } from '../../kit/service/desktop-double.ts'
import { RecentProjectsSection } from './recent-projects-panel.tsx'

/**
 * Holds the newest panel only, so a test that mounts two has to unmount the first itself.
 */
let mounted: MountedForTest
afterEach(() => mounted.unmount())

/**
 * A finished project whose folder is fine; the tests override only the fields that matter to them.
 */
const made: RecentCard = {
  projectId: 'p1',
  kind: 'longform',
  member: 'marlo',
  title: '서울의 첫날',
  stage: 'made',
  status: 'done',
  updatedAt: '2026-12-23T00:00:00Z',
  origin: null,
  check: 'ok',
  missingSince: null,
}

/**
 * Mounts the section with a list of one card. `answers` is spread last, so a test can replace even
 * the list itself.
 */
async function openPanel(card: RecentCard, answers: Parameters<typeof createDesktopDouble>[0] = {}) {
  const { desktop, calls } = createDesktopDouble({ projectsList: () => ({ cards: [card] }), ...answers })
  const onOpen = vi.fn()
  const onViewProgress = vi.fn()
  const panel = <RecentProjectsSection tab="longform" onOpen={onOpen} onViewProgress={onViewProgress} />
  mounted = await mountForTest(panel, desktop)
  // Gives the requests made to one operation so far, oldest first. It reads the record anew on
  // each call, so it can be used while the test goes on.
  const asked = (name: keyof Desktop) => calls.filter(([operation]) => operation === name).map(([, request]) => request)
  return { onOpen, onViewProgress, asked }
}

const panelText = () => mounted.container.textContent

it('opens what is finished, and lets the user only watch or stop what is being made', async () => {
  const finished = await openPanel(made)
  // The text is title, chip and date run together, as the row has no separators between them.
  await press(findByText('button[title]', '서울의 첫날완성12/23'))
  expect(finished.onOpen).toHaveBeenCalledWith('p1', 'marlo')
  await mounted.unmount()

  const running = { op: 'execute', member: 'marlo' }
  const { onOpen, onViewProgress, asked } = await openPanel(
    { ...made, stage: 'assembling', status: 'running' },
    { projectsAttach: () => ({ running }), projectsStop: () => ({ requested: true }) },
  )
  expect(panelText()).toContain('만드는 중')
  // A running card's row is no button, and its tooltip is the bare title. The click goes straight
  // to that element to show that nothing there opens the project.
  await act(async () => mounted.container.querySelector<HTMLElement>('[title="서울의 첫날"]')?.click())
  expect(onOpen).not.toHaveBeenCalled()
  await press(findByText('button', '진행 보기'))
  expect(onViewProgress).toHaveBeenCalledWith('marlo')
  await press(findByText('button', '멈추기'))
  expect(asked('projectsStop')).toEqual([{ projectId: 'p1' }])
  // Mounting reads the list once; the second read must follow from what the user did since.
  expect(asked('projectsList')).toHaveLength(2)
})

it('takes a lost project’s folder in again, as often as the user agrees', async () => {
  // Two questions in a row, each with its own token, before the folder is taken in.
  const answers = [
    { status: 'confirm', confirmToken: 't1', message: '다른 계정의 폴더예요. 열까요?' },
    { status: 'confirm', confirmToken: 't2', message: '대본만 있어요. 그래도 열까요?' },
    { status: 'adopted', projectId: 'p2', member: 'marlo' },
  ]
  // The request is already on record when its answer is chosen, hence the minus one: the first
  // call gets `answers[0]`. `asked` is assigned by then, since no folder is requested before a
  // button is pressed.
  const { onOpen, asked } = await openPanel(
    { ...made, check: 'missing' },
    { projectsAdoptFolder: () => answers[asked('projectsAdoptFolder').length - 1] },
  )
  expect(panelText()).toContain('폴더를 찾을 수 없어요')
  await press(findByText('button', '[폴더에서 열기]'))
  await press(findByText('button', '예'))
  expect(panelText()).toContain('대본만 있어요. 그래도 열까요?')
  await press(findByText('button', '예'))
  // Opens the id that the adoption returned, not the "p1" of the card.
  expect(onOpen).toHaveBeenCalledWith('p2', 'marlo')
  // Only the first request names the member. Each later one carries nothing but the token of the
  // question just agreed to.
  expect(asked('projectsAdoptFolder')).toEqual([{ member: 'marlo' }, { confirmToken: 't1' }, { confirmToken: 't2' }])
})

it('never takes a list that can’t be read for an empty one', async () => {
  // While true, reading the list throws, as it does on mounting; the retry further down finds it
  // false.
  let isBusy = true
  await openPanel(made, {
    projectsList: () => {
      if (isBusy) throw new Error('최근 프로젝트 목록을 지금 읽지 못했어요.')
      return { cards: [made] }
    },
  })
  expect(panelText()).toContain('지금 읽지 못했어요')
  // An empty list has its own words, which would wrongly tell the user that there are no projects.
  expect(panelText()).not.toContain('여기 보여요')
  isBusy = false
  await press(findByText('button', '[다시 읽기]'))
  expect(panelText()).toContain('서울의 첫날')
  // A load that succeeds also has to clear the problem left by the one before.
  expect(panelText()).not.toContain('지금 읽지 못했어요')
})

it('tells why a folder can’t be taken in, until the user has read it', async () => {
  const refusal = { status: 'refused', reason: 'not_project', message: '여기엔 프로젝트가 없어요.' }
  await openPanel({ ...made, check: 'no_manifest' }, { projectsAdoptFolder: () => refusal })
  await press(findByText('button', '[폴더에서 열기]'))
  // The refusal is itself a button, and pressing it takes the message away.
  await press(findByText('button', '여기엔 프로젝트가 없어요.'))
  expect(panelText()).not.toContain('여기엔 프로젝트가 없어요.')
})

it('says so when a project could not be taken off the list', async () => {
  // The call succeeds but answers `ok: false`, so the panel has to look at the answer and not only
  // catch errors.
  await openPanel({ ...made, check: 'missing' }, { projectsForget: () => ({ ok: false }) })
  // The brackets single out the link beside the note; the menu entry for the same action has none.
  await press(findByText('button', '[목록에서 빼기]'))
  expect(panelText()).toContain('목록에서 빼지 못했어요')
})
