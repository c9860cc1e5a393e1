import { join } from 'node:path'
import type { StorageAxis } from '../../common/projects/storage-usage.ts'
import type { SystemFacts } from '../platform/platform.ts'
import { runnerDataDir } from '../projects/work-root/work-folders.ts'
import { appFolderName } from '../projects/work-root/work-root-store.ts'

export interface StorageInventoryRow {
  /** Relative to its root. */
  readonly name: string
  readonly root: 'kestrelby' | 'userData' | 'documents'
  readonly axis: StorageAxis
  /** As what the folder counts when the application is removed. */
  readonly onUninstall: 'work' | 'settings' | 'exports'
  /** Only folders of the work root have words of their own. They move with it, so they are measured there. */
  readonly rowLabel?: string
  readonly rowDesc?: string
}

/** Every folder that fills up. All but work and exports are made anew when they are needed. */
export const storageInventory: readonly StorageInventoryRow[] = [
  // Downloaded films, transcripts, sound fingerprints, pictures with their background removed.
  { name: 'source_cache', root: 'kestrelby', axis: 'cache', onUninstall: 'work' },
  { name: 'whisper_cache', root: 'kestrelby', axis: 'cache', onUninstall: 'work' },
  { name: 'fp-cache', root: 'kestrelby', axis: 'cache', onUninstall: 'work' },
  { name: 'cutouts', root: 'kestrelby', axis: 'cache', onUninstall: 'work' },
  // The copy of the takedown feed, which is fetched again.
  { name: 'deletion-feed', root: 'userData', axis: 'cache', onUninstall: 'settings' },
  // The free local voice, speech recognition, cut-outs of people, and the base of cloned voices.
  { name: 'qwen-tts', root: 'kestrelby', axis: 'models', onUninstall: 'work' },
  { name: 'whisper_models', root: 'kestrelby', axis: 'models', onUninstall: 'work' },
  { name: 'bg-models', root: 'kestrelby', axis: 'models', onUninstall: 'work' },
  { name: 'qwen-tts-base', root: 'kestrelby', axis: 'models', onUninstall: 'work' },
  {
    name: `${appFolderName}/workspace`,
    root: 'documents',
    axis: 'workdirs',
    onUninstall: 'work',
    rowLabel: '작업 폴더',
    rowDesc: '만드는 동안 쌓인 파일이에요. 내보낸 프로젝트와 녹음 파일은 여기 없어요.',
  },
  // Where longforms were made before there was a work root.
  { name: 'marlo', root: 'userData', axis: 'workdirs', onUninstall: 'work' },
  {
    name: `${appFolderName}/export`,
    root: 'documents',
    axis: 'exports',
    onUninstall: 'exports',
    rowLabel: '캡컷·프리미어 프로젝트',
    rowDesc: '내보낸 편집 프로젝트예요. 캡컷에 추가한 것은 캡컷이 따로 가지고 있어요.',
  },
]

type System = Pick<SystemFacts, 'folders'>

export function inventoryDir({ root, name }: StorageInventoryRow, system: System): string {
  return join(root === 'kestrelby' ? runnerDataDir(system) : system.folders[root], name)
}

export function inventoryDirs(axis: 'cache' | 'models', system: System): readonly string[] {
  return storageInventory.filter((row) => row.axis === axis).map((row) => inventoryDir(row, system))
}
