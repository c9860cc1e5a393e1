import { join } from 'node:path'
import type { SystemFacts } from '../platform/platform.ts'
import { runnerDataDir } from '../projects/work-root/work-folders.ts'

/** Folders that fill up outside the work root. All but the models are made anew when they are needed. */
const runnerFolders = {
  cache: [
    // Downloaded films, transcripts, sound fingerprints, pictures with their background removed.
    'source_cache',
    'whisper_cache',
    'fp-cache',
    'cutouts',
  ],
  models: [
    // The free local voice, speech recognition, cut-outs of people, and the base of cloned voices.
    'qwen-tts',
    'whisper_models',
    'bg-models',
    'qwen-tts-base',
  ],
} as const

/** The copy of the takedown feed, which is fetched again. */
const feedFolder = 'deletion-feed'

export function inventoryDirs(axis: 'cache' | 'models', system: Pick<SystemFacts, 'folders'>): readonly string[] {
  const ofRunner = runnerFolders[axis].map((name) => join(runnerDataDir(system), name))
  return axis === 'cache' ? [...ofRunner, join(system.folders.userData, feedFolder)] : ofRunner
}
