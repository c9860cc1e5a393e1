import { useEffect, useState } from 'react'
import { type Desktop, useDesktop } from '../../kit/service/desktop-context.ts'

/** Addresses of picture files, kept as long as the window: with another address the same picture is fetched again. */
const addresses = new Map<string, Promise<string>>()

/** What the page shows a picture file by. Fails for what can't be shown; the next one who asks tries again. */
export function pictureAddress({ getKeyframeUrl }: Pick<Desktop, 'getKeyframeUrl'>, path: string): Promise<string> {
  const known = addresses.get(path)
  if (known) return known
  const address = getKeyframeUrl(path)
  addresses.set(path, address)
  address.catch(() => addresses.delete(path))
  return address
}

/** Null without a file, until its address is known, and when it can't be shown. */
export function usePictureAddress(path: string | null | undefined): string | null {
  const desktop = useDesktop()
  const [found, setFound] = useState<{ readonly path: string; readonly address: string } | null>(null)
  useEffect(() => {
    if (!path) return undefined
    let wanted = true
    pictureAddress(desktop, path).then(
      (address) => {
        if (wanted) setFound({ path, address })
      },
      () => {
        // A word stands in its place.
      },
    )
    return () => {
      wanted = false
    }
  }, [desktop, path])
  return found && found.path === path ? found.address : null
}

export interface PictureSize {
  readonly width: number
  readonly height: number
}

/** Null for a picture that can't be read. */
export async function measurePicture(desktop: Desktop, path: string): Promise<PictureSize | null> {
  try {
    const picture = new Image()
    picture.src = await pictureAddress(desktop, path)
    await picture.decode()
    return { width: picture.naturalWidth, height: picture.naturalHeight }
  } catch {
    return null
  }
}
