import { useEffect } from 'react'
import type { ToastRecord } from '../../../common/app/toast.ts'
import { showToast } from '../../kit/notices/toast.tsx'

interface ShownRecorder {
  readonly place: string
}

const onScreen = new Set<ShownRecorder>()

/** What becomes of the recordings of that place shows there as long as the caller is on screen. */
export function useRecorderOnScreen(place: string): void {
  useEffect(() => {
    const shown = { place }
    onScreen.add(shown)
    return () => void onScreen.delete(shown)
  }, [place])
}

/** Says it in the window's corner to whoever looks at something else. */
export function tellElsewhere(place: string, notice: ToastRecord): void {
  if (![...onScreen].some((shown) => shown.place === place)) showToast({ ...notice, hold: true })
}
