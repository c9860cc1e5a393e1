import type { HistoryEntry } from '../common/production/edit-history.ts'
import { openOffice } from './open-office.ts'

/** The application in front of somebody who makes shorts in the older screens. */
export async function openWizard() {
  const office = await openOffice()
  const { page, choose, typeInto, desktop } = office
  await desktop('setGeminiApiKey', 'AQ.a-key-for-tests')
  /** Only a shortcut leads there, and back to the office. */
  const switchScreens = async () => {
    const { keyboard } = page()
    await keyboard.down('Control')
    await keyboard.down('Alt')
    await keyboard.press('KeyL')
    await keyboard.up('Alt')
    await keyboard.up('Control')
  }
  const menu = 'nav[aria-label="클래식 메뉴"]'
  const goTo = (name: string) => page().locator(`${menu}:not([hidden] nav) ::-p-text(${name})`).click()
  // Until the office stands nobody hears the keys.
  await page().waitForSelector('main h1')
  await switchScreens()
  return {
    ...office,
    switchScreens,
    goTo,
    /** A wizard that knows nothing of the one before. */
    openAnew: async () => {
      await switchScreens()
      await page().waitForSelector('[aria-label="대표 페이지 열기"]')
      await switchScreens()
      await page().waitForSelector(menu)
    },
    extract: async (link: string) => {
      await choose('바이럴')
      await typeInto('https://www.youtube.com/watch', link)
      await choose('자막 추출')
    },
    reopen: async (title: string) => {
      await goTo('내 결과물')
      await page().locator(`main article ::-p-text(${title})`).wait()
      const card = await page().waitForSelector(`article:has(b[title="${title}"]) button`)
      await card?.focus()
      await page().keyboard.press('Enter')
    },
    history: async () => (await desktop('historyList')) as readonly HistoryEntry[],
  }
}
