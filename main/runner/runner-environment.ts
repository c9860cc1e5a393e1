import path from 'node:path'
import type { SystemId } from '../platform/platform.ts'

type Environment = Readonly<Record<string, string | undefined>>

export interface EnvironmentFacts {
  readonly system: SystemId
  readonly inherited: Environment
  readonly processorCores: number
  readonly toolsFolder: string | null
  /** Base address of the account service, where the runner reaches the search service. */
  readonly searchAddress: string
}

export function runnerEnvironment(facts: EnvironmentFacts): Environment {
  const { inherited, toolsFolder } = facts
  return {
    ...inherited,
    ...localeFix(facts),
    ...threadCaps(facts),
    PYTHONUNBUFFERED: '1',
    PYTHONIOENCODING: 'utf-8',
    ...(toolsFolder && {
      PATH: [toolsFolder, inheritedPath(facts)].filter(Boolean).join(facts.system === 'win32' ? ';' : ':'),
      KESTRELBY_FFMPEG_DIR: toolsFolder,
      KESTRELBY_QWEN_DIR: path.join(toolsFolder, 'qwen-tts'),
    }),
    KESTRELBY_SEARCH_API_URL: facts.searchAddress,
  }
}

/** A program started from the macOS desktop has no locale, and then reads file names as ASCII. */
function localeFix({ system, inherited }: EnvironmentFacts): Environment {
  if (system !== 'darwin') return {}
  const locale = inherited.LC_ALL || inherited.LC_CTYPE || inherited.LANG || ''
  return /utf-?8/i.test(locale) || inherited.LC_ALL ? {} : { LC_CTYPE: 'UTF-8' }
}

/** The runner's calculating libraries would otherwise take every processor core. */
function threadCaps({ inherited, processorCores }: EnvironmentFacts): Environment {
  const threads = String(Math.min(4, Math.max(1, processorCores)))
  return {
    OPENBLAS_NUM_THREADS: inherited.OPENBLAS_NUM_THREADS || threads,
    OMP_NUM_THREADS: inherited.OMP_NUM_THREADS || threads,
  }
}

/** Windows usually writes the name "Path"; a second spelling beside it would hide it. */
function inheritedPath({ system, inherited }: EnvironmentFacts): string | undefined {
  if (system !== 'win32') return inherited.PATH
  const name = Object.keys(inherited).find((key) => key.toUpperCase() === 'PATH')
  return name && inherited[name]
}
