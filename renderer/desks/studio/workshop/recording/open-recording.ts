import type { Desktop } from '../../../../kit/service/desktop-context.ts'
import { openPath } from '../../../../kit/service/open-path.ts'
import type { StudioRenderDone } from './recordings.ts'

/** Shows the user where the recording lies. */
export async function openRecording(
  desktop: Pick<Desktop, 'shellOpenPath' | 'shellShowItemInFolder'>,
  { first, dir }: StudioRenderDone,
): Promise<void> {
  await (first ? desktop.shellShowItemInFolder(first) : openPath(desktop, dir))
}
