/*
 * Wires the parts of the thumbnail editor together and returns its operations, along with a way to
 * remember a picked image. The handlers only unpack a request and pass it on: state requests go to
 * one `ThumbnailStates`, asset requests to functions that share `assets`.
 */
import { join } from 'node:path'
import type { Core, Runner } from '../app-core/core.ts'
import type { JsonStore } from '../files/json-store.ts'
import { pastedImagesFolder } from '../files/kept-logos.ts'
import type { Call } from '../operations.ts'
import type { Projects } from '../projects/projects.ts'
import { runnerDataDir } from '../projects/work-root/work-folders.ts'
import { PickedImages } from './picked-images.ts'
import { getThumbAsset, putThumbAsset, type ThumbnailAssetParts } from './thumbnail-assets.ts'
import { thumbnailPictureOperations } from './thumbnail-pictures.ts'
import { ThumbnailStates } from './thumbnail-states.ts'

export interface ThumbnailParts {
  readonly json: JsonStore
  readonly projects: Pick<Projects, 'tokens' | 'locks' | 'manifests' | 'owner'> & {
    readonly places: Pick<Projects['places'], 'isDeleted'>
    readonly recent: Pick<Projects['recent'], 'readRecentIndex'>
  }
}

/** What the thumbnail editor keeps in a project's folder. Every request shows the token of an open project. */
export function createThumbnails(
  { platform, log, runner }: Pick<Core, 'platform' | 'log'> & { readonly runner: Pick<Runner, 'call'> },
  { json, projects }: ThumbnailParts,
) {
  const { system, timers } = platform
  // Shared by two sides: `rememberPickedImage` adds a path, and through `assets` a put may then
  // take that file from outside `sourceFolders`.
  const picked = new PickedImages(system.id)
  const states = new ThumbnailStates({ ...projects, json, log, now: timers.now })
  // Pictures in `sourceFolders` need no pick by the user.
  const assets: ThumbnailAssetParts = {
    ...projects,
    system: system.id,
    images: platform.images,
    log,
    sourceFolders: [pastedImagesFolder(system), join(runnerDataDir(system), 'cutouts')],
    picked,
  }
  const operations = {
    ...thumbnailPictureOperations({ platform, runner }),
    projectsThumbStateGet: (_call: Call, { t }: { readonly t: string }) => states.getThumbState(t),
    // `state` stays `unknown` up to here; a body of the wrong shape is answered with 'bad_shape'
    // instead of being saved.
    projectsThumbStateSave: (_call: Call, { t, state }: { readonly t: string; readonly state: unknown }) =>
      states.saveThumbState(t, state),
    projectsThumbAssetPut: (_call: Call, { t, sourcePath }: { readonly t: string; readonly sourcePath: string }) =>
      putThumbAsset(t, sourcePath, assets),
    projectsThumbAssetGet: (_call: Call, { t, rel }: { readonly t: string; readonly rel: string }) =>
      getThumbAsset(t, rel, assets),
  }
  return { operations, rememberPickedImage: (path: string) => picked.rememberPickedImage(path) }
}
