import { useEffect, useState } from 'react'
import { useDesktop } from '../kit/service/desktop-context.ts'
import { failureSentence } from '../kit/texts/task-errors.ts'

/** What the page shows of a picture file: its address, or that there is none to show. */
export type ShownPicture = { readonly url: string | null; readonly missing: boolean }

const notYet: ShownPicture = { url: null, missing: false }

export function usePicture(path: string | null): ShownPicture {
  const desktop = useDesktop()
  const [found, setFound] = useState({ path, picture: notYet })
  useEffect(() => {
    if (path === null) return
    let current = true
    const show = (picture: ShownPicture) => {
      if (current) setFound({ path, picture })
    }
    desktop.getKeyframeUrl(path).then(
      (url) => show({ url, missing: false }),
      () => show({ url: null, missing: true }),
    )
    return () => {
      current = false
    }
  }, [desktop, path])
  return found.path === path ? found.picture : notYet
}

/** Ways to bring a picture in: from the clipboard or from a file. */
export function usePictureChoice(onPicture: (path: string) => void, nothingPasted: string) {
  const desktop = useDesktop()
  const [error, setError] = useState<string | null>(null)
  /** Undefined when it failed, which is then said. */
  const taken = async (picture: Promise<string | null>) => {
    setError(null)
    try {
      return await picture
    } catch (failure) {
      setError(failureSentence(failure))
      return undefined
    }
  }
  const paste = async () => {
    const path = await taken(desktop.styleClipboardImage())
    if (path) onPicture(path)
    else if (path !== undefined) setError(nothingPasted)
  }
  const pick = async () => {
    const path = await taken(desktop.stylePickImage())
    if (path) onPicture(path)
  }
  return { error, setError, paste: () => void paste(), pick: () => void pick() }
}
