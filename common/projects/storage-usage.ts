/** How much of the disk the application has filled, by what it is for. Sizes in bytes. */
export interface StorageUsage {
  /** Work is under way: nothing can be cleared now. */
  readonly busy: boolean
  readonly cacheBytes: number
  readonly modelBytes: number
  readonly workDirBytes: number
  readonly workDirCount: number
  readonly workRoots: readonly WorkRootUsage[]
  readonly exportBytes: number
  readonly exportCount: number
  /** Exports beyond the newest ones of each editor. */
  readonly exportStaleBytes: number
  readonly exportStaleCount: number
  /** How many of the newest ones these are. */
  readonly exportKeepPerKind: number
  /** Places of work folders and exports that don't answer: what lies there is in none of these numbers. */
  readonly silentRoots?: readonly string[]
}

/** A place that holds work folders. */
export interface WorkRootUsage {
  readonly id: string
  readonly label: string
  readonly desc: string
  readonly path: string
  readonly bytes: number
  readonly count: number
}

export type StorageAxis = 'cache' | 'models' | 'workdirs' | 'exports'

/** "stale" keeps the newest exports of each editor. */
export type ClearScope = 'all' | 'stale'

export interface StorageClearResult {
  /** Everything that was to go has gone. */
  readonly ok: boolean
  /** Nothing was touched, because work is under way. */
  readonly reason?: 'busy'
  readonly clearedBytes: number
  readonly failedPaths: readonly string[]
  /** Where links lead that the user has put in the place of folders. They were left alone. */
  readonly linkedPaths?: readonly string[]
  /** As it is after the clear. */
  readonly usage: StorageUsage
}
