import type { Desktop } from '../../kit/service/desktop-context.ts'
import { openPath } from '../../kit/service/open-path.ts'

/** Opens the folder in which a result lies. */
export function openFolder(desktop: Pick<Desktop, 'shellOpenPath'>, folder: string): Promise<void> {
  return openPath(desktop, folder, '폴더 열기 실패: ')
}
