import { useEffect, useRef, useState } from 'react'

/** Tells work that has outlived its screen that nobody sees there any more what came of it. */
export function useIsShown(): () => boolean {
  const shown = useRef(false)
  useEffect(() => {
    shown.current = true
    return () => {
      shown.current = false
    }
  }, [])
  const [isShown] = useState(() => () => shown.current)
  return isShown
}
