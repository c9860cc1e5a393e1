import type { Page } from 'puppeteer-core'
import type { BareCarrier } from './bare-carrier.ts'

/** Milliseconds through the bridge, and for the same bytes over a bare socket of the same browser. */
export interface BridgeSpeed {
  readonly call: number
  readonly bareCall: number
  readonly largeEvent: number
  readonly bareLargeEvent: number
}

const callCount = 2000

export async function measureBridge(page: Page, carrier: BareCarrier): Promise<BridgeSpeed> {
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
  const entry = `Array.from({ length: 1500 }, (_, index) => String(index).padEnd(3500, 'event '))`
  // It goes to the service process as an entry of the log, and comes back as its event.
  const largeEvent = await page.evaluate(`(async () => {
    const data = ${entry}
    const arrived = new Promise((resolve) => { const leave = desktop.onDebugLog((entry) => {
      if (entry.message === 'bench') { leave(); resolve(performance.now()) }
    }) })
    const startedAt = performance.now()
    await desktop.debugLog('debug', 'bench', data)
    return (await arrived) - startedAt
  })()`)
  const bareLargeEvent = await carrier.page.evaluate(`(async () => {
    ${echoing(carrier)}
    const data = ${entry}
    const startedAt = performance.now()
    JSON.parse(await echo(JSON.stringify(data)))
    return performance.now() - startedAt
  })()`)
  return {
    call: Number(call),
    bareCall: Number(bareCall),
    largeEvent: Number(largeEvent),
    bareLargeEvent: Number(bareLargeEvent),
  }
}

const echoing = ({ echo }: BareCarrier) => `
  const socket = new WebSocket(${JSON.stringify(echo)})
  await new Promise((resolve) => socket.addEventListener('open', resolve))
  const echo = (text) => new Promise((resolve) => {
    socket.addEventListener('message', ({ data }) => resolve(data), { once: true })
    socket.send(text)
  })`
