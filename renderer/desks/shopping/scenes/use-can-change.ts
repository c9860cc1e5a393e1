import { useStore } from '../../../kit/use-store.ts'
import type { ShortDesk } from '../../../retelling/short-desk.ts'

/** Nothing is changed while something long runs, or another scene is being changed. */
export function useCanChange({ progress, side }: ShortDesk): boolean {
  const isBusy = useStore(progress, (running) => running !== null)
  const isChanging = useStore(side, ({ changingScene }) => changingScene !== null)
  return !isBusy && !isChanging
}
