import type { AppWindow, Clipboard, Notifications } from './platform.ts'

type FrontWindow = () => AppWindow | null

/** The browser already speaks to every system's clipboard; the window in front is asked to. */
export function createClipboard(front: FrontWindow): Clipboard {
  const run = async (expression: string): Promise<unknown> => {
    const window = front()
    if (!window) throw new Error('no window is open')
    return window.evaluate(`(async () => { ${expression} })()`)
  }
  return {
    readText: async () => String((await run('return navigator.clipboard.readText()')) ?? ''),
    writeText: async (text) => {
      await run(`await navigator.clipboard.writeText(${JSON.stringify(text)})`)
    },
    readImage: async () => {
      const data = await run(`
        const items = await navigator.clipboard.read()
        const item = items.find((one) => one.types.includes('image/png'))
        if (!item) return null
        const bytes = new Uint8Array(await (await item.getType('image/png')).arrayBuffer())
        return bytes.toBase64 ? bytes.toBase64() : btoa(Array.from(bytes, (byte) => String.fromCharCode(byte)).join(''))`)
      return typeof data === 'string' ? Buffer.from(data, 'base64') : null
    },
    writeImage: async (png) => {
      await run(`
        const bytes = Uint8Array.from(atob(${JSON.stringify(Buffer.from(png).toString('base64'))}), (char) => char.charCodeAt(0))
        await navigator.clipboard.write([new ClipboardItem({ 'image/png': new Blob([bytes], { type: 'image/png' }) })])`)
    },
  }
}

/** Notices of the system, shown through the browser, which knows how on each. */
export function createNotifications(front: FrontWindow): Notifications {
  return {
    show: ({ title, body, onClick }) => {
      const clicked = front()?.evaluate(
        `new Promise((resolve) => {
          const notice = new Notification(${JSON.stringify(title)}, { body: ${JSON.stringify(body)}, lang: 'ko' })
          notice.onclick = () => { notice.close(); resolve(true) }
          notice.onclose = notice.onerror = () => resolve(false)
        })`,
      )
      // A notice that cannot be shown is not worth a failure of the work it tells of.
      clicked?.then((answer) => answer === true && onClick?.()).catch(() => undefined)
    },
  }
}
