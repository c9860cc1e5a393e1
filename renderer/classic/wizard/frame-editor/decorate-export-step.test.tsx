// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from 'vitest'
import { findByText, type MountedForTest, mountForTest, press } from '../../../kit/mount-for-test.tsx'
import { keepLayout } from '../engine/remake-run.ts'
import { resumeFromHistory } from '../engine/taking-up.ts'
import { extract, openWizardForTests, scriptOf } from '../engine/wizard-for-tests.ts'
import { WizardRoomContext } from '../wizard-room.ts'
import DecorateExportStep from './decorate-export-step.tsx'

const ends: (() => unknown)[] = []
afterEach(async () => {
  // Ends run in reverse, so the component is unmounted before the wizard under it is left. Taking
  // them out with splice leaves the list empty for the next test.
  for (const end of ends.splice(0).reverse()) await end()
})

/** The last step of a remake that was finished earlier. */
async function openFinished(answers: Parameters<typeof openWizardForTests>[0] = {}) {
  // The answers of a test come last, so they can replace the empty template list.
  const opened = openWizardForTests({ remakeTemplatesList: () => [], ...answers })
  const { context, leave } = opened
  ends.push(leave)
  const remake = { extract, url: 'https://youtu.be/aaaaaaaaaaa', styleId: 'tiki', ...scriptOf('하나'), tts: null }
  resumeFromHistory(context, {
    entry: {
      id: 'old',
      mode: 'C',
      status: 'completed',
      source_url: '',
      title: '',
      created_at: '',
      updated_at: '',
      short_count: 1,
      cut_count: 1,
    },
    analysis: {},
    edits: { shorts: [], remake },
  })
  const room = { wizard: context, openSettings: vi.fn(), settingsOpen: false, openSearch: vi.fn() }
  const mounted: MountedForTest = await mountForTest(
    <WizardRoomContext value={room}>
      <DecorateExportStep />
    </WizardRoomContext>,
    context.bridge,
  )
  ends.push(mounted.unmount)
  const shows = (text: string) => vi.waitFor(() => expect(mounted.container.textContent).toContain(text))
  return { ...opened, shows }
}

test('a finished remake that is only looked at stays as it is', async () => {
  const { context, record, entries, timers } = await openFinished()
  // Opening the step has already filled in the layout: top text, subtitle, logo and channel name
  // make four elements.
  expect(record().savedLayout?.elements).toHaveLength(4)
  // The same wait follows the real change below and does bring an entry there, which shows that
  // this one is long enough to prove that nothing gets written.
  await timers.advance(2000)
  expect(entries.size).toBe(0)
  keepLayout(context, { stage_w: 360, stage_h: 640, elements: [] })
  await timers.advance(2000)
  expect(entries.size).toBe(1)
})

test('CapCut that runs is asked about before anything is put into it', async () => {
  // It keeps saying yes, so a retry without force ends at the same question.
  const isCapcutRunning = vi.fn(() => true)
  const { called, shows } = await openFinished({
    isCapcutRunning,
    modeCRemakeInstall: () => ({ installed: false, installed_path: null, draft_path: '/d', zip_path: '/d.zip' }),
    modeCRemakeExport: () => ({ draft_path: 'C:\\초안\\골목', zip_path: null, warnings: [] }),
    shellOpenPath: () => '',
  })
  await press(findByText('button', 'CapCut에 바로 추가'))
  await shows('CapCut이 실행 중이에요')
  await press(findByText('button', 'CapCut 닫고 다시 시도'))
  await shows('CapCut이 실행 중이에요')
  // One check for the first press and one for the retry.
  expect(isCapcutRunning).toHaveBeenCalledTimes(2)
  expect(called('modeCRemakeInstall')).toEqual([])
  await press(findByText('button', '그래도 추가'))
  await shows('CapCut을 찾지 못했어요.')
  // Still two: the press on ‘그래도 추가’ passes force, and the question is skipped.
  expect(isCapcutRunning).toHaveBeenCalledTimes(2)
  // Nothing was made that the monitor would have to know of.
  expect(called('monitorMarkRemade')).toEqual([])

  await press(findByText('button', 'CapCut으로 내보내기'))
  await shows('✓ CapCut 프로젝트 폴더를 만들었어요')
  await press(findByText('button', '폴더 열기'))
  // The parent is opened, not the draft itself: `C:\초안\골목` gives `C:\초안`, where the project folder
  // can be seen as a whole.
  expect(called('shellOpenPath')).toEqual([['shellOpenPath', 'C:\\초안']])
})
