import { showToast } from './notices/toast.tsx'

/** Copies a text, or tells the user that it can't be. */
export async function copyText(text: string): Promise<boolean> {
  const isCopied = await putOnClipboard(text)
  if (!isCopied) showToast({ kind: 'error', text: '복사하지 못했어요 — 한 번 더 눌러 주세요.' })
  return isCopied
}

/**
 * For screens that say themselves what came of it. Where the browser refuses, the text is copied by way of a field that
 * nobody gets to see.
 */
export async function putOnClipboard(text: string): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(text)
    return true
  } catch {
    return copyThroughSelection(text)
  }
}

function copyThroughSelection(text: string): boolean {
  const focused = document.activeElement
  const area = document.createElement('textarea')
  area.value = text
  area.style.position = 'fixed'
  area.style.opacity = '0'
  document.body.append(area)
  area.select()
  try {
    return document.execCommand('copy')
  } catch {
    return false
  } finally {
    area.remove()
    if (focused instanceof HTMLElement) focused.focus()
  }
}
