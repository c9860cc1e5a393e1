import type { Desktop } from '../kit/service/desktop-context.ts'
import { relinkFilm, runIndexBatch } from './index-batch.ts'

/** The ways in which films come into the library. Where nothing was to be had, the screen says so in its own words. */
type Taken = 'nothing-found' | 'taken'

async function takeIn(desktop: Desktop, paths: readonly string[]): Promise<Taken> {
  if (paths.length === 0) return 'nothing-found'
  await runIndexBatch(desktop, paths)
  return 'taken'
}

export async function takePickedFiles(desktop: Desktop): Promise<void> {
  await runIndexBatch(desktop, await desktop.searchPickMediaFiles())
}

export const takePickedFolder = async (desktop: Desktop): Promise<Taken> =>
  takeIn(desktop, await desktop.searchPickMediaFolder())

/** Folders stand for the films in them. */
export const takeDropped = async (desktop: Desktop, paths: readonly string[]): Promise<Taken> =>
  takeIn(desktop, await desktop.searchExpandDropPaths(paths))

export async function takeMovedFilm(desktop: Desktop, id: string): Promise<void> {
  const path = await desktop.searchPickMediaFile()
  if (path) await relinkFilm(desktop, id, path)
}
