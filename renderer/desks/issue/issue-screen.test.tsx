// @vitest-environment happy-dom
import { act } from 'react'
import { expect, it, vi } from 'vitest'
import { patchStore } from '../../../common/store.ts'
import { ConfirmProvider } from '../../kit/dialogs/confirm.tsx'
import { findByText, press, pressKey, typeInto } from '../../kit/mount-for-test.tsx'
import { openDeskForTests } from '../../office/shell/desk-for-tests.tsx'
import { startOver } from '../../retelling/making/start-over.ts'
import { made, photoOf } from '../../retelling/shorts-for-tests.ts'
import { issueBoard } from './issue-board.ts'
import IssueScreen from './issue-screen.tsx'

const { board, side, member } = issueBoard

/**
 * The screen puts its questions through ConfirmProvider, so it is wrapped before openDeskForTests
 * mounts it.
 */
const Screen: typeof IssueScreen = (props) => (
  <ConfirmProvider>
    <IssueScreen {...props} />
  </ConfirmProvider>
)

/**
 * Fills the board by hand with a confirmed script and three pictures, so that no search has to
 * run. Only /own.jpg counts as the user's own. Answers given by a test win over the default for
 * getKeyframeUrl.
 */
async function openMaterial(answers: Parameters<typeof openDeskForTests>[2] = {}) {
  const extract = { style_id: 'issue', title: '', top_text: '', segments: [], screen_texts: [], raw: '', analysis: '' }
  const script = { title: '제목', hook_top: '', hook_bottom: '', tone: 'story', lines: [] }
  patchStore(board, {
    card: {},
    extract,
    script,
    confirmed: true,
    workDir: '/jobs/1',
    photos: [photoOf('/1.jpg'), { ...photoOf('/own.jpg'), added: true }, photoOf('/3.jpg')],
  })
  const desk = await openDeskForTests(member, Screen, { getKeyframeUrl: (path) => `media:${path}`, ...answers })
  // Looks the tile up at each call, as React may have replaced it since, and names the missing
  // path instead of failing later on null.
  const tile = (path: string) => {
    const found = document.querySelector<HTMLElement>(`[data-pick="still:${path}"]`)
    if (!found) throw new Error(`no tile ${path}`)
    return found
  }
  return {
    ...desk,
    tile,
    sourceOf: (path: string) => board.get().photos?.find((photo) => photo.path === path)?.source,
    openMenu: (path: string) =>
      act(async () => {
        // The pointer is 50 pixels from the right edge, too near for the menu to open to its
        // right.
        const options = { bubbles: true, cancelable: true, button: 2, clientX: window.innerWidth - 50, clientY: 20 }
        tile(path).dispatchEvent(new MouseEvent('mousedown', options))
        tile(path).dispatchEvent(new MouseEvent('contextmenu', options))
      }),
    close: async () => {
      // The board belongs to the module and outlives the screen, so it is emptied here, or the
      // next test would start with these pictures.
      await act(async () => {
        startOver(desk.context, issueBoard)
        board.reset()
      })
      await desk.close()
    },
  }
}

it('writes under a picture where it comes from, typed or read from a capture', async () => {
  const { tile, sourceOf, close } = await openMaterial({
    styleClipboardImage: () => '/capture.png',
    issuePhotoSource: () => ({ source: ' 읽은 신문 ' }),
  })
  const edit = async (path: string) => {
    await press(tile(path).querySelector('[data-no-pick]') as HTMLElement)
    return tile(path).querySelector('input') as HTMLInputElement
  }
  await typeInto(await edit('/1.jpg'), ' 내 신문 ')
  await pressKey('Enter')
  expect([sourceOf('/1.jpg'), tile('/1.jpg').textContent]).toEqual(['내 신문', expect.stringContaining('내 신문')])
  // Escape throws the typed words away, whereas Enter above had saved them without the spaces
  // around them.
  await typeInto(await edit('/1.jpg'), '아닌 말')
  await pressKey('Escape')
  expect(sourceOf('/1.jpg')).toBe('내 신문')
  const field = await edit('/3.jpg')
  await act(async () => {
    // A plain event with clipboardData attached stands for the paste. The picture itself comes
    // from styleClipboardImage, and its source from issuePhotoSource.
    const pasted = new Event('paste', { bubbles: true, cancelable: true })
    field.dispatchEvent(Object.assign(pasted, { clipboardData: { getData: () => '' } }))
  })
  expect([sourceOf('/3.jpg'), field.value]).toEqual(['읽은 신문', '읽은 신문'])
  await close()
})

it('makes the short with what lies there when nothing more can be found', async () => {
  const { close } = await openMaterial({ isCapcutRunning: () => false, issueExport: () => made })
  // Set after opening, as if a search had just failed. The three pictures are still there, so the
  // button for making the short has to work.
  await act(async () => patchStore(board, { error: '검색 서버가 막혔어요.' }))
  expect(document.body.textContent).toContain('사진 받기가 실패했어요')
  await press(findByText('button', '제작하기 →'))
  // The export takes several steps after the press, so the text is waited for.
  await vi.waitFor(() => expect(document.body.textContent).toContain('캡컷에 걸어뒀어요'))
  await close()
})

it('offers for the chosen tiles what can be done with them, near the pointer', async () => {
  const { openMenu, close } = await openMaterial()
  // /1.jpg is one of the two chosen tiles, so a menu opened on it speaks for both, as the count of
  // 2 shows.
  patchStore(side, { picked: { clips: new Set<string>(), photos: new Set(['still:/1.jpg', 'still:/own.jpg']) } })
  await openMenu('/1.jpg')
  expect(document.querySelector<HTMLElement>('[role="menu"]')?.style.left).toBe(`${window.innerWidth - 184}px`)
  await press(findByText('[role="menuitem"]', '빼기 (2장)'))
  // The user's own goes, what was found only fades.
  expect([board.get().photos?.map(({ path }) => path), board.get().photoOff]).toEqual([
    ['/1.jpg', '/3.jpg'],
    ['/1.jpg'],
  ])
  // This tile was not chosen, so it becomes the whole choice. Escape then closes the menu and
  // clears the choice together.
  await openMenu('/3.jpg')
  expect([...side.get().picked.photos]).toEqual(['still:/3.jpg'])
  await pressKey('Escape')
  expect([side.get().picked.photos.size, document.querySelector('[role="menu"]')]).toEqual([0, null])
  await close()
})
