import type { Timers } from '../../../common/races.ts'
import type { Logger } from '../../app-core/core.ts'
import type { FeedAccount } from './account-key.ts'
import type { FeedRequest } from './feed-request.ts'

/** What the lists of the maker's server need. */
export interface FeedParts {
  readonly account: () => Promise<FeedAccount>
  /** Address of the account service. */
  readonly base: string
  readonly request: FeedRequest
  readonly timers: Timers
  readonly log: Logger
}
