/*
 * Times many small calls and one large answer through the application's bridge, and the same kinds
 * of traffic over a plain web socket. The scripts are sent to the pages as text and read the clock
 * there, so the trip between this process and the browser is not counted. The bridge's own session
 * answer is fetched before the bare run, because the echoed message is made from it.
 */
import { randomBytes } from 'node:crypto'
import { writeFileSync } from 'node:fs'
import path from 'node:path'
import type { Page } from 'puppeteer-core'
import type { BareCarrier } from './bare-carrier.ts'

/** Milliseconds through the bridge, and for the same bytes over a bare socket of the same browser. */
export interface BridgeSpeed {
  readonly call: number
  readonly bareCall: number
  /** A picture file of 3.9 MB, which makes an answer of 5.2 MB. */
  readonly largeAnswer: number
  readonly bareLargeAnswer: number
}

const callCount = 2000
const pictureBytes = 3_900_000

export async function measureBridge(page: Page, carrier: BareCarrier, folder: string): Promise<BridgeSpeed> {
  // Each call waits for the one before, so the result is the average time of a round trip, not of
  // calls in parallel: 500 ms for 2000 calls gives 0.25 ms.
  const call = await page.evaluate(`(async () => {
    const startedAt = performance.now()
    for (let call = 0; call < ${callCount}; call += 1) await desktop.accountSession()
    return (performance.now() - startedAt) / ${callCount}
  })()`)
  const session = JSON.stringify(await page.evaluate('desktop.accountSession()'))
  const message = JSON.stringify({ kind: 'answer', id: callCount, value: session })
  const bareCall = await carrier.page.evaluate(`(async () => {
    ${echoing(carrier)}
    const startedAt = performance.now()
    for (let call = 0; call < ${callCount}; call += 1) await echo(${JSON.stringify(message)})
    return (performance.now() - startedAt) / ${callCount}
  })()`)
  // Bytes that are no picture do: nobody looks into them on the way.
  const picture = path.join(folder, 'large.png')
  // Base64 turns three bytes into four characters, so 3,900,000 bytes become 5,200,000 characters,
  // as many as the carrier's large text has between its quotation marks.
  writeFileSync(picture, randomBytes(pictureBytes))
  const largeAnswer = await page.evaluate(`(async () => {
    const startedAt = performance.now()
    const { dataUrl } = await desktop.longformThumbImage({ path: ${JSON.stringify(picture)} })
    if (dataUrl.length < ${pictureBytes}) throw new Error('the answer is not whole')
    return performance.now() - startedAt
  })()`)
  // Parsing lies within the timed part, so the bare figure covers turning the text into a value as
  // well as carrying it.
  const bareLargeAnswer = await carrier.page.evaluate(`(async () => {
    ${echoing(carrier)}
    const startedAt = performance.now()
    JSON.parse(await echo('large'))
    return performance.now() - startedAt
  })()`)
  return {
    call: Number(call),
    bareCall: Number(bareCall),
    largeAnswer: Number(largeAnswer),
    bareLargeAnswer: Number(bareLargeAnswer),
  }
}

/**
 * Source text to be put into a page script, where it defines echo. The socket is open before the
 * caller's clock starts. A listener takes the next message, whichever it is, so calls must follow
 * one another; two at once would both get the first answer.
 */
const echoing = ({ echo }: BareCarrier) => `
  const socket = new WebSocket(${JSON.stringify(echo)})
  await new Promise((resolve) => socket.addEventListener('open', resolve))
  const echo = (text) => new Promise((resolve) => {
    socket.addEventListener('message', ({ data }) => resolve(data), { once: true })
    socket.send(text)
  })`
