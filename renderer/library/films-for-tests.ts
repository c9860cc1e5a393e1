import { pathBaseName } from '../../common/path-parts.ts'
import type { ListedLibraryVideo } from '../../common/search/library-video.ts'

export const filmForTests = (file_path: string, more: Partial<ListedLibraryVideo> = {}): ListedLibraryVideo => ({
  local_video_id: file_path,
  file_name: pathBaseName(file_path),
  file_path,
  status: 'completed',
  chunks: 3,
  indexed_at: '2026-12-01',
  error: null,
  file_missing: false,
  ...more,
})
