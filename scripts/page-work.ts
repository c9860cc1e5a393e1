import type { Page } from 'puppeteer-core'

/** What the page works for one of many equal steps of the user, up to the picture, in milliseconds. */
export async function pageWorkFor(
  page: Page,
  count: number,
  step: (done: number) => Promise<unknown>,
): Promise<number> {
  const before = await page.metrics()
  for (let done = 0; done < count; done += 1) await step(done)
  await page.evaluate('new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))')
  const after = await page.metrics()
  return (((after.TaskDuration ?? 0) - (before.TaskDuration ?? 0)) * 1_000) / count
}
