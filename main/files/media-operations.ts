/*
 * Turns what a page names, be it an analysis, a keyframe's path or a library film, into an address
 * that it can load. Each operation finds its file in its own way and then registers it with the
 * same `MediaFiles`, which looks at the file again whenever it is requested. The first two throw
 * when there is nothing to give, while the library search returns an error value.
 */
import path from 'node:path'
import { recordOf, textOrNull } from '../../common/json-fields.ts'
import type { Runner } from '../app-core/core.ts'
import type { Call } from '../operations.ts'
import { exists } from './file-presence.ts'
import { isServableMedia, type MediaFiles } from './media-files.ts'

const keyframeExtensions = new Set(['.jpg', '.jpeg', '.png', '.webp', '.bmp'])

/** The source library as far as its films are played on a page. */
export interface PlayableLibrary {
  /** Path of a library film, or null when the library has none of that id. */
  fileOf(localVideoId: string): Promise<string | null>
}

export function mediaOperations(parts: {
  readonly runner: Runner
  readonly media: MediaFiles
  readonly library: PlayableLibrary
}) {
  const { runner, media, library } = parts
  return {
    getProxyMediaUrl: async (
      _call: Call,
      request: { readonly analysis_id: string; readonly short_index?: number; readonly proxy_path?: string },
    ) => {
      const { analysis_id, short_index = 0, proxy_path } = request
      // An empty `proxy_path` counts as none, and the runner then chooses by analysis and index
      // alone.
      if (proxy_path && !isServableMedia(proxy_path)) throw new Error('proxy_path must be a media file')
      const params = { analysis_id, short_index, ...(proxy_path ? { path: proxy_path } : {}) }
      const file = textOrNull(recordOf(await runner.call('proxy.path', params)).path)
      if (file === null) throw new Error('the runner named no proxy file')
      return { url: media.register(file, '/proxy.mp4') }
    },

    getKeyframeUrl: async (_call: Call, file: string) => {
      const absolute = path.resolve(file)
      const extension = path.extname(absolute).toLowerCase()
      // Narrower than what `MediaFiles` serves: a film or a .gif would be served, but is no
      // keyframe.
      if (!keyframeExtensions.has(extension)) throw new Error(`keyframe path must be an image file, got: ${extension}`)
      if (!(await exists(absolute))) throw new Error(`keyframe file not found: ${absolute}`)
      return media.register(absolute, `/keyframe${extension}`)
    },

    searchMediaToken: async (_call: Call, localVideoId: string) => {
      const file = await library.fileOf(localVideoId)
      // "not_found" means that the library has no such id, "missing_file" that it has one whose
      // file is gone from the disk.
      if (file === null) return { error: 'not_found' as const }
      if (!(await exists(file))) return { error: 'missing_file' as const }
      return { url: media.register(file, '/media') }
    },
  }
}
