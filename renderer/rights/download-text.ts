import { pageTimers } from '../kit/page-timers.ts'

const releaseMs = 1_000

/** Saves a text as a file, where the browser keeps what is downloaded. */
export function downloadText(fileName: string, text: string, mediaType: string): void {
  const address = URL.createObjectURL(new Blob([text], { type: mediaType }))
  const link = document.createElement('a')
  link.href = address
  link.download = fileName
  document.body.append(link)
  link.click()
  link.remove()
  pageTimers.after(releaseMs, () => URL.revokeObjectURL(address))
}
