import { createReadStream, statSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import type { Browser, Page } from 'puppeteer-core'
import { WebSocketServer } from 'ws'

/** The same bytes through the same browser without the application around them: what the bench compares with. */
export interface BareCarrier {
  /** An empty page that may ask for the addresses below. */
  readonly page: Page
  /** Sends back whatever it is sent, and for "large" a text of 5.2 MB in quotation marks. */
  readonly echo: string
  readonly film: string
  close(): Promise<void>
}

export async function openBareCarrier(browser: Browser, film: string): Promise<BareCarrier> {
  const { size } = statSync(film)
  const server = createServer((request, response) => {
    if (request.url !== '/film') {
      response.end('<!doctype html>')
      return
    }
    const [, from = '0', to = ''] = /^bytes=(\d+)-(\d*)$/.exec(request.headers.range ?? 'bytes=0-') ?? []
    const [start, end] = [Number(from), to ? Number(to) : size - 1]
    response.writeHead(206, {
      'Content-Type': 'video/mp4',
      'Accept-Ranges': 'bytes',
      'Content-Range': `bytes ${start}-${end}/${size}`,
      'Content-Length': end - start + 1,
    })
    const bytes = createReadStream(film, { start, end })
    response.on('close', () => bytes.destroy())
    bytes.pipe(response)
  })
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  const large = `"${'a'.repeat(5_200_000)}"`
  const sockets = new WebSocketServer({ server })
  sockets.on('connection', (socket) =>
    socket.on('message', (data, binary) => socket.send(String(data) === 'large' ? large : data, { binary })),
  )
  const place = `127.0.0.1:${(server.address() as AddressInfo).port}`
  const page = await browser.newPage()
  await page.goto(`http://${place}/`)
  return {
    page,
    echo: `ws://${place}/`,
    film: `http://${place}/film`,
    close: async () => {
      await page.close()
      for (const socket of sockets.clients) socket.terminate()
      server.closeAllConnections()
      server.close()
    },
  }
}
