/*
 * Reads and changes the hub document at the account service and copies each accepted answer into
 * the local store. Every operation first checks that the asking owner is still the store's owner
 * and that the session is ready, then runs on a lane. The lane hands the task a guard, which is
 * called after the reply and before the store is touched, so an answer for an owner who has gone
 * isn't written. Bootstrap and update also take a turn in the store's mutation queue, which the
 * other operations don't.
 */
import {
  flattenFolderCriteria,
  type HubDocument,
  type HubTrackResult,
  type HubUpdateResult,
  normalizeHubState,
} from '../../../common/monitor/hub-state.ts'
import { trimmedOwner } from '../state/monitor-state.ts'
import type { MonitorStore } from '../state/monitor-store.ts'
import { parseHubDocument, parseHubTrack, parseHubUpdate } from './hub-document.ts'
import type { MonitorSession } from './monitor-session.ts'
import { accountChanged, type LaneName } from './server-lanes.ts'

/** The folders of the monitored channels, which all computers of the account edit. The owner is who asks. */
export interface HubService {
  /** On the fast lane a screen doesn't wait for changes that are on their way. */
  get(owner: string, options?: { readonly fastLane?: boolean }): Promise<HubDocument>
  /** Returns the document that is there already when another computer was faster. */
  bootstrap(state: unknown, owner: string): Promise<HubDocument>
  /**
   * When the result isn't applied, it still carries the server's document, and the store takes
   * that over.
   */
  update(state: unknown, expectedRevision: number, owner: string): Promise<HubUpdateResult>
  /** Reserves a folder's videos for this computer. */
  claimTrack(folderId: string, cooldownSeconds: number, owner: string): Promise<HubTrackResult>
  releaseTrack(folderId: string, reservedAt: number, owner: string): Promise<HubTrackResult>
}

export function createHubService(session: MonitorSession, store: MonitorStore): HubService {
  const { ask } = session

  // Owners are compared after trimming, and a blank one is refused even if the store has no owner.
  const refuseEarly = (owner: string) => {
    if (!trimmedOwner(owner) || trimmedOwner(owner) !== store.owner) throw new Error(accountChanged)
    if (!session.ready) throw new Error('채널 모니터 서버 연결을 준비 중입니다. 잠시 후 다시 시도해 주세요.')
  }

  const run = async <T>(
    label: string,
    owner: string,
    task: (guard: () => void) => Promise<T>,
    lane: LaneName = 'core',
  ): Promise<T> => {
    refuseEarly(owner)
    return session.lanes.run({ lane, label, owner, run: task })
  }

  // A document that isn't initialized is stored as null, not as an empty state.
  const take = (document: HubDocument, announce = true) =>
    store.setHub(document.initialized ? document.state : null, announce)

  /** The account's general criteria follow those of the folders. */
  const takeWritten = (document: HubDocument, isWritten: boolean) => {
    // New criteria are applied right after the document, so setHub is told not to announce in that
    // case. They go in with rescan off; the rescan revisions are passed on separately below.
    const hasNewCriteria = isWritten && document.criteriaUpdated
    take(document, !hasNewCriteria)
    if (hasNewCriteria) store.applyCriteria(flattenFolderCriteria(document.state), { rescan: false })
    if (isWritten) store.applyRescanRevisions(document.rescanRevisions)
  }

  return {
    get: (owner, { fastLane = false } = {}) =>
      run(
        'hub state get',
        owner,
        async (guard) => {
          const reply = await ask('monitor_hub_state_get', {})
          guard()
          const document = parseHubDocument(reply)
          take(document)
          return document
        },
        fastLane ? 'snapshot' : 'core',
      ),

    bootstrap: async (state, owner) => {
      // Checked here to fail before queuing, and once more in run, since the account can change
      // while this waits for its turn.
      refuseEarly(owner)
      return store.mutations.run(() =>
        run('hub state bootstrap', owner, async (guard) => {
          const reply = await ask('monitor_hub_state_bootstrap', { p_state: normalizeHubState(state) })
          guard()
          const document = parseHubDocument(reply)
          takeWritten(document, true)
          return document
        }),
      )
    },

    update: async (state, expectedRevision, owner) => {
      refuseEarly(owner)
      return store.mutations.run(() =>
        run('hub state update', owner, async (guard) => {
          const params = { p_state: normalizeHubState(state), p_expected_revision: expectedRevision }
          const reply = await ask('monitor_hub_state_update', params)
          guard()
          const result = parseHubUpdate(reply)
          takeWritten(result, result.applied)
          return result
        }),
      )
    },

    claimTrack: (folderId, cooldownSeconds, owner) =>
      run('hub track claim', owner, async (guard) => {
        const params = { p_folder_id: folderId, p_cooldown_seconds: cooldownSeconds }
        // Parsed before the guard, unlike in the other operations, because giving the folder back
        // needs the reservedAt of this reply.
        const result = parseHubTrack(await ask('monitor_hub_track_claim', params))
        try {
          guard()
        } catch (error) {
          // Whoever asked has gone; the folder must not stay reserved for nobody.
          if (result.applied && result.reservedAt !== null) {
            const reserved = { p_folder_id: folderId, p_reserved_at: result.reservedAt }
            // A failed release is swallowed so that the caller gets the guard's error and not this
            // one.
            await ask('monitor_hub_track_release', reserved).catch(() => undefined)
          }
          throw error
        }
        take(result)
        return result
      }),

    releaseTrack: (folderId, reservedAt, owner) =>
      run('hub track release', owner, async (guard) => {
        const reply = await ask('monitor_hub_track_release', { p_folder_id: folderId, p_reserved_at: reservedAt })
        guard()
        const result = parseHubTrack(reply)
        take(result)
        return result
      }),
  }
}
